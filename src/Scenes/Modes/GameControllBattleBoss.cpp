#include "Scenes/Modes/GameControllBattleBoss.h"

#include <algorithm>
#include <climits>

#include "Battle/Bosses/PlaneBoss.h"
#include "Battle/Rules/PassPointStatistics.h"
#include "Battle/World/World.h"
#include "Global/State/GlobalData.h"
#include "Global/State/GlobalDefine.h"
#include "Global/Text/LangMgr.h"
#include "Protocol/SocketConnect.h"
#include "UI/Common/WndShowTip.h"
#include "UI/Results/WndBattleResultCharType.h"
#include "core/random.h"

SCP_METHODS(GameControllBattleBoss)

namespace {
/// Null for one that is gone, and for the flying machine, which goes by its own count.
CommonEnemy* heedsServer(CommonEnemy* boss) {
  return boss && !boss->isDying() && !dynamic_cast<PlaneBoss*>(boss) ? boss : nullptr;
}
}  // namespace

void GameControllBattleBoss::init() {
  Super::init();
  m_nSubmitTime = inf().m_tBattleData->get("nSubmitTime").numberOr(0);
}

int GameControllBattleBoss::choosePoint(int count) const { return Random::whole(0, count - 1); }

void GameControllBattleBoss::initSprites() {
  Super::initSprites();
  GlobalData.m_bSpeciDealDisConnext = !outlastsConnection();
}

/// The connection may have gone while the scene was loading.
void GameControllBattleBoss::fightActionEnd() {
  Super::fightActionEnd();
  if (!outlastsConnection() && SocketConnect::_getConnectStatus() == GlobalDefine::ConnectStatus::DISCONNECT)
    sendProtocolFailedProcess();
}

void GameControllBattleBoss::leaveScene() {
  GlobalData.m_bSpeciDealDisConnext = false;
  Super::leaveScene();
}

// ---- the damage

void GameControllBattleBoss::sendConsortiaHpToServer(double damage) {
  m_nConBossBeAttackHp += damage;
  m_nAllBeAttackValue += damage;
}

void GameControllBattleBoss::update(double clock) {
  Super::update(clock);
  if (m_nSubmitTime <= 0 || m_bResultShowed || clock - m_tTempStampForSubmit < m_nSubmitTime) return;
  m_tTempStampForSubmit = clock;
  submit(SUBMIT_TYPE_BATTLEING);
}

int GameControllBattleBoss::saturated(double damage) { return int(std::min<double>(damage, INT_MAX)); }

void GameControllBattleBoss::submit(SubmitType type) {
  const bool isEnd = type == SUBMIT_TYPE_BATTLEEND;
  // The last hit is among the others already; servers expect it once more.
  const double hurt =
      std::exchange(m_nConBossBeAttackHp, 0) + (isEnd && !isRoleDie() ? m_nEveryAttackHurt : 0);
  world().statistics.recordConsumeTime(static_cast<int>(std::max(1.0, m_nCosumeTime)), isRoleDie());
  _sendAttackToServer(table({{"nHurt", saturated(hurt)},
                             {"nSubmitType", type},
                             {"nTotalHurt", isEnd ? saturated(m_nAllBeAttackValue) : 0}}));
}

void GameControllBattleBoss::takeSettlement(MessageId reply, Table& result) {
  if (reply == hurtReply() && hasWorld() && world().role) showSettlement(result);
}

void GameControllBattleBoss::correctBossHp(const Value& left) {
  CommonEnemy* boss = heedsServer(m_tCurBoss.get());
  if (!boss || !left.isNumber()) return;
  // Without any it could neither be hit nor die.
  boss->setPro(PRO_HP, std::max(1.0, left.number() - m_nConBossBeAttackHp));
  boss->_hpChangeUpdate();
}

// ---- the end

void GameControllBattleBoss::goToResultPanel(bool cleared, bool) {
  if (m_bResultShowed) return;
  m_bBattleEnd = true;  // also for whoever gives up: he waits for his result
  Super::goToResultPanel(cleared);
  submit(SUBMIT_TYPE_BATTLEEND);
}

void GameControllBattleBoss::showResultPanel(const Ref<Table>& data, std::string_view windowType) {
  if (std::exchange(settled_, true)) return;
  Super::goToResultPanel(true);
  battleEnd(BT_END_BATTLE_WIN);
  clearBeforeGoToResultPanel();
  WndBattleResultCharType::onOpenWnd(data, windowType);
}

void GameControllBattleBoss::_allMonsterDie() {
  if (CommonEnemy* boss = heedsServer(m_tCurBoss.get())) boss->setState(ST_DEAD);
}

// ---- without the server there is no result

void GameControllBattleBoss::sendProtocolFailedProcess() {
  if (!std::exchange(isLost_, true))
    leaveAfterMessage(Tips::Yes, LangMgr::get("TEXT_CONSORTIA_DISCONNECT"), true);
}

void GameControllBattleBoss::dealErrorProtocol(std::string_view cause) {
  leaveAfterMessage(Tips::YesHight, cause, false);
}

void GameControllBattleBoss::leaveAfterMessage(Tips::Kind kind, std::string_view text, bool locked) {
  pause();
  WndShowTip::openWnd(kind, text, callback(this, [this] { roleDisappearCallback(); }), locked);
}
