#include "server/Battles.h"

#include <algorithm>

#include "server/DataFiles.h"
#include "server/Deeds.h"
#include "server/Privileges.h"
#include "server/Roles.h"
#include "server/Starts.h"

Table& Battles::begin(Table& role, std::string_view mode, const Value& id) {
  Deeds::note(role, "fought " + std::string(mode));
  role.set("battle", table({{"mode", mode}, {"id", id}}));
  return role["battle"].table();
}

bool Battles::hasBegun(const Table& role, std::string_view mode) {
  return role["battle"].isTable() && role["battle"]["mode"] == Value(mode);
}

Value Battles::finish(Table& role, std::string_view mode, const Value& id) {
  Starts::restore(role, mode);
  const Value battle = role["battle"];
  if (!hasBegun(role, mode) || (!id.isNil() && battle["id"] != id))
    refuse("这场战斗没有开始", Refusal::backToTown);
  role.remove("battle");
  return battle;
}

Value Battles::win(Table& role, std::string_view mode, const Value& id) {
  const Value battle = finish(role, mode, id);
  Deeds::noteVictory(role, mode, battle["id"]);
  return battle;
}

Ref<Table> Battles::numbered(std::string_view file, std::string_view list, const Value& place,
                             const Table& request) {
  const Value entry = DataFiles::read(std::string(file))->get(list)[place.number() + 1];
  if (!entry.isTable() || entry["id"] != request["nPointsId"]) refuse("没有这个关卡");
  return &entry.table();
}

int Battles::triesLeft(Table& role, const Value& mode, int perDay) {
  return perDay - Roles::today(role)[Roles::triesKey(mode)].integerOr(0);
}

void Battles::addTries(Table& role, const Value& mode, int more) {
  Roles::today(role).set(Roles::triesKey(mode), -triesLeft(role, mode, 0) - more);
}

void Battles::spendTry(Table& role, const Value& mode, int perDay, int stamina, int runs) {
  const int left = triesLeft(role, mode, perDay) - runs;
  if (left < 0) refuse("今日挑战次数不足");
  Roles::spendMobility(role, stamina * runs);
  Roles::today(role).set(Roles::triesKey(mode), perDay - left);
}

void Battles::spendSweep(Table& role, int privilege, const Value& mode, int perDay, int stamina) {
  const int ticketsLeft = role["nRaidsVolume"].integerOr(0) - Privileges::require(role, privilege);
  if (ticketsLeft < 0) refuse("扫荡券不足");
  spendTry(role, mode, perDay, stamina);
  role.set("nRaidsVolume", ticketsLeft);
}

Ref<Table> Battles::pickedUp(const Table& drops, const Table& ids, const Table& counts) {
  auto items = table();
  for (const Value& drop : drops.items()) {
    double count = 0;
    for (int i = 1; i <= ids.length(); ++i)
      if (ids[i] == drop["id"]) count += std::max(0.0, counts[i].numberOr(0));
    if (count > 0)
      items->append(table({{"id", drop["id"]}, {"count", std::min(count, drop["count"].numberOr(1))}}));
  }
  return items;
}

void Battles::tellGold(Table& items, int gold) {
  constexpr int kind = 1003;
  if (gold <= 0) return;
  if (Table* found = rowWhere(items, "id", kind))
    found->set("count", found->get("count").number() + gold);
  else
    items.append(table({{"id", kind}, {"count", gold}}));
}

void Battles::tellExperience(Table& items, const Table& reward) {
  constexpr int kind = 900016;
  items.append(
      table({{"id", kind}, {"count", reward["nExpBonus"].number() + reward["nExpVipAdd"].numberOr(0)}}));
}

void Battles::addStamina(Table& reply, Table& role) {
  for (const Ref<Table> stamina = Roles::mobility(role); auto [field, value] : *stamina)
    reply.set(field, value);
}
