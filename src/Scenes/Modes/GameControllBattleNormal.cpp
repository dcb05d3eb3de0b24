/*
 * Carries a stage from its opening talk to its settlement, and gives other modes hooks to settle
 * differently. The opening ends in fightActionEnd(), which hands over the controls at once or
 * holds them back for a lesson that update() starts. A win passes through battleWinProcess() and
 * goToResultPanel() to requestPassPointInfo(), which builds on passFields() and sends the result;
 * showSettlement() shows the reply. A defeat opens its window without waiting for the server. A
 * developer's map skips the settlement and returns to town.
 */
#include "Scenes/Modes/GameControllBattleNormal.h"

#include <algorithm>
#include <cmath>

#include "Battle/Modes/BattleReport.h"
#include "Battle/Player/RoleFriend.h"
#include "Battle/Rules/PassPointStatistics.h"
#include "Battle/Sprite/Actor.h"
#include "Battle/Tutorial/BattleTeachManager.h"
#include "Battle/World/World.h"
#include "Global/Debug/Switches.h"
#include "Global/State/BattleMode.h"
#include "Global/State/GlobalData.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/Stages/MapCache.h"
#include "Protocol/Stages/MapProcess.h"
#include "Protocol/Stages/ProtocolProcessorBattleRelate.h"
#include "Records/Record.h"
#include "SDK/juxStatistic.h"
#include "UI/Results/WndBattleFailed.h"
#include "UI/Results/WndBattleResultStarType.h"
#include "UI/Task/TaskGuide.h"

SCP_METHODS(GameControllBattleNormal)
BATTLE_MODE(BT_MODE_NORMAL, GameControllBattleNormal)

void GameControllBattleNormal::init() {
  // Battle data without nPointsTime gives the stage 500 s.
  m_nOverTime = inf().m_tBattleData->get("nPointsTime").integerOr(500);
  m_bCheckTimeOut = !GOLBLE_SWITCH::DEBUG_INFINITE_TIME;
  m_bIsShowGuideArrow = true;
}

void GameControllBattleNormal::initSprites() {
  Super::initSprites();
  // Later the flag is raised in updateEnemyNum(). A stage that has a single monster from the start
  // needs it here already.
  m_bIsLastMonster = m_nAllEnemyCount == 1;
  if (isFriendHelpExist()) RoleFriend::preCreateFriend();
}

/// A stage of the story may begin with a talk.
void GameControllBattleNormal::beginBattleProcess() {
  // Derived modes go straight to the banner. In a story stage the end of the talk calls the same
  // method, so both ways meet there.
  if (world().mode() != BT_MODE_NORMAL) return showBattleBeginAni();
  const Table& data = world().battleData();
  TaskProcess::showMainTalking(data["nSectionId"], data["nPointsId"],
                               callback<&GameControllBattleNormal::showBattleBeginAni>(this));
}

/// Where a lesson is due, the controls wait until the first group of monsters has come, for 3 s at most.
void GameControllBattleNormal::fightActionEnd() {
  // A lesson may have a name without being due. Then the player gets the controls at once, and
  // update() still begins the lesson after the first group.
  m_sLesson = BattleTeachManager::lesson();
  m_bAwaitsLesson = BattleTeachManager::isLessonDue();
  if (!m_bAwaitsLesson) return Super::fightActionEnd();
  // Whichever comes first, this timer or beginLesson(), releases the controls; the other then
  // finds nothing to do.
  after(this, 3, [this] { releaseControls(); });
}

void GameControllBattleNormal::update(double clock) {
  Super::update(clock);
  // beginLesson() empties the name, so this is true for one frame only.
  if (!m_sLesson.empty() && spawns.hasFinished(1)) beginLesson();
}

/// A lesson's page view is never ended.
void GameControllBattleNormal::beginLesson() {
  juxStatistic::beginLogPageView(std::exchange(m_sLesson, {}));
  releaseControls();
}

void GameControllBattleNormal::releaseControls() {
  // The exchange clears the flag in any case, so Super runs once at most. A timer that fires after
  // the battle has ended gives no controls back.
  if (std::exchange(m_bAwaitsLesson, false) && isRunning() && !m_bBattleEnd) Super::fightActionEnd();
}

bool GameControllBattleNormal::isFriendHelpExist() const {
  return inf().m_tBattleData->has("tInviteFrindData");
}

void GameControllBattleNormal::updateEnemyNum(int more) {
  Super::updateEnemyNum(more);
  // Only raised here, never lowered: once the last monster is known, a later count does not take
  // it back.
  if (m_nAllEnemyCount == 1) m_bIsLastMonster = true;
}

// ---- the end

void GameControllBattleNormal::battleWinProcess() {
  // A call that comes while m_bKOCallBack is unset does nothing.
  if (!m_bKOCallBack) return;
  after(this, 0.5, [this] {  // the last coins are still on their way
    // In that half second the player may have left the battle, so it is asked again.
    if (isRunning()) goToResultPanel(true, false);
  });
}

void GameControllBattleNormal::showTimeOutResult() {
  // Time running out is reported as such, not as an ordinary defeat, so this does not go through
  // goToResultPanel() of this class.
  Super::goToResultPanel(false);
  if (isLocal()) return roleDisappearCallback();
  BattleReport::timedOut();
  WndBattleFailed::onOpenWnd();
}

void GameControllBattleNormal::goToResultPanel(bool cleared, bool late) {
  Super::goToResultPanel(cleared);
  if (isLocal()) return onClickBackTownPro();
  // No window opens here: the star window needs the server's reply and comes with
  // showSettlement().
  if (cleared) {
    BattleReport::won();
    return requestPassPointInfo(late);
  }
  BattleReport::ended(false);
  passPointFailedSendToServer();
  WndBattleFailed::onOpenWnd();
}

int GameControllBattleNormal::timeUsed(bool late) const {
  // With a limit of 500, a late win counts as 499, so that it lies within the time. Otherwise
  // 123.7 s become 123, and 500.02 s, from a frame past the limit, become 500.
  return late ? m_nOverTime - 1 : static_cast<int>(std::min<double>(m_nCosumeTime, m_nOverTime));
}

Ref<Table> GameControllBattleNormal::passFields(bool late) const {
  PassPointStatistics& counted = world().statistics;
  auto fields = table({{"nPointsId", world().battleData()["nPointsId"].integerOr(0)},
                       {"nHp", std::floor(world().role->getPro(PRO_HP))},
                       {"nConsumeTime", timeUsed(late)},
                       {"nHitNum", counted.m_nBeHitNum},
                       {"nDoublekill", counted.m_nMaxDoubleKill},
                       {"nKillbyskill", counted.m_nKillBossSkillId},
                       {"nKillbygun", counted.getCurGunPos()},
                       {"nKillMonster", counted.m_nKillMonsterNum},
                       {"vsPlayerProperty", getBattleCheckInf()}});
  // Both helpers write into the same two lists, so experience goes out among the picked items.
  const Value& loot = world().battleData()["tLootItemData"];
  auto ids = list(), counts = list();
  addPicked(m_tPickUpItem, *ids, *counts, loot);
  addExperience(loot, *ids, *counts);
  fields->set("vnItemId", ids);
  fields->set("vnItemNum", counts);
  return fields;
}

void GameControllBattleNormal::requestPassPointInfo(bool late) {
  const Table& data = world().battleData();
  const PassPointStatistics& counted = world().statistics;
  // An invitation alone is not enough: unless the friend was really called, nFriendId goes out as
  // 0 and bIsRobot as false.
  const Table* helper = m_bIsCallFriend ? data["tInviteFrindData"].tableOrNull() : nullptr;
  Ref<Table> fields = passFields(late);
  const auto own = table({{"bIsSend", !data["bIsClearance"].truthy()},
                          {"nFriendId", helper ? helper->get("playerId") : Value(0)},
                          {"bIsRobot", helper && helper->get("isRobot").truthy()},
                          {"bIsUseSkill", false},
                          {"bIsBullet", counted.m_bIsEatBullet},
                          {"bIsDestroy", counted.m_bIsDestoryBuild},
                          {"bIsAllDestroy", counted.m_nAllBuild == 0},
                          {"bIsPickupitem", counted.m_nAllPick == 0},
                          {"bIsUseGun", counted.m_bIsUseGun}});
  for (auto [name, value] : *own) fields->set(name, value);
  sendPassPoints(fields);
}

void GameControllBattleNormal::sendPassPoints(const Ref<Table>& fields) {
  // The stage is captured now, since the reply comes later and must be booked on the stage that
  // was fought, whatever inf() holds by then.
  const auto takeUp = [stage = inf().m_tBattleData](Table& reply) {
    ProtocolProcessorBattleRelate::takeVictory(*stage, reply);
  };
  sendSettlement(ProtocolDefine::POINTS_PassPoints, fields, ProtocolDefine::POINTS_PassPointsOk,
                 callback(takeUp));
}

void GameControllBattleNormal::showSettlement(Table& reply) {
  WndBattleResultStarType::onOpenWnd(ProtocolProcessorBattleRelate::processMoreStronger(reply), &reply,
                                     resultKind());
}

/// The next stage's map should have come with the win.
void GameControllBattleNormal::roleDisappearCallback() {
  const Record* campaign = findPlayerRecord("MapSectionData");
  if (campaign && isChallengeWin() && inf().m_nBattleMode == BT_MODE_NORMAL) {
    const int section = campaign->get("MapCurSection").integerOr(-1),
              point = campaign->get("MapCurPoint").integerOr(-1);
    // -1 stands for a missing entry. A map that is already in the cache is not asked for again.
    if (section != -1 && point != -1 && MapProcess::_readPointCacheData(point).isNil())
      MapProcess::requestGetPointsInfo(section, point);
  }
  Super::roleDisappearCallback();
}
