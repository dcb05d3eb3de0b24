// The mines: data/server/mines.json says what there is. A floor opens when all mines of the one before are
// won.
#include <algorithm>

#include "Protocol/ProtocolDefine.h"
#include "server/Battles.h"
#include "server/Campaign.h"
#include "server/DataFiles.h"
#include "server/Duels.h"
#include "server/Items.h"
#include "server/Levels.h"
#include "server/OtherPlayers.h"
#include "server/Roles.h"

namespace {
using namespace ProtocolDefine;

constexpr const char* minesFile = "server/mines.json";

Ref<Table> floors() { return &DataFiles::read(minesFile)->get("floors").table(); }

bool isWon(Table& role, const Value& mine) {
  return Roles::part(role, "mines")[mine["id"].toText()].truthy();
}

int openFloors(Table& role, const Table& floors) {
  int open = 1;
  for (const Value& floor : floors.items()) {
    const auto mines = floor["mines"].table().items();
    if (!std::all_of(mines.begin(), mines.end(), [&](const Value& mine) { return isWon(role, mine); })) break;
    ++open;
  }
  return std::min(open, floors.length());
}

Ref<Table> mineOf(const Value& id) {
  const Ref<Table> all = floors();
  for (const Value& floor : all->items())
    for (const Value& mine : floor["mines"].table().items())
      if (mine["id"] == id) return &mine.table();
  refuse("没有这个矿洞");
}

/// Adds who holds it: a passer-by, until the role has beaten him.
Ref<Table> withHolder(Visitor& visitor, const Value& mine, Ref<Table> fields) {
  if (!mine["isHeld"].truthy() || isWon(*visitor.role, mine)) return fields;
  const Value holder = OtherPlayers::around(visitor)->items().back();
  fields->set("nHolderId", holder["nPlayerId"]);
  fields->set("sHolderName", holder["sPlayerName"]);
  fields->set("nHolderLevel", holder["nPlayerLevel"]);
  return fields;
}

std::string iconOf(const Value& item) { return Items::whole(item.table())->get("icon").toText(); }

/// Floor 0 is asked for by whoever opens the mines; he learns the floors, too.
Ref<Table> mineList(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  const Ref<Table> all = floors();
  const int open = openFloors(role, *all), wanted = request["nMineLevel"].integer();
  const int shown = wanted == 0 ? open : std::clamp(wanted, 1, open);
  auto names = table(), mines = table();
  for (int i = 1; wanted == 0 && i <= open; ++i)
    names->append(table({{"nLevelIds", i}, {"sLevelNames", all->get(i)["name"]}}));
  for (const Value& mine : all->get(shown)["mines"].table().items())
    mines->append(withHolder(visitor, mine,
                             table({{"nMineId", mine["id"]},
                                    {"sMineName", mine["name"]},
                                    {"sMineIcon", mine["icon"]},
                                    {"sMineCoord", mine["at"]},
                                    {"nPointsType", mine["type"]},
                                    {"bCanFight", mine["level"].number() <= role["nPlayerLevel"].number()},
                                    {"bIsClearance", isWon(role, mine)},
                                    {"bHasThief", false},
                                    {"nHolderId", 0},
                                    {"sHolderName", ""},
                                    {"nProtectRemain", 0},
                                    {"sParentIds", ""},
                                    {"nHolderLevel", 0},
                                    {"sMineTreasureIcon", iconOf(mine["yields"])}})));
  return table({{"floors", names},
                {"mines", mines},
                {"nLevelId", shown},
                {"nCurLevelId", open},
                {"nMaxLevelId", all->length()}});
}

Ref<Table> mineInfo(const Table& request) {
  const Ref<Table> mine = mineOf(request["nPointsId"]);
  const int suggested = Campaign::suggestedCombat(*mine);
  return table({{"nTreasureItemId", mine->get("yields")["id"]},
                {"sTreasureIcon", iconOf(mine->get("yields"))},
                {"nTreasureOutNum", mine->get("yields")["count"]},
                {"nPointsId", mine->get("id")},
                {"nPointsType", mine->get("type")},
                {"nConsume", mine->get("cost")},
                {"sRemark", mine->get("remark")},
                {"sName", mine->get("name")},
                {"nSuggestCombat", suggested},
                {"nSuggestCombatStar", suggested * 115 / 100}});
}

Ref<Table> openMineInfo(Visitor& visitor, const Table& request) {
  return withHolder(visitor, mineOf(request["nPointsId"]), mineInfo(request));
}

Ref<Table> ownMineInfo(Visitor&, const Table& request) {
  Ref<Table> info = mineInfo(request);
  info->set("sMaybeDropRemark", "可能掉落");
  info->set("items", mineOf(request["nPointsId"])->get("drops"));
  return info;
}

/// Takes the stamina for a mine's guards or its holder.
Ref<Table> payEntry(Table& role, const Table& request) {
  Ref<Table> mine = mineOf(request["nPointsId"]);
  Roles::checkLevel(role, mine->get("level"));
  Roles::spendMobility(role, mine->get("cost").integer());
  return mine;
}

/// Gives what it yields, and those drops.
Ref<Table> win(Table& role, const Table& mine, std::span<const Value> drops = {}) {
  Roles::part(role, "mines").set(mine["id"].toText(), true);
  auto items = list({mine["yields"]});
  for (const Value& drop : drops) items->append(drop);
  return Roles::give(role, *items);
}

Ref<Table> beginMine(Visitor& visitor, const Table& request) {
  const Ref<Table> mine = payEntry(*visitor.role, request);
  Battles::begin(*visitor.role, "mine", mine->get("id"));
  return Levels::start(*mine, minesFile, request["sUpdateTime"]);
}

Ref<Table> passMine(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  const Ref<Table> mine = mineOf(request["nPointsId"]);
  Battles::win(role, "mine", mine->get("id"));
  const bool won = request["nHp"].number() > 0;
  const int level = mine->get("level").integer();
  // Before the reward, which tells the client his gold.
  const Ref<Table> items = won ? win(role, *mine, mine->get("drops").table().items()) : nullptr;
  Ref<Table> reply = Roles::reward(visitor, won ? 20 * level : 0, won ? 12 * level : 0);
  Battles::addStamina(*reply, role);
  if (!won) return reply;
  reply->set("nStar", 3);
  reply->set("items", items);
  return reply;
}

Ref<Table> beginDuel(Visitor& visitor, const Table& request) {
  return Duels::begin(visitor, "mineduel", request, request["nPointsId"],
                      [&] { payEntry(*visitor.role, request); });
}

Ref<Table> finishDuel(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  const Ref<Table> mine = mineOf(request["nPointsId"]);
  const auto [won, loserId] = Duels::finish(visitor, "mineduel", request, mine->get("id"));
  auto reply = table({{"nLoserId", loserId}});
  Battles::addStamina(*reply, role);
  if (won) reply->set("items", win(role, *mine));
  return reply;
}

const Answers answers = {
    {TREASURE_FightMine, beginsBattle<beginDuel>},
    {TREASURE_FightMineOver, paidOnce<finishDuel>},
    {TREASURE_GetMineList, mineList},
    {TREASURE_GetMyMineInfo, ownMineInfo},
    {TREASURE_GetOpenMineInfo, openMineInfo},
    {TREASURE_BeginMine, beginsBattle<beginMine>},
    {TREASURE_PassMine, paidOnce<passMine>},
};

}  // namespace
