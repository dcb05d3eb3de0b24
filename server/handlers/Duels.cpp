// Duels for a bonus position and for a star's goods.
// Those for a mine are with the mines.
#include "server/Duels.h"

#include "Protocol/ProtocolDefine.h"
#include "server/Battles.h"
#include "server/GuildWar.h"
#include "server/Roles.h"

namespace {
using namespace ProtocolDefine;

constexpr int triesPerDay = 10;

Ref<Table> beginHold(Visitor& visitor, const Table& request) {
  return Duels::begin(visitor, "warduel", request, GuildWar::boss("guards", request["nBossSubId"])["id"]);
}

Ref<Table> finishHold(Visitor& visitor, const Table& request) {
  const Value& id = request["nBossSubId"];
  return GuildWar::settlePosition(id, Duels::finish(visitor, "warduel", request, id).won);
}

Ref<Table> beginPlunder(Visitor& visitor, const Table& request) {
  return Duels::begin(visitor, "plunder", request, request["nPointsId"],
                      [&] { Battles::spendTry(*visitor.role, "plunder", triesPerDay); });
}

Ref<Table> finishPlunder(Visitor& visitor, const Table& request) {
  constexpr int ore = 6001, pieces = 10;
  const auto [won, loserId] = Duels::finish(visitor, "plunder", request, request["nPointsId"]);
  auto reply =
      table({{"nLoserId", loserId}, {"nEnergy", Battles::triesLeft(*visitor.role, "plunder", triesPerDay)}});
  if (!won) return reply;
  Roles::addItem(*visitor.role, ore, pieces);
  reply->set("item", table({{"id", ore}, {"count", pieces}}));
  return reply;
}

const Answers answers = {
    {WARBOSS_FightHold, beginsBattle<beginHold>},
    {WARBOSS_FightHoldOver, paidOnce<finishHold>},
    {TREASURE_BeginPlunderStar, beginsBattle<beginPlunder>},
    {TREASURE_PlunderStarOver, paidOnce<finishPlunder>},
};
}  // namespace
