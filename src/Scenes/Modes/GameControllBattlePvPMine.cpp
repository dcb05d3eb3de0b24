// A duel with the holder of a mine.
#include "Battle/World/World.h"
#include "Global/State/BattleMode.h"
#include "Global/State/GlobalData.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/Stages/ProtocolProcessorBattleRelate.h"
#include "Records/Record.h"
#include "Scenes/Modes/GameControllBattlePvP.h"
#include "UI/Results/WndBattleFailed.h"
#include "UI/Results/WndBattleResultStarType.h"

class GameControllBattlePvPMine : public GameControllBattlePvP {
  SCP_CLASS(GameControllBattlePvPMine, GameControllBattlePvP)

  void settle(const Ref<Table>& fields) override {
    fields->set("nPointsId", world().battleData()["nPointsId"].integerOr(0));
    fields->set("nUseGiantPotionCount", 0);  // nothing in a battle uses one
    sendSettlement(ProtocolDefine::TREASURE_FightMineOver, fields, ProtocolDefine::TREASURE_FightMineOverOk);
  }
  void exitBattleDo() override { settleAndLeave(); }

  /// It brings neither gold nor experience.
  void showSettlement(Table& reply) override {
    if (isPlayerOut()) return;
    if (!m_bPlayerWin) return WndBattleFailed::onOpenWnd();
    const Record& player = playerRecord("PlayerInfoBase");
    WndBattleResultStarType::onOpenWnd(ProtocolProcessorBattleRelate::processMoreStronger(reply),
                                       table({{"nGoldBonus", 0},
                                              {"nExpBonus", 0},
                                              {"sExpVipText", ""},
                                              {"nPlayerLevel", player.get("PlayerLevel")},
                                              {"nCurExp", player.get("PlayerCurrentExp")},
                                              {"nUpgradeExp", player.get("PlayerNextExp")},
                                              {"nNextUpgradeExp", player.get("PlayerNextExp")}}),
                                       "ELITE");
  }
};

SCP_METHODS(GameControllBattlePvPMine)
BATTLE_MODE(BT_MODE_MINE_PVP, GameControllBattlePvPMine)
