/*
 * Puts hint bubbles and glows on elements, and tells which hints and lessons the running battle
 * calls for. It keeps no state: bubbles and glows are found again by name among the parent's
 * children, and the answers are read afresh from the battle's mode and data, the stage records and
 * the task guide in GlobalData. The guide's questions all go through stageGuide().
 */
#include "Battle/Tutorial/BattleTeachManager.h"

#include <algorithm>

#include "Battle/Effects/Effects.h"
#include "Battle/Player/Role.h"
#include "Battle/Sprite/GameSprite.h"
#include "Battle/World/BattleHud.h"
#include "Battle/World/World.h"
#include "Global/State/BattleMode.h"
#include "Global/State/GlobalData.h"
#include "Protocol/Stages/MapProcess.h"
#include "Records/Record.h"

namespace {
/// By hint, from 1.
constexpr BattleHint TeachData[] = {{"TEXT_NEWTEACHING_MUXIANG"},
                                    {"TEXT_NEWTEACHING_BULLETBOX"},
                                    {"TEXT_NEWTEACHING_GOLDMENEY"},
                                    {"TEXT_NEWTEACHING_BULLETBUFF"},
                                    {"TEXT_NEWTEACHING_EXPLODEBUCKET"},
                                    {"TEXT_NEWTEACHING_CHANGEGUN"},
                                    {"TECT_NEWTEACHING_BETTERGUN"},
                                    {"TECT_NEWTEACHING_CHANGEGUN", -1, 1.5},
                                    {"TEXT_NEWTEACHING_POWERSHIELD", 1, -1.5}};

constexpr std::string_view bubbleName = "CellBattleTeach", glowName = "hintGlow";

// Such a guide counts as a stage guide although its nType isn't 1, and it alone makes
// isLessonDue() hold the controls.
bool isForcedStage(const Table& guide) { return guide["nType"] == 3 && guide["nSubType"] == 92; }

/// The guide of a task that leads the player through a stage; null when none does.
const Table* stageGuide() {
  // The pointer is into GlobalData, which owns the guide, so it is fetched anew for each question
  // and not kept.
  const Table* guide = GlobalData.m_bTaskGuide ? GlobalData.m_tTaskGuideInfo.get() : nullptr;
  return guide && (guide->get("nType") == 1 || isForcedStage(*guide)) ? guide : nullptr;
}

/// Whether that guide wants the hint.
bool isGuided(std::string_view flag) { return stageGuide() && stageGuide()->get(flag) == 1; }
}  // namespace

void BattleTeachManager::createTeachById(Hint hint, Point place, HXUIElement& parent) {
  // A bubble that is already there stays, even if the new hint is another one. Hints count from 1,
  // so TEACH_MUXIANG reads entry 0; a new hint needs its row at the same place in TeachData.
  if (!parent.getChildElement(bubbleName)) world().hud.showHint(TeachData[hint - 1], place, parent);
}

void BattleTeachManager::createTeachOver(Hint hint, const GameSprite& sprite) {
  // The place counts from the feet. A sprite 120 high gets its bubble at 130; one of 30, or
  // without a collision box, at 60.
  createTeachById(hint, {0, std::max(sprite.m_colSize.h, 50.0) + 10}, *sprite.m_element);
}

void BattleTeachManager::removeTeach(HXUIElement& parent) {
  for (std::string_view name : {bubbleName, glowName})
    if (HXUIElement* shown = parent.getChildElement(name)) shown->removeFromParentAndCleanup();
}

void BattleTeachManager::showNewTeachingArmature(HXUIElement& element) {
  // The order -1 puts the glow behind the element's own content.
  auto glow = Effects::addArmature(element, "ani_effect_uief009_1", {}, -1);
  glow->setName(glowName);
  glow->setScale(0.7);
  glow->play(0);
}

bool BattleTeachManager::isFirstChapter() {
  return world().mode() == BT_MODE_NORMAL && world().battleData()["nSectionId"] == 1;
}

/// In a few early stages, until he has won them.
bool BattleTeachManager::isGoldMonsterGuide() {
  if (world().mode() != BT_MODE_NORMAL) return false;
  Ref<Table> stages = GlobalData.m_tSysSetUp->get("vnGoldGuidePointId").tableOrNull();
  // These stages stand in when the setup has no list or an empty one.
  if (!stages || stages->empty()) stages = list({1007, 1008, 1009, 1010});
  const Table& battle = world().battleData();
  if (!std::ranges::count(stages->items(), battle["nPointsId"].toNumber())) return false;
  const Record* stage = MapProcess::getPoint(battle["nSectionId"], battle["nPointsId"]);
  // A stage without a record gives no hints; one with a star has been won.
  return stage && stage->get("Star") == 0;
}

bool BattleTeachManager::isChangeGunGuide() { return isGuided("nIsChangeGun"); }
bool BattleTeachManager::isBulletBoxGuide() { return isGuided("nIsShowDrop"); }
bool BattleTeachManager::isPowerSheildGuide() { return isGuided("nIsPowerShield"); }

// The names are literals, so the returned view stays valid.
std::string_view BattleTeachManager::lesson() {
  constexpr std::pair<int, std::string_view> ofSkills[] = {{102, "黑洞技能指引"}, {103, "激光巨炮技能指引"}};
  const Table* guide = stageGuide();
  if (world().mode() != BT_MODE_NORMAL || !guide) return {};
  for (auto [skill, name] : ofSkills)
    if (guide->get("nSkillId") == skill)
      return Role::current()->m_tRoleSkillManager.getSkillIndexById(skill) > 0 ? name : "";
  // Both are needed: the guide must ask for a friend, and the battle must have one.
  const bool hasFriend = guide->get("nIsNeedFriend") == 1 && world().battleData().has("tInviteFrindData");
  return hasFriend ? "好友助阵技能指引" : "";
}

// The order matters: a lesson that isn't empty proves that there is a guide, which the second half
// dereferences.
bool BattleTeachManager::isLessonDue() { return !lesson().empty() && isForcedStage(*stageGuide()); }
