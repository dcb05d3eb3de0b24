// The guard of a bonus position in the war of guilds. Nobody else wears him down.
#include "Battle/Modes/GameControllBattleOneBoss.h"
#include "Battle/World/World.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "UI/Results/WndBattleFailed.h"
#include "UI/Results/WndBattleResultCharType.h"

class GameControllBattleConsoSubBoss : public GameControllBattleOneBoss {
  SCP_CLASS(GameControllBattleConsoSubBoss, GameControllBattleOneBoss)

  void init() override {
    Super::init();
    takeBattleTime();
  }

  void goToResultPanel(bool cleared, bool) override {
    Super::goToResultPanel(cleared);
    ProtocolProcessorCommon::send_ProtocolProcessor(
        ProtocolDefine::WARBOSS_FinishWarBossSub,
        table({{"nBossSubId", world().battleData()["nSubBossId"].integerOr(0)},
               {"bResult", cleared},
               {"vsPlayerProperty", getBattleCheckInf()}}));
  }

  void exitBattleDo() override {
    goToResultPanel(false, false);
    Super::exitBattleDo();
  }

  void showSubBossResult(bool isHeld, Table& result) {
    if (isPlayerOut()) return;
    isHeld ? WndBattleResultCharType::onOpenWnd(&result, "WARBUFF")
           : WndBattleFailed::onOpenWnd(result["sMsg"].textOr(""));
  }
};

SCP_METHODS(GameControllBattleConsoSubBoss, showSubBossResult)
BATTLE_MODE(BT_MODE_CONSORTI_SUBBOSS, GameControllBattleConsoSubBoss)
