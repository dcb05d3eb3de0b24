// A pet in battle: its anger, when it attacks, and what its skills do at their key frames.
#include "Battle/Buffs/EffPoolManager.h"
#include "Battle/Effects/Sides.h"
#include "Battle/Modes/GameControllBattleBase.h"
#include "Battle/Pets/Pet.h"
#include "Battle/Player/Role.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/World/BattleHud.h"
#include "Battle/World/Camera.h"
#include "Battle/World/World.h"
#include "Protocol/Player/PetProcess.h"

namespace {
/// What the hits of its bullets have in common. Ordinary attacks are plain hits, to which effects react.
AttInf hitOf(const PetSkill& skill) {
  // The buff goes along with the hit, unlike that of a buff skill, which createBuff gives
  // directly.
  const PlayerSkillLevel& row = skill.m_tSkillData;
  return {
      .nAttType = skill.m_nPetSkillType == PetSkill::PET_SKILL_TYPE_ANGER ? ATT_TYPE_SKILL : ATT_TYPE_NORMAL,
      .nSkillPara1 = row.Para1,
      .nSkillPara2 = row.Para2,
      .nBuffType = row.BuffType,
      .nBuffTime = row.BuffTime,
      .nBuffPara1 = row.BuffPara1,
      .nBuffPara2 = row.BuffPara2};
}
}  // namespace

void Pet::initForBattle(const Record& record) {
  // The table counts in hundredths of a second: 200 is 2 seconds, and a missing value gives 1.
  m_nAttackInterval = m_row->AttackTime.value_or(100) / 100;
  m_nNaturalAngerRate = record.get("AngerReply").numberOr(m_nNaturalAngerRate);
  m_nAttackAngerRate = record.get("AngerAttackAdd").numberOr(m_nAttackAngerRate);
  const Record* bonuses = record.child("ItemBuff");
  // Missing or negative bonuses count as 0. "Hp" fills both full and present life, so the pet
  // starts with full life.
  if (const Record* values = bonuses ? bonuses->child("AttrbuteBuff") : nullptr)
    for (auto [property, key] : {std::pair{PRO_ATT, "Attack"},
                                 {PRO_DEF, "Defense"},
                                 {PRO_MAX_HP, "Hp"},
                                 {PRO_HP, "Hp"},
                                 {PRO_CRI, "Crit"},
                                 {PRO_ACC, "Accurate"}})
      m_tPro.resetPro(property, std::max(0.0, values->get(key).numberOr(0)));

  // The camp must be settled before the tint and isPlayers, which both depend on it.
  if (m_tOwner->m_nCamp == CAMP_PVP_PLAYER) m_nCamp = CAMP_ARENA_OTHER_PET;
  Sides::tint(*m_armature, m_nCamp);
  if (isPlayers()) world().hud.initPetAnger(m_nPetIndex, record.get("BattleIcon").textOr(""));
  if (const Table* effects = record.get("PetEffectPoolList").tableOrNull()) {
    m_tEffPoolMgr = std::make_unique<EffPoolManager>(*this, effects);
    // The scale is passed as a difference from 1: 1.2 becomes 0.2.
    m_tMoveCtrl.changeSpeedScale(EffPoolManager::speedScaleOf(effects) - 1);
  }
  // From here on updateLogic runs the combat part, which relies on this manager being there.
  m_tPetSkillManager.emplace(*this, PetProcess::getPetSkillList(record));
  m_tBarrageManager.init(*this, m_row->BulletGroupIndex);
}

void Pet::updateCombat(double clock) {
  m_tBarrageManager.update(clock);
  m_tPetSkillManager->updateSkill(clock);
  // Full anger skips the interval, so the target is sought in every frame until the anger skill
  // can start.
  if (m_nAnger >= m_nMaxAnger || clock - m_nFindTargetStamp >= m_nAttackInterval) {
    m_nFindTargetStamp = clock;
    m_tTarget = m_tPetManager->findTarget();
    attackIfReady(clock);
  }
  // At a rate of 1, with no attacks, anger takes 100 seconds to fill.
  if (clock - m_nAddAngerStamp >= 1) {
    m_nAddAngerStamp = clock;
    addAnger(m_nNaturalAngerRate);
  }
}

void Pet::attackIfReady(double clock) {
  constexpr Size wellInView{-130, -100};
  if (!m_tTarget || m_nBehavior == BEHAVIOR_ATTACK ||
      !world().camera.isSpriteInCamera(m_position, wellInView))
    return;
  // If the anger skill doesn't start, the anger stays and an ordinary skill gets its chance. Only
  // one of them starts per call.
  if (m_nAnger >= m_nMaxAnger && m_tPetSkillManager->doAngerSkill())
    addAnger(-m_nMaxAnger);
  else if (m_tPetSkillManager->doCDSkill(clock))
    addAnger(m_nAttackAngerRate);
}

void Pet::addAnger(double more) {
  // Clamped, so 95 and 10 more give 100, and what exceeds the limit is lost.
  m_nAnger = std::clamp(m_nAnger + more, 0.0, m_nMaxAnger);
  if (isPlayers()) world().hud.updatePetAnger(m_nPetIndex, m_nAnger, m_nMaxAnger);
}

// ---- skills

void Pet::startSkill(const PetSkill& skill) {
  // Only the address is kept, and the key frames read it later, so the skill must outlive the
  // animation.
  m_tCurSkill = &skill;
  setBehavior(BEHAVIOR_ATTACK);
  // A buff skill faces the owner and needs no target. For the others the target must exist, which
  // attackIfReady has checked.
  const Actor& faced = *(skill.isBuffSkill() ? m_tOwner : m_tTarget).get();
  setFaceAngle(
      BattleUtil::GetAngleBetweenPoint(m_position, faced.m_position + Point{0, faced.m_colSize.h / 2}));
  // Comes after the turn, because the animation is chosen by state and facing together.
  setState(skill.m_nPetSkillType == PetSkill::PET_SKILL_TYPE_ANGER ? ST_SKILL : ST_ATTACK);
}

void Pet::attackkeyFrameCallBack(const Value&, const Value& name) {
  const std::string event = name.textOr("");
  // The attack behavior also vouches for the current skill, since startSkill sets both. Key frames
  // that arrive after the attack has ended are dropped.
  if (m_nBehavior != BEHAVIOR_ATTACK || isDying() || !m_tOwner) return;
  if (!event.starts_with("2_pet_far_attack") && !event.starts_with("3_pet_far_attack")) return;
  if (auto* soldier = dynamic_cast<Role*>(m_tOwner.get()); soldier && m_tCurSkill->m_bPreludeEffect)
    soldier->petSkillPreludeEffect();
  m_tCurSkill->isBuffSkill() ? createBuff(*m_tCurSkill) : shoot(*m_tCurSkill, event);
}

void Pet::shoot(const PetSkill& skill, std::string_view event) {
  const AttInf hit = hitOf(skill);
  // Fired from the pet's own position at angle 0, so it needs no target and comes before the
  // search for one.
  if (skill.m_nReleaseType == PetSkill::RELEASE_TYPE_SELFAOE)
    return m_tBarrageManager.shot(m_position, 0, event, &hit);
  // Its target may have fallen since the animation began.
  if (!m_tTarget || !m_tTarget->canBeAttack()) m_tTarget = m_tPetManager->findTarget();
  if (!m_tTarget) return;
  const Point aim = m_tTarget->m_position;
  // Skills other than barrages go off right at the target's position, with no flight from a
  // muzzle.
  if (skill.m_nReleaseType != PetSkill::RELEASE_TYPE_BARRAGE)
    return m_tBarrageManager.shot(aim, 0, event, &hit);
  // Events that start with 3 leave from the "skill" bone, those with 2 from "sight". Without the
  // bone the shot starts at the pet's position.
  const auto bone = m_armature->GetBoneRect(event.starts_with('3') ? "skill" : "sight");
  const Point muzzle = m_position + (bone ? m_armature->toParent().apply(bone->middle) : Point{});
  m_tBarrageManager.shot(muzzle, BattleUtil::GetAngleBetweenPoint(muzzle, aim), event, &hit);
}

void Pet::createBuff(const PetSkill& skill) {
  const PlayerSkillLevel& row = skill.m_tSkillData;
  if (row.BuffType <= 0) return;
  // A parameter of 0 is passed on as absent, not as a value of 0.
  auto unlessZero = [](std::optional<double> value) { return value == 0 ? std::nullopt : value; };
  const SkillBuffData data{row.BuffTime, unlessZero(row.BuffPara1), unlessZero(row.BuffPara2)};
  auto give = [&](Actor* receiver) {
    if (receiver && !receiver->isDying()) BuffFactory::createBuff(*receiver, row.BuffType, data);
  };
  // The circle widens by release type: the pet alone, its owner alone, or else the owner and all
  // pets of his manager, with the player's friend added if the pet is the player's. Absent or
  // dying receivers are skipped.
  if (skill.m_nReleaseType == PetSkill::RELEASE_TYPE_SELF) return give(this);
  give(m_tOwner.get());
  if (skill.m_nReleaseType == PetSkill::RELEASE_TYPE_OWNER) return;
  if (isPlayers()) give(world().battle->m_tRoleFriend.get());
  for (const Ref<Pet>& pet : m_tPetManager->m_tPetList) give(pet.get());
}
