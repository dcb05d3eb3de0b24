// A duel for points with a player of another game server.
#include "Battle/World/World.h"
#include "Global/State/BattleMode.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/Stages/ProtocolProcessorBattleRelate.h"
#include "Scenes/Modes/GameControllBattlePvP.h"
#include "UI/Results/WndBattleFailed.h"
#include "UI/Results/WndBattleResultCharType.h"

class GameControllBattlePvPChallenge : public GameControllBattlePvP {
  SCP_CLASS(GameControllBattlePvPChallenge, GameControllBattlePvP)

  void settle(const Ref<Table>& fields) override {
    if (isTimeOut()) return WndBattleFailed::onOpenWnd();  // the server hears only of deaths
    const Table& data = world().battleData();
    fields->set("nAreaId", data["nAreaId"].integerOr(0));
    fields->set("nPlayerId", data["nCompetitorId"]);
    fields->set("vbyNum", data["nCompetitorLocation"].toText());
    sendSettlement(ProtocolDefine::ARENA_ChallengeGameOver, fields,
                   ProtocolDefine::ARENA_ChallengeGameOverOk);
  }

  void showSettlement(Table& result) override {
    if (!m_bPlayerWin) return WndBattleFailed::onOpenWnd();
    ProtocolProcessorBattleRelate::markBeaten(world().battleData()["nCompetitorId"]);
    WndBattleResultCharType::onOpenWnd(&result, "PVPCROSS");
  }
};

SCP_METHODS(GameControllBattlePvPChallenge)
BATTLE_MODE(BT_MODE_ARENA_CHALLENGE, GameControllBattlePvPChallenge)
