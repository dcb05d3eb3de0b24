// A duel with the owner of a star, to plunder it.
#include "Battle/World/World.h"
#include "Global/State/BattleMode.h"
#include "Global/Text/LangMgr.h"
#include "Protocol/ProtocolDefine.h"
#include "Scenes/Modes/GameControllBattlePvP.h"
#include "UI/Results/WndBattleFailed.h"
#include "UI/Results/WndBattleResultCharType.h"

class GameControllBattlePvPMyStar : public GameControllBattlePvP {
  SCP_CLASS(GameControllBattlePvPMyStar, GameControllBattlePvP)

  /// The message calls the defender the challenger.
  void settle(const Ref<Table>& fields) override {
    const Table& data = world().battleData();
    fields->set("nChallengerAreaId", data["nAreaId"].integerOr(0));
    fields->set("nChallengerLevel", data["nCompetitorLevel"].integerOr(0));
    fields->set("bChallengerIsRobot", data["bIsRobot"].truthy());
    fields->set("nPointsId", data["nPointsId"].integerOr(0));
    sendSettlement(ProtocolDefine::TREASURE_PlunderStarOver, fields,
                   ProtocolDefine::TREASURE_PlunderStarOverOk);
  }

  void showSettlement(Table&) override {
    if (!m_bPlayerWin) return WndBattleFailed::onOpenWnd();
    WndBattleResultCharType::onOpenWnd(table({{"sTitle", LangMgr::get("PLUNDER_WON")}}), "BIO");
  }
};

SCP_METHODS(GameControllBattlePvPMyStar)
BATTLE_MODE(BT_MODE_STAR_PVP, GameControllBattlePvPMyStar)
