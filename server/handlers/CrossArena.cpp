// The cross-server arena: a season in which players of all game servers fight for points, feats and the packs
// of winning streaks. Its ranks are paid when its matches end.
#include <algorithm>

#include "Protocol/ProtocolDefine.h"
#include "Protocol/Shop/VipProcess.h"
#include "core/random.h"
#include "server/Arenas.h"
#include "server/Battles.h"
#include "server/DataFiles.h"
#include "server/Duels.h"
#include "server/Features.h"
#include "server/Items.h"
#include "server/LocalTime.h"
#include "server/OtherPlayers.h"
#include "server/PracticeServer.h"
#include "server/Roles.h"

namespace {
using namespace ProtocolDefine;

constexpr const char *mode = "crossarena", *refreshes = "crossrefresh";
enum PackStatus { notEarned, earned, claimed };

const Value& rule(std::string_view name) { return DataFiles::kept("server/arena.json")["cross"][name]; }
int triesLeft(Table& role) { return Battles::triesLeft(role, mode, rule("triesPerDay").integer()); }
int refreshesLeft(Table& role) {
  return Battles::triesLeft(role, refreshes, rule("refreshesPerDay").integer());
}

// ---- the season

struct Entrant {
  int id, score;
};

/// Everybody of the season, the best first. A rival's points go by his level.
std::vector<Entrant> board(const Memory& memory) {
  constexpr int firstServer = 1, scatter = 41;
  std::vector<Entrant> entrants;
  for (int serviceId : {firstServer, OtherPlayers::otherServer(firstServer)})
    for (int id : OtherPlayers::rivalsOf(serviceId))
      if (const int above = OtherPlayers::levelOfRival(id) - rule("rivalsFrom").integer(); above >= 0)
        entrants.push_back({id, above * rule("rivalPointsPerLevel").integer() + id * 17 % scatter});
  for (const Value& role : memory.roles().items())
    if (role[mode].isTable())
      entrants.push_back({role["nPlayerId"].integer(), role[mode]["score"].integerOr(0)});
  std::ranges::stable_sort(entrants, std::greater(), &Entrant::score);
  return entrants;
}

/// Pays the ranks of all who have points, and clears their standings.
void settle(const Memory& memory) {
  for (int rank = 0; const Entrant& entrant : board(memory)) {
    ++rank;
    const Ref<Table> role = memory.roleById(entrant.id);
    if (!role) continue;
    if (entrant.score > 0) Arenas::mailPrize(*role, "跨服竞技", rank, Arenas::prizeOf(rule("bands"), rank));
    role->remove(mode);
  }
}

struct Phase {
  int match, settlement;  // seconds left; one of them is 0
};

/// Moves the season on to the present. The next one begins when somebody asks after the settlement.
Phase advanceSeason(const Memory& memory) {
  constexpr int allServers = 0;
  Table& season = Roles::part(memory.gameServer(allServers), "season");
  const double longest = rule("match").number();
  // A season goes on when the clock has been set back.
  if (season["matchEnds"].numberOr(0) > Clock::seconds() + longest)
    season.set("matchEnds", Clock::seconds() + longest);
  if (const int left = secondsUntil(season["matchEnds"], longest)) return {left, 0};
  if (season.has("matchEnds")) {
    settle(memory);
    season.set("settlementEnds", season["matchEnds"].number() + rule("settlement").number());
    season.remove("matchEnds");
  }
  if (const int left = secondsUntil(season["settlementEnds"], rule("settlement").number())) return {0, left};
  season.set("matchEnds", Clock::seconds() + rule("match").integer());
  return {rule("match").integer(), 0};
}

/// The visitor's standing in the running season. Refuses during a settlement.
Table& standingOf(Visitor& visitor) {
  if (advanceSeason(visitor.server.memory()).settlement > 0) refuse("赛季结算中，请稍后再来");
  return Roles::part(*visitor.role, mode);
}

int rankOf(Visitor& visitor) {
  const std::vector<Entrant> all = board(visitor.server.memory());
  const auto own = std::ranges::find(all, visitor.role->get("nPlayerId").integer(), &Entrant::id);
  return static_cast<int>(own - all.begin()) + 1;
}

/// Gives the rank to a reply from which the client keeps it.
int tellRank(Visitor& visitor) { return visitor.arenaRank = rankOf(visitor); }

Ref<Table> arenaInfo(Visitor& visitor, const Table&) {
  const Phase phase = advanceSeason(visitor.server.memory());
  return table({{"vnAreaType", list({0, 1})},
                {"vsRemark", list({DataFiles::kept("server/arena.json")["arena"]["notice"], rule("notice")})},
                {"vnMatchTime", list({0, phase.match})},
                {"vnOverTime", list({0, phase.settlement})}});
}

/// A row with what both the list of opponents and the top list say of a player.
Ref<Table> rowOf(const Table& player) {
  return table({{"nAreaId", player["nServiceId"]},
                {"sServerName", OtherPlayers::serverName(player["nServiceId"].integer())},
                {"nPlayerIds", player["nPlayerId"]},
                {"nPlayerSexs", player["nPlayerSex"]},
                {"nPlayerLevels", player["nPlayerLevel"]},
                {"sPlayerNames", player["sPlayerName"]},
                {"bIsRobot", player["bIsRobot"].truthy()}});
}

/// "id@name@grade@quality@description@icon@count" for each item, parted by "|".
std::string rewardDetail(const Table& items) {
  std::string text;
  for (const Value& item : items.items()) {
    const Value whole = Items::whole(item.table());
    if (!text.empty()) text += '|';
    for (const Value& field : {whole["id"], whole["name"], whole["rank"], whole["quality"],
                               whole["otherInfo"]["desc"], whole["icon"]})
      text.append(field.toText()).append("@");
    text += item["count"].toText();
  }
  return text;
}

/// The top, and the visitor's own row wherever he stands.
Ref<Table> topList(Visitor& visitor, const Table&) {
  standingOf(visitor);
  const int own = rankOf(visitor);
  auto rows = list(), bands = list();
  for (int rank = 0; const Entrant& entrant : board(visitor.server.memory())) {
    if (++rank > rule("listed").integer() && rank != own) continue;
    const Ref<Table> row = rowOf(*OtherPlayers::byId(visitor, entrant.id));
    row->set("nRank", rank);
    row->set("nPlayerScore", entrant.score);
    rows->append(row);
  }
  for (int first = 1; const Value& band : rule("bands").table().items()) {
    bands->append(table({{"nRankleast", first},
                         {"nRankmax", band["last"]},
                         {"sRewardDetail", rewardDetail(band["items"].table())}}));
    first = band["last"].integer() + 1;
  }
  return table({{"players", rows}, {"bands", bands}, {"nMyrank", own}});
}

// ---- opponents and fights

/// Draws from the other game server's rivals near the visitor's level, and from its roles of this season.
Ref<Table> drawOpponents(Visitor& visitor) {
  const int level = visitor.role->get("nPlayerLevel").integer(), count = rule("opponents").integer();
  const int usual = rule("points").integer();
  std::vector<int> ids =
      OtherPlayers::rivalsNear(OtherPlayers::otherServer(visitor.serviceId), level, 3 * count);
  for (const Value& role : visitor.server.memory().roles().items())
    if (role[mode].isTable() && role["nServiceId"] != visitor.serviceId)
      ids.push_back(role["nPlayerId"].integer());
  auto drawn = list();
  while (drawn->length() < count) {
    const auto id = ids.begin() + Random::whole(0, static_cast<int>(ids.size()) - 1);
    const int ahead = OtherPlayers::byId(visitor, *id)->get("nPlayerLevel").integer() - level;
    const int points = std::clamp(usual + ahead * rule("pointsPerLevel").integer(), usual / 3, usual * 2);
    drawn->append(table({{"id", *id}, {"points", points}, {"beaten", false}}));
    ids.erase(id);
  }
  return drawn;
}

/// Whether the client has these opponents, and knows whom of them the visitor has beaten.
bool isKnown(const Table& request, const Table& opponents) {
  const Value &ids = request["vnPlayerId"], &beaten = request["vnIsBeat"];
  if (std::ssize(ids.itemsOrNone()) != opponents.length()) return false;
  for (int i = 1; i <= opponents.length(); ++i)
    if (ids[i] != opponents[i]["id"] || (beaten[i] == 1) != opponents[i]["beaten"].truthy()) return false;
  return true;
}

/// Opponents stay until they are refreshed or all beaten. A client that has the list doesn't get it again
/// while the rank that came with it holds.
Ref<Table> challengeList(Visitor& visitor, const Table& request) {
  Table &role = *visitor.role, &standing = standingOf(visitor);
  const bool isRefresh = request["bIsRefresh"].truthy();
  if (isRefresh && refreshesLeft(role) <= 0) refuse("今日刷新次数已用完");
  if (isRefresh) Battles::addTries(role, refreshes, -1);
  if (isRefresh || !rowWhere(Roles::part(standing, "opponents"), "beaten", false))
    standing.set("opponents", drawOpponents(visitor));
  const auto own = table({{"nStraight", standing["streak"].integerOr(0)},
                          {"nChallengeCount", triesLeft(role)},
                          {"nRefreshCount", refreshesLeft(role)},
                          {"bHasData", false}});
  const int knownRank = visitor.arenaRank, rank = tellRank(visitor);
  if (!isRefresh && rank == knownRank && isKnown(request, standing["opponents"].table())) return own;
  auto rows = list();
  for (const Value& opponent : standing["opponents"].table().items()) {
    const Ref<Table> player = OtherPlayers::byId(visitor, opponent["id"]), row = rowOf(*player);
    row->set("nPlayerCombats", player->get("nCombat"));
    row->set("nAddScore", opponent["points"]);
    row->set("nIsBeat", opponent["beaten"].truthy() ? 1 : 0);
    rows->append(Arenas::withLooks(*player, row));
  }
  own->set("bHasData", true);
  own->set("nScore", standing["score"].integerOr(0));
  own->set("nRank", rank);
  own->set("opponents", rows);
  return own;
}

/// The streak is put at stake here: a fight that is given up or runs out of time sends no result.
Ref<Table> beginChallenge(Visitor& visitor, const Table& request) {
  Table &role = *visitor.role, &standing = standingOf(visitor);
  if (triesLeft(role) <= 0) return table({{"bIsSuccess", false}});
  const Table* opponent = rowWhere(Roles::part(standing, "opponents"), "id", request["nPlayerId"]);
  if (!opponent || opponent->get("beaten").truthy()) refuse("对手已更换，请重新打开跨服竞技");
  Ref<Table> reply = Duels::begin(visitor, mode, request, nil, [&] { Battles::addTries(role, mode, -1); });
  standing.set("streakAtStake", standing["streak"].integerOr(0));
  standing.set("streak", 0);
  return reply;
}

/// Each win in a row brings more. A fight that outlasts its season brings nothing.
Ref<Table> finishChallenge(Visitor& visitor, const Table& request) {
  advanceSeason(visitor.server.memory());
  const auto [won, loserId] = Duels::finish(visitor, mode, request);
  Table &role = *visitor.role, &standing = Roles::part(role, mode);
  Table* beaten = won ? rowWhere(Roles::part(standing, "opponents"), "id", loserId) : nullptr;
  const int before = tellRank(visitor);
  if (!beaten)
    return table({{"nScore", standing["score"].integerOr(0)}, {"nCurrRank", before}, {"nFeats", 0}});

  const int streak = standing["streakAtStake"].integerOr(0) + 1, points = beaten->get("points").integer();
  const int forStreak = (streak - 1) * rule("pointsPerStreak").integer(), feats = points / 2;
  beaten->set("beaten", true);
  standing.set("streak", streak);
  standing.set("bestStreak", std::max(streak, standing["bestStreak"].integerOr(0)));
  standing.set("score", standing["score"].integerOr(0) + points + forStreak);
  role.set("nFeats", role["nFeats"].numberOr(0) + feats);
  const int now = tellRank(visitor);
  return table({{"nScore", standing["score"]},
                {"nAddScore", points},
                {"nStraighCount", streak},
                {"nStraighAddScore", forStreak},
                {"nFeats", feats},
                {"nCurrRank", now},
                {"nUpRank", before - now}});
}

// ---- packs; the id of one is the streak that it needs

PackStatus statusOf(Table& standing, const Value& streak) {
  if (Roles::part(standing, "packs").has(streak.toText())) return claimed;
  return standing["bestStreak"].integerOr(0) >= streak.integer() ? earned : notEarned;
}

Ref<Table> packList(Visitor& visitor, const Table&) {
  Table& standing = standingOf(visitor);
  auto rows = list(), items = list();
  for (const Value& pack : rule("packs").table().items()) {
    for (const Value& item : pack["items"].table().items()) items->append(item);
    rows->append(table({{"nPackId", pack["streak"]},
                        {"sPackIcon", pack["icon"]},
                        {"sPackRemark", pack["name"]},
                        {"nNeedCount", pack["streak"]},
                        {"nStatus", int(statusOf(standing, pack["streak"]))},
                        {"nItemCount", pack["items"].table().length()}}));
  }
  return table({{"sTipMessages", rule("packTip")},
                {"nCurrMaxStraight", standing["bestStreak"].integerOr(0)},
                {"packs", rows},
                {"items", items}});
}

Ref<Table> claimPack(Visitor& visitor, const Table& request) {
  Table& standing = standingOf(visitor);
  const Value& id = request["nPackId"];
  const Table* pack = rowWhere(rule("packs").table(), "streak", id);
  if (!pack) refuse("没有这个礼包");
  if (const PackStatus status = statusOf(standing, id); status != earned)
    refuse(status == claimed ? "礼包已领取" : "连胜次数不足");
  Roles::part(standing, "packs").set(id.toText(), true);
  const Ref<Table> given = Roles::give(*visitor.role, pack->get("items").table());
  Roles::tell(visitor);
  return table({{"items", given}});
}

// ---- purchases; clients take what they have bought for all that they have, so it is sold only at 0

void sellTries(Visitor& visitor, int amount, const Value&) {
  if (triesLeft(*visitor.role) > 0) refuse("还有挑战次数，无需购买");
  Battles::addTries(*visitor.role, mode, amount);
}

void sellRefreshes(Visitor& visitor, int amount, const Value&) {
  if (refreshesLeft(*visitor.role) > 0) refuse("还有刷新次数，无需购买");
  Battles::addTries(*visitor.role, refreshes, amount);
}

const Feature crossArena({.dayEnd = [](PracticeServer& server, int) { advanceSeason(server.memory()); },
                          .singles = {{VipProcess::ShopItem::CrossArenaTries, sellTries},
                                      {VipProcess::ShopItem::CrossArenaRefresh, sellRefreshes}}});

const Answers answers = {
    {ARENA_GetArenaInfo, arenaInfo},
    {ARENA_GetChallengeList, challengeList},
    {ARENA_BeginChallenge, beginsBattle<beginChallenge>},
    {ARENA_ChallengeGameOver, paidOnce<finishChallenge>},
    {ARENA_GetStraightPackList, packList},
    {ARENA_ReceiveStraightPack, claimPack},
    {ARENA_GetChallengeTopList, topList},
};
}  // namespace
