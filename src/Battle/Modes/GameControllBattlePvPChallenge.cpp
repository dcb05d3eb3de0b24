// A duel for points with a player of another game server.
#include "Battle/Modes/GameControllBattlePvP.h"
#include "Battle/World/World.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "UI/Results/WndBattleFailed.h"
#include "UI/Results/WndBattleResultCharType.h"

class GameControllBattlePvPChallenge : public GameControllBattlePvP {
  SCP_CLASS(GameControllBattlePvPChallenge, GameControllBattlePvP)

  void settle(const Ref<Table>& fields) override {
    if (isTimeOut()) return WndBattleFailed::onOpenWnd();  // the server hears only of deaths
    const Table& data = world().battleData();
    m_nLoserId = fields->get("vbyLoserId").toNumber();
    fields->set("nAreaId", data["nAreaId"].integerOr(0));
    fields->set("nPlayerId", data["nCompetitorId"]);
    fields->set("vbyNum", data["nCompetitorLocation"].toText());
    ProtocolProcessorCommon::send_ProtocolProcessor(ProtocolDefine::ARENA_ChallengeGameOver, fields);
  }

  void showResultPanel(Table& result) {
    m_bPlayerWin ? WndBattleResultCharType::onOpenWnd(&result, "PVPCROSS") : WndBattleFailed::onOpenWnd();
  }
  Value getLoserId() const { return m_nLoserId; }

  Value m_nLoserId;
};

SCP_METHODS(GameControllBattlePvPChallenge, showResultPanel, getLoserId)
BATTLE_MODE(BT_MODE_ARENA_CHALLENGE, GameControllBattlePvPChallenge)
