// Duels for a rank in the arena, for points across servers, for a bonus position and for a star's goods.
// Those for a mine are with the mines.
#include "server/Duels.h"

#include <algorithm>

#include "Protocol/ProtocolDefine.h"
#include "Protocol/Shop/VipProcess.h"
#include "server/Battles.h"
#include "server/GuildWar.h"
#include "server/Roles.h"

namespace {
using namespace ProtocolDefine;

constexpr int lastRank = 1000, triesPerDay = 10;

/// A win gains a tenth of the ranks above; a defeat loses one. Gives by how many the rank has changed.
int changeRank(Table& standing, bool won) {
  const int before = standing["rank"].integerOr(lastRank);
  const int now = std::clamp(won ? before - (before + 9) / 10 : before + 1, 1, lastRank);
  standing.set("rank", now);
  return std::abs(now - before);
}

Ref<Table> beginArena(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  if (Battles::triesLeft(role, "arena", triesPerDay) <= 0)
    return table({{"nCostType", VipProcess::ShopItem::ArenaTries}});
  return Duels::begin(visitor, "arena", request, nil, [&] { Battles::spendTry(role, "arena", triesPerDay); });
}

Ref<Table> finishArena(Visitor& visitor, const Table& request) {
  Table &role = *visitor.role, &standing = Roles::part(role, "arena");
  const auto [won, loserId] = Duels::finish(visitor, "arena", request);
  const int change = changeRank(standing, won), honor = won ? 20 : 0;
  const int rank = standing["rank"].integer(), best = standing["best"].integerOr(lastRank);
  const int tickets = rank < best ? 10 : 0;
  standing.set("best", std::min(rank, best));
  role.set("nCurrentHonor", role["nCurrentHonor"].numberOr(0) + honor);
  role.set("nPlayerTickets", role["nPlayerTickets"].number() + tickets);
  Roles::tell(visitor);
  return table({{"nLoserId", loserId},
                {"nRank", change},
                {"nHonor", honor},
                {"nRemainderNum", Battles::triesLeft(role, "arena", triesPerDay)},
                {"nMaxTopRank", best},
                {"nNowRank", rank},
                {"nAddTicket", tickets}});
}

Ref<Table> beginCrossArena(Visitor& visitor, const Table& request) {
  return Duels::begin(visitor, "crossarena", request);
}

/// Each win in a row brings more.
Ref<Table> finishCrossArena(Visitor& visitor, const Table& request) {
  const bool won = Duels::finish(visitor, "crossarena", request).won;
  Table& standing = Roles::part(*visitor.role, "crossarena");
  const int streak = won ? standing["streak"].integerOr(0) + 1 : 0;
  const int points = won ? 30 : 0, forStreak = 5 * std::max(0, streak - 1),
            risen = won ? changeRank(standing, true) : 0;
  standing.set("streak", streak);
  standing.set("score", standing["score"].numberOr(0) + points + forStreak);
  return table({{"nScore", standing["score"]},
                {"nAddScore", points},
                {"nStraighCount", streak},
                {"nStraighAddScore", forStreak},
                {"nFeats", points / 2},
                {"nCurrRank", standing["rank"].integerOr(lastRank)},
                {"nUpRank", risen}});
}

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
    {ARENA_BeginArena, beginsBattle<beginArena>},
    {ARENA_GameOver, paidOnce<finishArena>},
    {ARENA_BeginChallenge, beginsBattle<beginCrossArena>},
    {ARENA_ChallengeGameOver, paidOnce<finishCrossArena>},
    {WARBOSS_FightHold, beginsBattle<beginHold>},
    {WARBOSS_FightHoldOver, paidOnce<finishHold>},
    {TREASURE_BeginPlunderStar, beginsBattle<beginPlunder>},
    {TREASURE_PlunderStarOver, paidOnce<finishPlunder>},
};
}  // namespace
