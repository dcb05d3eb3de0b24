// A duel for a rank in the arena.
#include "Battle/Player/PvPPlayer.h"
#include "Battle/World/World.h"
#include "Global/State/BattleMode.h"
#include "Global/State/GlobalData.h"
#include "Protocol/ProtocolDefine.h"
#include "Records/Record.h"
#include "Scenes/Modes/GameControllBattlePvP.h"
#include "UI/Arena/WndHistoryBest.h"
#include "UI/Results/WndArenaResult.h"
#include "platform/device/clock.h"

class GameControllBattlePvPArena : public GameControllBattlePvP {
  SCP_CLASS(GameControllBattlePvPArena, GameControllBattlePvP)

  void settle(const Ref<Table>& fields) override {
    fields->set("vbyNum", world().battleData()["nCompetitorLocation"].toText());
    sendSettlement(ProtocolDefine::ARENA_GameOver, fields, ProtocolDefine::ARENA_GameOverOk);
  }

  void showSettlement(Table& reply) override {
    if (Record* arena = findPlayerRecord("PlayerArena")) arena->set("RemainderNum", reply["nRemainderNum"]);
    GlobalData.m_tCountDown->set("nChallengeCoolDown",
                                 Clock::seconds() + reply["nChallengeCoolDown"].integer());
    if (reply["nAddTicket"].integer() > 0) WndHistoryBest::onDelayOpenWndHistoryRanking(reply);
    const RoleKit &own = Role::current()->m_kit, &other = PvPPlayer::current()->m_kit;
    WndArenaResult::onOpenWnd({.left = {own.name, own.isMan, own.look},
                               .right = {other.name, other.isMan, other.look},
                               .m_bIsWin = m_bPlayerWin,
                               .m_nPlayerRankNumber = reply["nRank"].integer(),
                               .m_nPlayerHonor = reply["nHonor"].integer()});
  }
};

SCP_METHODS(GameControllBattlePvPArena)
BATTLE_MODE(BT_MODE_ARENA, GameControllBattlePvPArena)
