// A duel with the holder of a bonus position in the war of guilds.
#include "Battle/World/World.h"
#include "Global/State/BattleMode.h"
#include "Protocol/ProtocolDefine.h"
#include "Scenes/Modes/GameControllBattlePvP.h"
#include "UI/Results/WndBattleFailed.h"
#include "UI/Results/WndBattleResultCharType.h"

class GameControllBattlePvPHold : public GameControllBattlePvP {
  SCP_CLASS(GameControllBattlePvPHold, GameControllBattlePvP)

  void settle(const Ref<Table>& fields) override {
    fields->set("nBossSubId", world().battleData()["nBossSubId"].integerOr(0));
    sendSettlement(ProtocolDefine::WARBOSS_FightHoldOver, fields, ProtocolDefine::WARBOSS_FightHoldOverOk);
  }
  void exitBattleDo() override { settleAndLeave(); }

  /// Somebody else may have been quicker.
  void showSettlement(Table& result) override {
    if (isPlayerOut()) return;
    if (isRoleDie()) return WndBattleFailed::onOpenWnd();
    result["bHoldFlag"].truthy() ? WndBattleResultCharType::onOpenWnd(&result, "WARBUFF")
                                 : WndBattleFailed::onOpenWnd(result["sMsg"].textOr(""));
  }
};

SCP_METHODS(GameControllBattlePvPHold)
BATTLE_MODE(BT_MODE_CONSORTI_BOSSPVP, GameControllBattlePvPHold)
