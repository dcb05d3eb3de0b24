// The star battle: energy pays for finding a planet that a rival of another server holds, and for the duel
// that plunders it. data/server/stars.json has the prices and the planets.
#include <algorithm>

#include "Protocol/ProtocolDefine.h"
#include "core/random.h"
#include "server/DataFiles.h"
#include "server/Duels.h"
#include "server/Items.h"
#include "server/LocalTime.h"
#include "server/OtherPlayers.h"
#include "server/Recovery.h"
#include "server/Roles.h"

namespace {
using namespace ProtocolDefine;

constexpr const char* duel = "plunder";

const Value& rules(std::string_view topic) { return DataFiles::kept("server/stars.json")[topic]; }

/// The role's {energy, found: {planet, holder}, coolUntil}.
Table& starsOf(Table& role) { return Roles::part(role, "starBattle"); }

/// Adds the energy that has come back. Gives the seconds until the next point.
int recoverEnergy(Table& stars) {
  return recover(stars, "energy", "energyAt", Roles::setting("nEnergyTime"),
                 Roles::setting("nTotalEnergyPoint"));
}

void spendEnergy(Table& stars, const Value& amount) {
  recoverEnergy(stars);
  if (stars["energy"].number() < amount.number()) refuse("能量不足");
  stars.set("energy", stars["energy"].number() - amount.number());
}

/// Null for one that is gone.
const Table* findPlanet(const Value& id) { return rowWhere(rules("planets").table(), "id", id); }
const Table& planetOf(const Value& id) {
  if (const Table* planet = findPlanet(id)) return *planet;
  refuse("没有这个星球");
}

int coolDownOf(const Table& stars) {
  return secondsUntil(stars["coolUntil"], rules("secondsAfterDefeat").number());
}

/// The planet that was found last, with its holder.
Ref<Table> foundPlanet(Visitor& visitor) {
  Table& stars = starsOf(*visitor.role);
  const int wait = recoverEnergy(stars);
  const Table& planet = planetOf(stars["found"]["planet"]);
  const Ref<Table> holder = OtherPlayers::byId(visitor, stars["found"]["holder"]);
  const Value& area = holder->get("nServiceId");
  return table({{"nMyEnergy", stars["energy"]},
                {"nEnergyTime", wait},
                {"nFailCoolTime", coolDownOf(stars)},
                {"nPointsId", planet["id"]},
                {"sPointsName", planet["name"]},
                {"sPointsIcon", planet["icon"]},
                {"nPointsQuality", planet["quality"]},
                {"nStarItemId", planet["yields"]["id"]},
                {"sStarItemIcon", Items::whole(planet["yields"].table())->get("icon")},
                {"nStarItemCount", planet["yields"]["count"]},
                {"nPlunderAddScore", planet["score"]},
                {"nPlunderNeedEnergy", rules("plunderEnergy")},
                {"nAreaId", area},
                {"sAreaName", OtherPlayers::serverName(area.integer())},
                {"nPlayerId", holder->get("nPlayerId")},
                {"nPlayerLevel", holder->get("nPlayerLevel")},
                {"bIsRobot", true},
                {"sPlayerName", holder->get("sPlayerName")},
                {"nPlayerSex", holder->get("nPlayerSex")},
                {"nPlayerCombat", holder->get("nCombat")},
                {"vsPlayerAnimationIndexCode", Duels::looksOf(*holder)}});
}

/// A client that has logged in anew doesn't know the planet any more, so it is told as if just found.
Ref<Table> starInfo(Visitor& visitor, const Table&) {
  Table& stars = starsOf(*visitor.role);
  const int wait = recoverEnergy(stars);
  if (stars.has("found") && findPlanet(stars["found"]["planet"]))
    visitor.push(TREASURE_SearchOtherStarOk, foundPlanet(visitor));
  return table({{"nMyEnergy", stars["energy"]},
                {"nMaxEnergy", Roles::setting("nTotalEnergyPoint")},
                {"nEnergyTime", wait},
                {"nSearchOtherNeedNum", rules("searchEnergy")},
                {"nSurplusTime", -1}});
}

Ref<Table> search(Visitor& visitor, const Table&) {
  constexpr int candidates = 3;
  Table &role = *visitor.role, &stars = starsOf(role);
  Roles::checkOpen(role, "Treasure");
  spendEnergy(stars, rules("searchEnergy"));
  const int area = OtherPlayers::otherServer(visitor.serviceId);
  const std::vector<int> rivals = OtherPlayers::rivalsNear(area, role["nPlayerLevel"].integer(), candidates);
  const int holder = rivals[Random::whole(0, candidates - 1)];
  const Value& planet = rules("planets")[Random::whole(1, rules("planets").table().length())];
  stars.set("found", table({{"planet", planet["id"]}, {"holder", holder}}));
  return foundPlanet(visitor);
}

/// Only the planet that was found last can be plundered.
Ref<Table> beginPlunder(Visitor& visitor, const Table& request) {
  Table& stars = starsOf(*visitor.role);
  const Value found = stars["found"];
  if (found.isNil() || found["planet"] != request["nPointsId"] || found["holder"] != request["nPlayerId"])
    refuse("请先搜索星球");
  if (coolDownOf(stars) > 0) refuse("掠夺冷却中");
  return Duels::begin(visitor, duel, request, request["nPointsId"],
                      [&] { spendEnergy(stars, rules("plunderEnergy")); });
}

Ref<Table> finishPlunder(Visitor& visitor, const Table& request) {
  Table &role = *visitor.role, &stars = starsOf(role);
  const auto [won, loserId] = Duels::finish(visitor, duel, request, request["nPointsId"]);
  const int wait = recoverEnergy(stars);
  auto reply = table({{"nLoserId", loserId}, {"nEnergy", stars["energy"]}, {"nEnergyTime", wait}});
  if (!won) {
    stars.set("coolUntil", Clock::seconds() + rules("secondsAfterDefeat").integer());
    reply->set("nCoolTime", rules("secondsAfterDefeat"));
    return reply;
  }
  const Table& planet = planetOf(request["nPointsId"]);
  stars.remove("found");
  reply->set("item", Roles::give(role, *list({planet["yields"]}))->get(1));
  reply->set("nPlunderAddScore", planet["score"]);
  return reply;
}

const Answers answers = {
    {TREASURE_GetMyStarInfo, starInfo},
    {TREASURE_SearchOtherStar, search},
    {TREASURE_BeginPlunderStar, beginsBattle<beginPlunder>},
    {TREASURE_PlunderStarOver, paidOnce<finishPlunder>},
};
}  // namespace
