#include "Protocol/Stages/EliteStart.h"

#include "Global/GlobalData.h"
#include "Global/Modules.h"
#include "Protocol/Player/PlayerProcess.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/Stages/BattleEntry.h"
#include "Protocol/Stages/MapCache.h"
#include "Protocol/Stages/MapProcess.h"
#include "Protocol/Stages/StageStart.h"
#include "core/registry.h"

namespace {
using namespace ProtocolDefine;

int lastEliteId = 0;

void enterElite(int eliteId, const Table& reply) {
  PlayerProcess::setMobility(reply["nMobility"], reply["nMobilityTime"]);
  const Ref<Table> battle = StageStart::battleDataOf(reply);
  battle->set("nPointsId", eliteId);
  battle->set("nPointType", MapProcess::POINT_TYPE_ELITE);
  Modules::tell("WndElite:onDelayOpenWndElite", eliteId);
  BattleEntry::enterByReply(BT_MODE_ELITE, reply, eliteId, battle);
}

/// The last one that the player's level allows.
void requestHardest(const Table& list) {
  const double level = playerRecord("PlayerInfoBase").get("PlayerLevel").number();
  int place = list["vnEliteId"].table().length();
  while (place > 1 && list["vnEliteNeedLevel"][place].numberOr(0) > level) --place;
  EliteStart::request(list["vnEliteId"][place].integer());
}

OFFER(EliteStart, again)
ON_LOAD(NamedFunctions::add("Enter:elite", callback([] {
                              BattleEntry::ask(POINTS_GetEliteList, table(), POINTS_GetEliteListOk,
                                               requestHardest);
                            }));)
}  // namespace

void EliteStart::request(int eliteId) {
  lastEliteId = eliteId;
  BattleEntry::ask(POINTS_BeginPoints,
                   table({{"nPointsId", eliteId},
                          {"sUpdateTime", MapProcess::knownUpdateTime(eliteId, BT_MODE_ELITE)},
                          {"nFriendId", 0},
                          {"bIsRobot", false}}),
                   POINTS_BeginPointsOk, [eliteId](const Table& reply) { enterElite(eliteId, reply); });
}

void EliteStart::again() {
  if (lastEliteId) request(lastEliteId);
}
