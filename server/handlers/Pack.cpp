// The bag and what the role wears.
#include "Global/GlobalDefine.h"
#include "Protocol/ProtocolDefine.h"
#include "server/Items.h"
#include "server/PracticeServer.h"
#include "server/Roles.h"

namespace {
using namespace ProtocolDefine;

Table& bagOf(Visitor& visitor) { return visitor.role->get("bag").table(); }
Table& wornOf(Visitor& visitor) { return visitor.role->get("worn").table(); }

/// Prices of the next cells, which grow.
Ref<Table> cellPrices(const Table& role) {
  auto prices = table();
  for (int i = 0; i < 5; ++i) prices->append(10 + (role["nCanUseCount"].integer() + i - 40) * 2);
  return prices;
}

Ref<Table> playerInfo(Visitor& visitor, const Table&) { return table({{"items", Value(&wornOf(visitor))}}); }

Ref<Table> packList(Visitor& visitor, const Table&) {
  return table({{"vnUnlockUseTicket", cellPrices(*visitor.role)},
                {"nPackCount", bagOf(visitor).length()},
                {"items", Value(&bagOf(visitor))}});
}

Ref<Table> rename(Visitor& visitor, const Table& request) {
  Roles::checkName(visitor.server.memory(), request["sNewName"].text(), visitor.serviceId);
  visitor.role->set("sPlayerName", request["sNewName"]);
  return table({{"sNewName", request["sNewName"]}});
}

/// Takes so many of an item out of the bag. Gives the item as it was.
Ref<Table> takeOut(Visitor& visitor, const Value& playerItemId, int count) {
  Table& bag = bagOf(visitor);
  const int place = Roles::placeOf(bag, playerItemId);
  if (!place) refuse("没有这个物品");
  const Ref<Table> item(&bag[place].table());
  const int owned = item->get("count").integerOr(1);
  if (count < 1 || count > owned) refuse("数量不足");
  const int left = owned - count;
  if (left == 0)
    bag.removeAt(place);
  else
    item->set("count", left);
  return item;
}

Ref<Table> saleItem(Visitor& visitor, const Table& request) {
  const int count = request["nSaleNum"].integer();
  const Ref<Table> item = Items::whole(*takeOut(visitor, request["nPlayerItemId"], count));
  const int gold = std::max(0, item->get("otherInfo")["salePrice"].integerOr(0)) * count;
  Roles::reward(visitor, gold, 0);
  return table({{"nSaleGoldNum", gold}});
}

/// Food gives stamina, a chest what is in it.
Ref<Table> useItem(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  const int count = request["nUseNum"].integer();
  const Value& playerItemId = request["nPlayerItemId"];
  const int place = Roles::placeOf(bagOf(visitor), playerItemId);
  if (!place) refuse("没有这个物品");
  const Ref<Table> kind = Items::whole(bagOf(visitor)[place].table());
  if (!kind->has("stamina") && !kind->has("holds")) refuse("该物品不能使用");
  takeOut(visitor, playerItemId, count);
  const int stamina = kind->get("stamina").integerOr(0) * count;

  Roles::mobility(role);
  role.set("nMobility", role["nMobility"].integer() + stamina);
  auto gains = table();
  if (const Table* inside = kind->get("holds").tableOrNull())
    for (const Value& item : inside->items()) {
      const int gained = item["count"].integer() * count;
      Roles::addItem(role, item["id"].integer(), gained);
      gains->append(table({{"id", item["id"]}, {"count", gained}}));
    }
  Roles::tell(visitor);
  return table({{"nRealUseNum", count},
                {"items", gains},
                {"sEffectMsg", stamina ? "体力+" + std::to_string(stamina) : ""},
                {"nEffectValue", stamina}});
}

/// What of the bag can be used instead of buying the same. That is so with stamina.
Ref<Table> itemInstead(Visitor& visitor, const Table& request) {
  constexpr int buysStamina = 0;
  if (request["nShopItemType"] != buysStamina) return table();
  for (const Value& owned : bagOf(visitor).items()) {
    const Ref<Table> item = Items::whole(owned.table());
    if (item->has("stamina"))
      return table({{"nPlayerItemId", item->get("playerItemId")},
                    {"nItemId", item->get("id")},
                    {"sItemName", item->get("name")},
                    {"sItemIcon", item->get("icon")},
                    {"nItemType", item->get("type")},
                    {"nItemSubType", item->get("subType")},
                    {"nItemQuality", item->get("quality")},
                    {"nItemRank", item->get("rank")},
                    {"nCount", item->get("count")}});
  }
  return table();
}

Ref<Table> unlockPack(Visitor& visitor, const Table& request) {
  const int count = request["nUnlockCount"].integer();
  if (count < 1 || count > 5) refuse("数量不对");
  const Ref<Table> prices = cellPrices(*visitor.role);
  int price = 0;
  for (int i = 1; i <= count; ++i) price += prices->get(i).integer();
  Roles::spendTickets(*visitor.role, price);
  visitor.role->set("nCanUseCount", visitor.role->get("nCanUseCount").integer() + count);
  Roles::tell(visitor);
  return table({{"nAddCount", count}, {"vnUnlockUseTicket", cellPrices(*visitor.role)}});
}

/// Two items can't be worn at once when they share this.
std::pair<Value, Value> slotOf(const Table& item) {
  const Ref<Table> whole = Items::whole(item);
  const Value& type = whole->get("type");
  return {type, type == GlobalDefine::ItemType::EQUIPMENT ? whole->get("subType") : nil};
}

void putOn(Visitor& visitor, const Value& playerItemId) {
  const Ref<Table> item = takeOut(visitor, playerItemId, 1);
  Table& worn = wornOf(visitor);
  for (int i = worn.length(); i >= 1; --i)
    if (slotOf(worn[i].table()) == slotOf(*item)) bagOf(visitor).append(worn.removeAt(i));
  worn.append(item);
}

/// The role after it has changed its clothes.
Ref<Table> changed(Visitor& visitor) {
  Table& role = *visitor.role;
  Roles::refresh(role);
  return table({{"nPlayerAttack", role["nAttack"]},
                {"nPlayerDefense", role["nDefense"]},
                {"nPlayerHp", role["nHp"]},
                {"nPlayerCrit", role["nCrit"]},
                {"nPlayerAccurate", role["nAccurate"]},
                {"nPlayerCombat", role["nCombat"]},
                {"vsPlayerAnimationIndexCode", role["vsAnimationIndexCode"]},
                {"items", Value(&wornOf(visitor))}});
}

/// A gun with a place is only carried along.
Ref<Table> useEquipment(Visitor& visitor, const Table& request) {
  if (const Value& position = request["nTakeStatus"]; position.integer() > 0)
    Roles::part(*visitor.role, "carried").set("gun" + position.toText(), request["nPlayerItemId"]);
  else
    putOn(visitor, request["nPlayerItemId"]);
  return changed(visitor);
}

Ref<Table> changeAllEquipment(Visitor& visitor, const Table& request) {
  for (const Value& item : request["vnPlayerItemId"].table().items()) putOn(visitor, item);
  return changed(visitor);
}

/// Puts on something that is named by its kind.
Ref<Table> changeEquipment(Visitor& visitor, const Table& request) {
  for (const Value& item : bagOf(visitor).items()) {
    if (item["id"] != request["nShopItemId"]) continue;
    putOn(visitor, Value(item["playerItemId"]));
    return changed(visitor);
  }
  refuse("没有这个物品");
}

/// Guns and equipment are named by the item that the role owns, outfits by their kind.
Ref<Table> unloadEquipment(Visitor& visitor, const Table& request) {
  Table& worn = wornOf(visitor);
  const char* name = request["nPlayerItemId"] == 0 ? "id" : "playerItemId";
  const Value& wanted = request[request["nPlayerItemId"] == 0 ? "nItemId" : "nPlayerItemId"];
  for (int i = worn.length(); i >= 1; --i)
    if (worn[i][name] == wanted) bagOf(visitor).append(worn.removeAt(i));
  Roles::refresh(*visitor.role);
  return table();
}

const Answers answers = {
    {PLAYER_GetPlayerInfo, playerInfo},
    {PLAYER_GetPackList, packList},
    {PLAYER_Rename, rename},
    {PLAYER_SaleItem, saleItem},
    {PLAYER_UseItem, useItem},
    {PLAYER_GetPlayerItem, itemInstead},
    {PLAYER_UnlockPack, unlockPack},
    {PLAYER_UseEquipment, useEquipment},
    {PLAYER_ChangeEquipment, changeEquipment},
    {PLAYER_ChangeAllEquipment, changeAllEquipment},
    {PLAYER_UnloadEquipment, unloadEquipment},
};

}  // namespace
