#include "Battle/Player/RoleKit.h"

#include "Battle/BattleDefine.h"
#include "Battle/BattleDesign.h"
#include "Battle/World/World.h"
#include "ClientData/Tables/SkillProcess.h"
#include "Global/Debug/DebugUnit.h"
#include "Global/Debug/Switches.h"
#include "Global/State/BattleMode.h"
#include "Global/State/GlobalData.h"
#include "Global/State/GlobalDefine.h"

namespace {
double numberOf(const Record* record, std::string_view key) {
  return record ? record->get(key).numberOr(0) : 0;
}

void readAttributes(RoleKit& kit) {
  const Record* base = findPlayerRecord("PlayerAttributebase");
  const int mode = world().mode();
  const double factor = mode == BT_MODE_NEW ? 100 : 1;
  kit.attack = numberOf(base, "Attack") * factor;
  kit.defense = numberOf(base, "Defense");
  kit.hp = numberOf(base, "Hp") * factor;
  kit.crit = numberOf(base, "Crit");
  kit.accurate = numberOf(base, "Accurate");
  if (mode == BT_MODE_CONSORTIA || mode == BT_MODE_CONSORTI_WARBOSS)
    kit.attack += numberOf(findPlayerRecord("PlayerAttributeProvisionalConsortia"), "Attack");
}

/// A skill in a slot for which the control pad has no button is left out.
void readSkills(RoleKit& kit) {
  constexpr int slots = 5;
  for (const Ref<Record>& skill : SkillProcess::getPlayerSkill()) {
    auto whole = [&skill](const char* key) { return static_cast<int>(skill->get(key).integerOr(0)); };
    if (whole("SkillType") == rolePassiveSkill) kit.passiveSkills[whole("SkillId")] = whole("CurrLevel");
    if (whole("SkillType") != roleActiveSkill || whole("SkillIndex") <= 0) continue;
    if (whole("SkillIndex") > slots)
      xlog("no button for the skill", whole("SkillId"), "in slot", whole("SkillIndex"));
    else
      kit.skills[whole("SkillIndex")] = {whole("SkillId"), whole("CurrLevel"),
                                         skill->get("SkillIcon").textOr("")};
  }
}

PlayerLook readLook() {
  if (world().inf.m_bIsFirstIntoGame && !world().isTown()) return PlayerProcess::getFirstBattleDress();
  if (world().design.ChangeGun) return PlayerProcess::getPlayerDress(LookKind::Battle);
  const Table* gun = world().battleData()["gunInfo"].tableOrNull();
  const Value code = gun ? gun->get("sAnimationIndexCode") : nil;
  return PlayerProcess::getPlayerDressWithChgDress(LookKind::Battle, {&code, 1});
}
}  // namespace

RoleKit RoleKit::ofPlayer() {
  RoleKit kit;
  const Record& player = playerRecord("PlayerInfoBase");
  kit.name = player.get("PlayerName").textOr("");
  kit.titleIcon = player.get("PlayerTitleIcon").textOr("");
  kit.badgeIcon = player.get("PlayerCurBadgeIcon").textOr("");
  kit.level = player.get("PlayerLevel").integerOr(1);
  kit.isMan = numberOf(&player, "PlayerSex") == 0;
  kit.look = readLook();
  if constexpr (GOLBLE_SWITCH::DEBUG_FIGHT_NOW || GOLBLE_SWITCH::DEBUG_BULLET_TEST) kit.look.gunIndex = 1;
  if constexpr (GOLBLE_SWITCH::DEBUG_TEST_ROLE_ANI) kit.look.body = GOLBLE_SWITCH::DEBUG_TEST_ROLE_ANI_NAME;
  kit.carriedGuns = playerRecord("PlayerInfo").get("ChgGunInfoList").tableOrNull();
  if (const Record* pool = findPlayerRecord("PlayerEffectPool"))
    kit.effects = pool->get("EffectPoolList").tableOrNull();
  readAttributes(kit);
  readSkills(kit);
  return kit;
}

void changeDressedGun(PlayerLook& look, std::string_view sGunAni) {
  for (DressPart& part : look.dressedList)
    if (part.sDressPart == GlobalDefine::tDressListDefine::DRESSLIST_PART_GUN) part.sDressAni = sGunAni;
}
