// The arena: one ladder for each game server, on which the winner takes the loser's place. Ranks are paid at
// the end of each day.
#include <algorithm>

#include "ClientData/Tables/VipPrivileges.h"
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
#include "server/Privileges.h"
#include "server/Roles.h"

namespace {
using namespace ProtocolDefine;

constexpr const char* mode = "arena";
constexpr int opponents = 3;

const Value& rule(std::string_view name) { return DataFiles::kept("server/arena.json")["arena"][name]; }
Table& standingOf(Table& role) { return Roles::part(role, "arena"); }

int triesPerDay(const Table& role) {
  return rule("triesPerDay").integer() +
         Privileges::valueOf(role, VipProcess::VIPPRIVILAGE_JINGJICHANGTIAOZHAN).value_or(0);
}
int triesLeft(Table& role) { return Battles::triesLeft(role, mode, triesPerDay(role)); }
int cooldownOf(Table& role) { return secondsUntil(standingOf(role)["fightsAt"], rule("cooldown").number()); }
int changeWaitOf(Table& role) {
  return secondsUntil(standingOf(role)["changesAt"], rule("changeWait").number());
}
int prizeMultiple(const Table& role) {
  return std::max(1,
                  Privileges::valueOf(role, VipProcess::VIPPRIVILAGE_JINGJICHANGPAIMING).value_or(0) / 100);
}

// ---- the ladder

/// Notes a rank that the role has had. Gives the best one.
int noteRank(Table& role, int rank) {
  Table& standing = standingOf(role);
  standing.set("best", std::min(rank, standing["best"].integerOr(rank)));
  return standing["best"].integer();
}

/// The place of an id in a list of ids, from 1; 0 when it isn't there.
int placeIn(const Table& ids, const Value& id) {
  for (int place = 1; place <= ids.length(); ++place)
    if (ids[place] == id) return place;
  return 0;
}

/// Seats a newcomer ahead of those who are weaker, so that his first opponents are his match.
void seat(Visitor& visitor, Table& ladder) {
  const Table& role = *visitor.role;
  int rank = ladder.length() + 1;
  while (rank > rule("bestFirstRank").integer() &&
         OtherPlayers::byId(visitor, ladder[rank - 1])->get("nCombat").number() < role["nCombat"].number()) {
    const Value next = ladder[rank - 1];
    if (const Ref<Table> other = visitor.server.memory().roleById(next)) noteRank(*other, rank - 1);
    ladder.set(rank, next);
    --rank;
  }
  ladder.set(rank, role["nPlayerId"]);
}

/// The ids of the game server's players by rank. The visitor is among them.
Table& ladderOf(Visitor& visitor) {
  Table& ladder = visitor.shared("ladder");
  if (ladder.length() == 0)
    for (int id : OtherPlayers::rivalsOf(visitor.serviceId)) ladder.append(id);
  if (!placeIn(ladder, visitor.role->get("nPlayerId"))) seat(visitor, ladder);
  return ladder;
}

int rankOf(Visitor& visitor) { return placeIn(ladderOf(visitor), visitor.role->get("nPlayerId")); }

void payRanks(PracticeServer& server, int serviceId) {
  const Table& ladder = Roles::part(server.memory().gameServer(serviceId), "ladder");
  for (int rank = 1; rank <= ladder.length(); ++rank)
    if (const Ref<Table> role = server.memory().roleById(ladder[rank]))
      Arenas::mailPrize(*role, "竞技场", rank, Arenas::prizeOf(rule("bands"), rank), prizeMultiple(*role));
}

Ref<Table> topList(Visitor& visitor, const Table&) {
  const Table& ladder = ladderOf(visitor);
  auto rows = list();
  for (int rank = 1; rank <= std::min(rule("listed").integer(), ladder.length()); ++rank) {
    const Ref<Table> player = OtherPlayers::byId(visitor, ladder[rank]);
    rows->append(table({{"nRank", rank},
                        {"nPlayerIds", player->get("nPlayerId")},
                        {"nPlayerSexs", player->get("nPlayerSex")},
                        {"nPlayerLevels", player->get("nPlayerLevel")},
                        {"sPlayerNames", player->get("sPlayerName")},
                        {"nPlayerCombats", player->get("nCombat")},
                        {"bIsRobot", player->get("bIsRobot").truthy()}}));
  }
  std::string own = R"(<T C="255,214,120" S="26" P="1">我的排名：)";
  own.append(std::to_string(rankOf(visitor))).append("</T>");
  return table({{"players", rows}, {"sPlayerTopRemark", own}});
}

// ---- opponents

/// Draws one opponent from each of three stretches above the visitor, the highest first. Whoever has too few
/// above him gets the others of the top.
void drawOpponents(Visitor& visitor) {
  const Table& ladder = ladderOf(visitor);
  const int own = rankOf(visitor), stretch = std::clamp((own - 1) / 10, 1, 3);
  auto ids = list();
  if (own <= opponents) {
    for (int rank = 1; rank <= opponents + 1; ++rank)
      if (rank != own) ids->append(ladder[rank]);
  } else {
    for (int far = opponents; far >= 1; --far)
      ids->append(ladder[own - far * stretch + Random::whole(0, stretch - 1)]);
  }
  standingOf(*visitor.role).set("opponents", ids);
  standingOf(*visitor.role).set("drawnAtRank", own);
}

Ref<Table> opponentRows(Visitor& visitor) {
  auto rows = list();
  for (const Value& id : standingOf(*visitor.role)["opponents"].table().items()) {
    const Ref<Table> player = OtherPlayers::byId(visitor, id);
    rows->append(Arenas::withLooks(*player, table({{"nHonorNum", rule("honor")[rows->length() + 1]},
                                                   {"nRodeoId", id},
                                                   {"nRodeoPlayerId", id},
                                                   {"nRodeoSex", player->get("nPlayerSex")},
                                                   {"nRodeoLevel", player->get("nPlayerLevel")},
                                                   {"sRodeoName", player->get("sPlayerName")},
                                                   {"nRodeoRank", placeIn(ladderOf(visitor), id)},
                                                   {"nRodeoCombat", player->get("nCombat")},
                                                   {"bIsRobot", player->get("bIsRobot").truthy()}})));
  }
  return rows;
}

Ref<Table> arenaList(Visitor& visitor, const Table&) {
  Table &role = *visitor.role, &standing = standingOf(role);
  const int rank = rankOf(visitor);
  if (standing["drawnAtRank"] != rank) drawOpponents(visitor);
  auto prize = list();
  for (const Value& item : Arenas::prizeOf(rule("bands"), rank).items())
    prize->append(table({{"sCurRewardIcon", Items::ofKind(item["id"])->get("icon")},
                         {"nCurRewardNum", item["count"].integer() * prizeMultiple(role)}}));
  return table({{"nPlayerRank", rank},
                {"nPlayerMaxRank", standing["best"].integerOr(-1)},
                {"nPlayerCombat", role["nCombat"]},
                {"nCoolDown", changeWaitOf(role)},
                {"nChallengeCoolDown", cooldownOf(role)},
                {"nRemainderNum", triesLeft(role)},
                {"nTotalNum", triesPerDay(role)},
                {"opponents", opponentRows(visitor)},
                {"prize", prize}});
}

Ref<Table> changeOpponents(Visitor& visitor, const Table&) {
  Table& standing = standingOf(*visitor.role);
  if (changeWaitOf(*visitor.role) > 0) refuse("请稍后再更换对手");
  const bool hasRankChanged = standing["drawnAtRank"] != rankOf(visitor);
  drawOpponents(visitor);
  standing.set("changesAt", Clock::seconds() + rule("changeWait").integer());
  if (hasRankChanged) visitor.push(ARENA_GetArenaListOk, arenaList(visitor, {}));  // the reply has no rank
  return table({{"nCoolDown", rule("changeWait")}, {"opponents", opponentRows(visitor)}});
}

// ---- fights

void noteFight(Table& role, const Value& otherId, bool won, int ranksMoved) {
  auto fights =
      list({table({{"other", otherId}, {"won", won}, {"moved", ranksMoved}, {"at", Clock::seconds()}})});
  for (const Value& earlier : Roles::part(standingOf(role), "fights").items())
    if (fights->length() < rule("recordsKept").integer()) fights->append(earlier);
  standingOf(role).set("fights", fights);
}

Ref<Table> battleRecords(Visitor& visitor, const Table&) {
  auto rows = list();
  for (const Value& fight : Roles::part(standingOf(*visitor.role), "fights").items()) {
    const Ref<Table> other = OtherPlayers::byId(visitor, fight["other"]);
    rows->append(
        table({{"nResultType", fight["won"].truthy() ? 0 : 1},
               {"nQualifying", fight["moved"]},
               {"nBattleTime", std::max<int64_t>(0, Clock::seconds() - int64_t(fight["at"].number()))},
               {"nPlayerId", fight["other"]},
               {"nPlayerSex", other->get("nPlayerSex")},
               {"sPlayerName", other->get("sPlayerName")},
               {"nPlayerLevel", other->get("nPlayerLevel")},
               {"bIsRobot", other->get("bIsRobot").truthy()}}));
  }
  return table({{"fights", rows}});
}

/// The try is taken and the cool-down begins here: who gives up is never heard of again.
Ref<Table> beginArena(Visitor& visitor, const Table& request) {
  Table &role = *visitor.role, &standing = standingOf(role);
  if (triesLeft(role) <= 0) return table({{"nCostType", VipProcess::ShopItem::ArenaTries}});
  if (cooldownOf(role) > 0) return table({{"nCostType", VipProcess::ShopItem::ArenaCooldown}});
  const int card = placeIn(Roles::part(standing, "opponents"), request["nPlayerId"]);
  if (card == 0) refuse("对手已更换，请重新打开竞技场");
  Ref<Table> reply =
      Duels::begin(visitor, mode, request, nil, [&] { Battles::spendTry(role, mode, triesPerDay(role)); });
  standing.set("fightsAt", Clock::seconds() + rule("cooldown").integer());
  standing.set("atStake", table({{"opponent", request["nPlayerId"]}, {"honor", rule("honor")[card]}}));
  return reply;
}

Ref<Table> finishArena(Visitor& visitor, const Table& request) {
  Table &role = *visitor.role, &standing = standingOf(role), &ladder = ladderOf(visitor);
  const auto [won, loserId] = Duels::finish(visitor, mode, request);
  const Value stake = standing["atStake"];
  const int before = rankOf(visitor),
            now = won ? std::min(before, placeIn(ladder, stake["opponent"])) : before;
  if (now != before) {
    if (const Ref<Table> loser = visitor.server.memory().roleById(stake["opponent"])) noteRank(*loser, now);
    ladder.set(before, stake["opponent"]);
    ladder.set(now, role["nPlayerId"]);
  }
  noteFight(role, stake["opponent"], won, before - now);
  if (const Ref<Table> other = visitor.server.memory().roleById(stake["opponent"]))
    noteFight(*other, role["nPlayerId"], !won, before - now);

  const int best = noteRank(role, before);
  const int honor = won ? stake["honor"].integer() : 0;
  const int diamonds = std::max(0, best - now) * rule("diamondsPerRank").integer();
  noteRank(role, now);
  role.set("nHonor", role["nHonor"].numberOr(0) + honor);
  role.set("nPlayerTickets", role["nPlayerTickets"].number() + diamonds);
  Roles::tell(visitor);
  return table({{"nLoserId", loserId},
                {"nRank", before - now},
                {"nHonor", honor},
                {"nRemainderNum", triesLeft(role)},
                {"nChallengeCoolDown", cooldownOf(role)},
                {"nMaxTopRank", best},
                {"nNowRank", now},
                {"nAddTicket", diamonds}});
}

void endCooldown(Visitor& visitor, int, const Value&) {
  if (cooldownOf(*visitor.role) == 0) refuse("冷却已结束");
  standingOf(*visitor.role).remove("fightsAt");
}

void tellStatus(Visitor& visitor, Table& reply) {
  Table& role = *visitor.role;
  if (!Roles::isOpen(role, "Arena") || triesLeft(role) <= 0) return;
  reply.set("nArenaSec", cooldownOf(role));
  reply.set("bIsArena", cooldownOf(role) == 0);
}

const Feature arena({.status = tellStatus,
                     .dayEnd = payRanks,
                     .singles = {{VipProcess::ShopItem::ArenaCooldown, endCooldown}}});

const Answers answers = {
    {ARENA_GetArenaList, arenaList},
    {ARENA_ChangePlayer, changeOpponents},
    {ARENA_BeginArena, beginsBattle<beginArena>},
    {ARENA_GameOver, paidOnce<finishArena>},
    {ARENA_GetBattleRecord, battleRecords},
    {ARENA_GetArenaTopList, topList},
};
}  // namespace
