// The guard of a bonus position in the war of guilds. Nobody else wears him down.
#include "Battle/World/World.h"
#include "Global/State/BattleMode.h"
#include "Protocol/ProtocolDefine.h"
#include "Scenes/Modes/GameControllBattleOneBoss.h"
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
    sendSettlement(ProtocolDefine::WARBOSS_FinishWarBossSub,
                   table({{"nBossSubId", world().battleData()["nSubBossId"].integerOr(0)},
                          {"bResult", cleared},
                          {"vsPlayerProperty", getBattleCheckInf()}}),
                   ProtocolDefine::WARBOSS_FinishWarBossSubOk);
  }

  void exitBattleDo() override {
    goToResultPanel(false, false);
    Super::exitBattleDo();
  }

  void showSettlement(Table& result) override {
    if (isPlayerOut()) return;
    result["bHoldFlag"].truthy() ? WndBattleResultCharType::onOpenWnd(&result, "WARBUFF")
                                 : WndBattleFailed::onOpenWnd(result["sMsg"].textOr(""));
  }
};

SCP_METHODS(GameControllBattleConsoSubBoss)
BATTLE_MODE(BT_MODE_CONSORTI_SUBBOSS, GameControllBattleConsoSubBoss)
