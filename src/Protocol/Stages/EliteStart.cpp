#include "Protocol/Stages/EliteStart.h"

#include "Global/Save/ServerRows.h"
#include "Global/State/BattleMode.h"
#include "Global/State/GlobalData.h"
#include "Global/State/ThePlayer.h"
#include "Global/Util/Modules.h"
#include "Global/View/ItemTexts.h"
#include "Protocol/Groups.h"
#include "Protocol/Player/PlayerItems.h"
#include "Protocol/Player/PlayerProcess.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/Stages/BattleEntry.h"
#include "Protocol/Stages/MapProcess.h"
#include "Protocol/Stages/StageStart.h"
#include "core/registry.h"

namespace {
using namespace ProtocolDefine;

struct LastElite {
  int id = 0;
};

/// The last one that the player's level allows.
void requestHardest(Table& reply) {
  EliteStart::storeList(reply);
  const Table* elites = findPlayerList("EliteaList");
  if (!elites) return;
  const double level = ThePlayer::level();
  int place = elites->length();
  while (place > 1 && elites->get(place)["m_nBossLevel"].numberOr(0) > level) --place;
  EliteStart::request(elites->get(place)["m_nBossId"].integer());
}

ON_LOAD(BattleEntry::offer("elite", POINTS_GetEliteList, requestHardest);)
}  // namespace

void EliteStart::storeList(Table& reply) {
  GlobalFunc::dealItemBuffOtherInfo(reply);
  const Ref<Table> elites = ServerRows::fromLists(reply, {{"vnEliteId", "m_nBossId"},
                                                          {"vnDropPet", "m_nBossType"},
                                                          {"vsEliteName", "m_sBossName"},
                                                          {"vsEliteIcon", "m_sBossIcon"},
                                                          {"vsEliteDesc", "m_sBossRemark"},
                                                          {"vnEliteNeedLevel", "m_nBossLevel"},
                                                          {"vnEliteNeedLevel", "m_nBossLimitLevel"},
                                                          {"vnRestTimes", "m_nCurChallengingTimes"},
                                                          {"vnMaxTimes", "m_nTotalChallengingTimes"},
                                                          {"vnEliteConsumeMobility", "m_nCostMobility"},
                                                          {"vbEliteIsClearance", "m_bBossStatus"},
                                                          {"vsEliteMaybeDropRemark", "m_sMaybeDropRemark"}});
  Groups drops(PlayerProcess::formatItemList(reply));
  for (int i = 1; i <= elites->length(); ++i) {
    Table& elite = elites->get(i).table();
    elite.set("m_nSuggestCombat", reply["vnSuggestCombat"][i].integerOr(99999));
    elite.set("m_tDropItemList", drops.next(reply["vnEliteRewardCount"][i]));
  }
  Record& player = playerRecord("PlayerInfo");
  player.set("PlayerElite", table({{"m_tEliteaList", elites}}));
  player.setIn("PlayerInfoBaseExtend", "RaidsVolume", reply["nRaidsVolume"]);
}

void EliteStart::request(int eliteId) {
  loginPart<LastElite>().id = eliteId;
  const BattleEntry::Kept kept{BT_MODE_ELITE, "Elite" + std::to_string(eliteId), eliteId};
  const auto fields = table(
      {{"nPointsId", eliteId}, {"sUpdateTime", kept.updateTime()}, {"nFriendId", 0}, {"bIsRobot", false}});
  BattleEntry::ask(POINTS_BeginPoints, fields, [=](const Table& reply) {
    PlayerProcess::setMobility(reply["nMobility"], reply["nMobilityTime"]);
    const Ref<Table> battle = StageStart::battleDataOf(reply);
    if (Record* elite = find(eliteId)) {
      elite->set("CurChallengingTimes", std::max(0, elite->get("CurChallengingTimes").integerOr(0) - 1));
      battle->set("sBossName", elite->get("BossName"));
    }
    battle->set("nPointsId", eliteId);
    battle->set("nPointType", MapProcess::POINT_TYPE_ELITE);
    kept.enter(reply, battle, callback([=] { Modules::tell("WndElite:onDelayOpenWndElite", eliteId); }));
  });
}

int EliteStart::lastId() { return loginPart<LastElite>().id; }

Record* EliteStart::find(int eliteId) {
  if (const Table* elites = findPlayerList("EliteaList"))
    for (const Value& elite : elites->items())
      if (elite["m_nBossId"] == eliteId) return Record::from(elite);
  return nullptr;
}
