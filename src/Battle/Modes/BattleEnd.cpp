// How a battle ends: won, dead, out of time or given up.
#include <cmath>
#include <cstdio>

#include "Battle/Bullets/BulletManage.h"
#include "Battle/Modes/BattleReport.h"
#include "Battle/Modes/GameControllBattleBase.h"
#include "Battle/Player/Role.h"
#include "Battle/Rules/PassPointStatistics.h"
#include "Battle/Sprite/Actor.h"
#include "Battle/World/BattleHud.h"
#include "Battle/World/Soldier.h"
#include "Battle/World/SpriteManage.h"
#include "Battle/World/World.h"
#include "Global/Device/AudioMgr.h"
#include "Global/State/GlobalData.h"
#include "Global/State/GlobalDefine.h"
#include "Protocol/Login/SceneReturn.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "Records/Record.h"
#include "core/whole.h"
#include "platform/ui/director.h"

void GameControllBattleBase::battleEnd(BattleEndType type) {
  // The first ending counts and later calls do nothing. A win is refused while the soldier is
  // dying, so that his death can decide the battle.
  if (m_bBattleEnd || isPlayerOut() || (type == BT_END_BATTLE_WIN && world().role->isDying())) return;
  // Set before the processing below, so a call that comes back here returns at once.
  m_bBattleEnd = true;
  m_nBattleEndType = type;
  // Less than a second is recorded as 1, since the cast would turn 0.4 into 0; a battle that never
  // ran stays 0.
  const double fought = m_nCosumeTime > 0 ? std::max(1.0, m_nCosumeTime) : 0;
  world().statistics.recordConsumeTime(static_cast<int>(fought), isRoleDie());
  battleEndProcess();
}

// Ends the battle without the knock-out or battleEndProcess and goes straight to the result.
void GameControllBattleBase::settleAtOnce(bool cleared, bool late) {
  if (std::exchange(m_bBattleEnd, true)) return;
  m_nBattleEndType = cleared ? BT_END_BATTLE_WIN : BT_END_ROLE_DIE;
  // Adds up rows that share an item: 2 and 3 of the same id make 5. It stays empty when the battle
  // wasn't cleared.
  std::map<int, int> all;
  for (const Value& row : world().battleData()["tLootItemData"].itemsOrNone())
    if (cleared && row["itemType"] != GlobalDefine::ItemType::CURRENCY)
      all[row["itemId"].integerOr(0)] += row["itemNum"].integerOr(0);
  // Assigned, not added, because part of these items may have been picked up already. Coins keep
  // the count picked so far.
  for (auto [itemId, count] : all) m_tPickUpItem[itemId] = count;
  goToResultPanel(cleared, late);
}

void GameControllBattleBase::exitBattle() {
  if (m_bResultShowed) return roleDisappearCallback();  // it is settled already
  if (m_bBattleEnd) return resume();                    // it is won, and about to be settled as that
  // Giving up bypasses battleEnd, so m_bBattleEnd stays unset and no time is recorded.
  m_nBattleEndType = BT_END_PLAYER_OUT;
  battleEndProcess();
}

// A win passes through here twice: from battleEnd, when battleWinProcess still waits, and from
// showKoEnd, when it goes on to the result.
void GameControllBattleBase::battleEndProcess() {
  // The cast gives null when there is no soldier or he is no Fighter; the rest must still run.
  if (auto* role = dynamic_cast<Fighter*>(SpriteManage::getRole())) {
    role->setAutoBattle(false);
    role->attackStop();
    role->stand();
  }
  if (m_bCountdown && !isTimeOut()) hud().showCountdown(false);
  // The goal decides between winning and failing, not the stored type, which only tells the
  // failures apart.
  isChallengeWin() ? battleWinProcess() : battleFailedProcess(m_nBattleEndType);
}

void GameControllBattleBase::battleWinProcess() {
  // Until the knock-out has been shown this does nothing; showKoEnd sets the flag and calls again.
  if (m_bKOCallBack) goToResultPanel(true);
}

void GameControllBattleBase::battleFailedProcess(BattleEndType type) {
  if (type == BT_END_ROLE_DIE) goToResultPanel(false);
  if (type == BT_END_TIME_OUT) showTimeOutResult();
  if (type == BT_END_PLAYER_OUT) exitBattleDo();
}

void GameControllBattleBase::goToResultPanel(bool, bool) {
  BattleReport::endPage();
  // exitBattle reads this to leave directly instead of settling again.
  m_bResultShowed = true;
  Role::current()->setShotSwitch(false);
}

void GameControllBattleBase::clearBeforeGoToResultPanel() {
  world().bullets.killAll();
  Role::current()->m_flashes.hideLaserFirePos();
}

// ---- the time limit

void GameControllBattleBase::setTimeLimit(std::optional<int> seconds) {
  m_bCheckTimeOut = seconds.has_value();
  // A moment on the battle clock, not a duration: 60 seconds set at 12.3 end at 13 + 60 = 73.
  if (seconds) m_nOverTime = wholeOf(std::ceil(world().clock) + *seconds);
  // Clearing the flag lets the countdown appear again for the new limit.
  if (std::exchange(m_bCountdown, false)) hud().showCountdown(false);
}

void GameControllBattleBase::updateTimeOut(double clock) {
  if (!m_bCheckTimeOut) return;
  // Capped so that the display doesn't run past the limit.
  hud().updateLeftTime(std::min(static_cast<int>(clock), m_nOverTime));
  if (clock >= m_nOverTime) {
    battleEnd(BT_END_TIME_OUT);
    clearBeforeGoToResultPanel();
  } else if (m_nOverTime - clock <= 5 && !std::exchange(m_bCountdown, true)) {
    hud().showCountdown(true);
  }
}

// ---- the knock-out

void GameControllBattleBase::delayShowKoProcess() {
  // The increment comes last, so only calls with the goal reached are counted. The test is for
  // equality, so just one call gets past it; later ones have counted beyond the delay.
  if (!m_bToShowKoAni || !isChallengeWin() || ++m_nDealyKo != m_nDelayShowKoFrame) return;
  battleEnd(BT_END_BATTLE_WIN);  // whichever way the last one has gone
  // battleEnd may have refused the win because the soldier is dying; then there is no knock-out.
  if (!m_bBattleEnd) return;
  const Actor& role = *world().role;
  world().statistics.recordKnockOut(role.getPro(PRO_HP), role.getOriPro(PRO_HP));
  Director::setRunSpeed(0);
  showKO();
}

void GameControllBattleBase::showKO() {
  world().sprites.setExEnemyDie();
  m_nBattleType = BT_TYPE_HANDY;
  shakeScreen(0.1, 40);
  AudioMgr::playEffectMusic(GlobalDefine::tAudioDefine::FIGHT_KO, false);
  hud().showKO(callback<&GameControllBattleBase::showKoEnd>(this));
}

void GameControllBattleBase::showKoEnd() {
  AudioMgr::stopBackgroundMusic();
  // The flag must be set before battleEndProcess, as battleWinProcess tests it. The exchange also
  // keeps a repeated callback from settling twice.
  if (!std::exchange(m_bKOCallBack, true) && isChallengeWin()) battleEndProcess();
}

// ---- what the server hears

namespace {
bool isCurrency(const Value& row, int subType) {
  return row["itemType"] == GlobalDefine::ItemType::CURRENCY && row["itemSubType"] == subType;
}
}  // namespace

// Appends to two lists in step: the count at a position belongs to the id at the same position.
void GameControllBattleBase::addPicked(const std::map<int, int>& picked, Table& ids, Table& counts,
                                       const Value& loot) {
  constexpr int gold = GlobalDefine::ItemSubType::THREE;
  for (auto [id, count] : picked) {
    // Gold is capped at what the battle data grant, since shares rounded up can add up to more:
    // 1002 picked of 1000 is reported as 1000. The count is a copy, so the picked items stay as
    // they are.
    for (const Value& row : loot.itemsOrNone())
      if (row["itemId"] == id && isCurrency(row, gold)) count = std::min(count, row["itemNum"].integerOr(0));
    ids.append(id);
    counts.append(count);
  }
}

// Experience never becomes a drop, so it is taken from the rows as it stands.
void GameControllBattleBase::addExperience(const Value& loot, Table& ids, Table& counts) {
  constexpr int experience = GlobalDefine::ItemSubType::ONE;
  for (const Value& row : loot.itemsOrNone())
    if (isCurrency(row, experience)) {
      ids.append(row["itemId"]);
      counts.append(row["itemNum"]);
    }
}

// Sixteen figures that are known by their position alone, so neither the order nor the number of
// entries may change.
Ref<Table> GameControllBattleBase::getBattleCheckInf() const {
  auto figures = make<Table>();
  auto add = [&](double figure) {
    // Fourteen significant digits with sign, point and exponent take at most 21 characters. Whole
    // numbers come out without a point.
    char text[32];
    std::snprintf(text, sizeof text, "%.14g", figure);
    figures->append(text);
  };
  const Actor& role = *world().role;
  const Record* guild = findPlayerRecord("PlayerAttributeProvisionalConsortia");
  // The guild's provisional attack is taken off; without such a record nothing is.
  add(role.getOriPro(PRO_ATT) - (guild ? guild->get("Attack").numberOr(0) : 0));
  for (Property which : {PRO_DEF, PRO_HP, PRO_CRI, PRO_ACC}) add(role.getOriPro(which));
  const PassPointStatistics& counted = world().statistics;
  for (Property which : {PRO_ATT, PRO_DEF, PRO_HP, PRO_CRI, PRO_ACC}) add(counted.m_tHighestProList[which]);
  add(0);  // casts of a skill aren't counted
  add(counted.m_nHighestMoveSpeed);
  add(counted.m_nHighestAttack);
  add(counted.m_nMaxDoubleKill);
  add(counted.m_nConsumeTime);
  add(counted.getCritPercent());
  return figures;
}

void GameControllBattleBase::sendSettlement(MessageId request, const Ref<Table>& fields, MessageId reply,
                                            const Callback& answered) {
  // Noted before the request goes out, so that the reply finds it. A new request replaces the one
  // awaited.
  awaitedReply_ = reply;
  ProtocolProcessorCommon::sendRequest({.message = request, .fields = fields, .answered = answered});
}

void GameControllBattleBase::takeSettlement(MessageId reply, Table& result) {
  // Replies to other messages are dropped, and so is a second copy of this one, since the first
  // clears the mark.
  if (awaitedReply_ != reply) return;
  awaitedReply_.reset();
  showSettlement(result);
}

void GameControllBattleBase::passPointFailedSendToServer() const {
  // Health and time are sent as whole numbers, rounded down: 37.8 goes out as 37.
  ProtocolProcessorCommon::send_ProtocolProcessor(
      ProtocolDefine::POINTS_FailPoints, table({{"nPointsId", world().battleData()["nPointsId"].integerOr(0)},
                                                {"nHp", std::floor(world().role->getPro(PRO_HP))},
                                                {"nConsumeTime", std::floor(m_nCosumeTime)}}));
}

// ---- leaving

void GameControllBattleBase::exitBattleDo() { roleDisappearCallback(); }

void GameControllBattleBase::onClickBackTownPro() {
  isChallengeWin() ? Role::current()->showDisappearAni() : roleDisappearCallback();
}

void GameControllBattleBase::roleDisappearCallback() { GlobalFunc::returnSceneTown({}, true); }
