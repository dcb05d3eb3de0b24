#include "server/Bag.h"

#include <algorithm>

#include "Global/State/CarriedGuns.h"
#include "Global/State/GlobalDefine.h"
#include "server/DataFiles.h"
#include "server/Items.h"
#include "server/Roles.h"

namespace {
Table& mustBe(Table* item) {
  if (!item) refuse("没有这个物品");
  return *item;
}

/// Two items can't be worn at once when they share this.
std::pair<Value, Value> placeOf(const Table& item) {
  const Ref<Table> whole = Items::whole(item);
  const Value& type = whole->get("type");
  return {type, type == GlobalDefine::ItemType::EQUIPMENT ? whole->get("subType") : nil};
}

std::string keyOf(int position) { return "gun" + std::to_string(position); }

void remove(Table& items, const Table& item) {
  for (int i = items.length(); i >= 1; --i)
    if (&items[i].table() == &item) items.removeAt(i);
}
}  // namespace

Price::Price(const Value& cost, int times) : gold(cost["gold"].integerOr(0) * times) {
  if (cost["items"].isNil()) return;
  for (const Value& item : cost["items"].table().items())
    items->append(table({{"id", item["id"]}, {"count", item["count"].integer() * times}}));
}

Table& Bag::item(const Table& role, const Value& playerItemId) {
  return mustBe(rowWhere(of(role), "playerItemId", playerItemId));
}

Table& Bag::itemOfKind(const Table& role, const Value& id) { return mustBe(rowWhere(of(role), "id", id)); }

Table& Bag::owned(const Table& role, const Value& playerItemId) {
  Table* onRole = rowWhere(worn(role), "playerItemId", playerItemId);
  return onRole ? *onRole : item(role, playerItemId);
}

Table* Bag::rivalOf(const Table& role, const Table& item) {
  for (const auto place = placeOf(item); const Value& other : worn(role).items())
    if (placeOf(other.table()) == place) return &other.table();
  return nullptr;
}

Table* Bag::wornOfType(const Table& role, int type) {
  for (const Value& item : worn(role).items())
    if (placeOf(item.table()).first == type) return &item.table();
  return nullptr;
}

int Bag::carriedAt(const Table& role, const Value& playerItemId) {
  for (int position = 2; position <= mostCarriedGuns; ++position)
    if (role["carried"].isTable() && role["carried"][keyOf(position)] == playerItemId) return position;
  return 0;
}

void Bag::checkRoom(const Table& role, const Value& id, int count) {
  constexpr int openPack = 2;
  const Ref<Table> kind = Items::ofKind(id);
  if (kind->get("type") == GlobalDefine::ItemType::CURRENCY) return;
  const int cells = Items::isWearable(*kind) ? count : countOf(role, id) == 0;
  if (cells > 0 && of(role).length() + cells > role["nCanUseCount"].integer()) refuse("背包已满", openPack);
}

int Bag::countOf(const Table& role, const Value& id) {
  int count = 0;
  for (const Value& item : of(role).items())
    if (item["id"] == id) count += item["count"].integerOr(1);
  return count;
}

Ref<Table> Bag::takeOut(Table& role, const Value& playerItemId, int count) {
  const Ref<Table> taken(&item(role, playerItemId));
  const int owned = taken->get("count").integerOr(1);
  if (count < 1 || count > owned) refuse("数量不足");
  if (count < owned) {
    taken->set("count", owned - count);
    return taken;
  }
  stopCarrying(role, playerItemId);
  remove(of(role), *taken);
  return taken;
}

void Bag::putOn(Table& role, const Value& playerItemId) {
  Table* old = rivalOf(role, Bag::item(role, playerItemId));
  if (const int position = carriedAt(role, playerItemId); position && old)
    role["carried"].table().set(keyOf(position), old->get("playerItemId"));
  const Ref<Table> item = takeOut(role, playerItemId, 1);
  if (old) takeOff(role, *old);
  worn(role).append(item);
}

void Bag::takeOff(Table& role, Table& item) {
  of(role).append(&item);
  remove(worn(role), item);
}

void Bag::carry(Table& role, const Value& playerItemId, int position) {
  if (carriedAt(role, playerItemId) == position) return;
  stopCarrying(role, playerItemId);
  Roles::part(role, "carried").set(keyOf(position), playerItemId);
}

bool Bag::stopCarrying(Table& role, const Value& playerItemId) {
  const int position = carriedAt(role, playerItemId);
  if (!position) return false;
  Table& carried = role["carried"].table();
  for (int free = position; free <= mostCarriedGuns; ++free)
    carried.set(keyOf(free), Value(carried[keyOf(free + 1)]));
  return true;
}

bool Bag::hasItems(const Table& role, const Price& price) {
  return std::ranges::all_of(price.items->items(), [&](const Value& item) {
    return countOf(role, item["id"]) >= item["count"].integer();
  });
}

void Bag::pay(Table& role, const Price& price) {
  if (!hasItems(role, price)) refuse("材料不足");
  if (role["nPlayerGold"].number() < price.gold) refuse("金币不足");
  role.set("nPlayerGold", role["nPlayerGold"].number() - price.gold);
  for (const Value& item : price.items->items())
    takeOut(role, itemOfKind(role, item["id"])["playerItemId"], item["count"].integer());
}

Ref<Table> Bag::materials(const Table& role, const Price& price) {
  auto rows = table();
  for (const Value& item : price.items->items())
    rows->append(
        table({{"id", item["id"]}, {"count", countOf(role, item["id"])}, {"needCount", item["count"]}}));
  return rows;
}
