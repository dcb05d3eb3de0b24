// A duel with the holder of a bonus position in the war of guilds.
#include "Battle/Modes/GameControllBattlePvP.h"
#include "Battle/World/World.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "UI/Results/WndBattleFailed.h"
#include "UI/Results/WndBattleResultCharType.h"

class GameControllBattlePvPHold : public GameControllBattlePvP {
  SCP_CLASS(GameControllBattlePvPHold, GameControllBattlePvP)

  void settle(const Ref<Table>& fields) override {
    fields->set("nBossSubId", world().battleData()["nBossSubId"].integerOr(0));
    ProtocolProcessorCommon::send_ProtocolProcessor(ProtocolDefine::WARBOSS_FightHoldOver, fields);
  }
  void exitBattleDo() override { settleAndLeave(); }

  /// Somebody else may have been quicker.
  void showWarBossPVPResult(bool isHeld, Table& result) {
    if (isPlayerOut()) return;
    if (isRoleDie()) return WndBattleFailed::onOpenWnd();
    isHeld ? WndBattleResultCharType::onOpenWnd(&result, "WARBUFF")
           : WndBattleFailed::onOpenWnd(result["sMsg"].textOr(""));
  }
};

SCP_METHODS(GameControllBattlePvPHold, showWarBossPVPResult)
BATTLE_MODE(BT_MODE_CONSORTI_BOSSPVP, GameControllBattlePvPHold)
