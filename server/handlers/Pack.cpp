// The bag and what the role wears.
#include <algorithm>

#include "Global/State/GlobalDefine.h"
#include "Protocol/ProtocolDefine.h"
#include "server/Bag.h"
#include "server/DataFiles.h"
#include "server/Growth.h"
#include "server/Items.h"
#include "server/PracticeServer.h"
#include "server/Roles.h"

namespace {
using namespace ProtocolDefine;
namespace Type = GlobalDefine::ItemType;

constexpr int mostCells = 200;

/// Prices of the next cells, which grow.
Ref<Table> cellPrices(const Table& role) {
  auto prices = table();
  for (int cell = role["nCanUseCount"].integer(); cell < mostCells && prices->length() < 5; ++cell)
    prices->append(10 + (cell - 40) * 2);
  return prices;
}

Ref<Table> playerInfo(Visitor& visitor, const Table&) { return Growth::wornBy(*visitor.role); }

Ref<Table> packList(Visitor& visitor, const Table&) {
  return table({{"vnUnlockUseTicket", cellPrices(*visitor.role)},
                {"nPackCount", mostCells},
                {"items", visitor.role->get("bag")}});
}

Ref<Table> rename(Visitor& visitor, const Table& request) {
  Roles::checkName(visitor.server.memory(), request["sNewName"].text(), visitor.serviceId);
  visitor.role->set("sPlayerName", request["sNewName"]);
  return table({{"sNewName", request["sNewName"]}});
}

/// Something of the bag, by the role's own id of it, or else by its kind.
Table& itemAsked(const Table& role, const Value& playerItemId, const Value& id) {
  return playerItemId == 0 ? Bag::itemOfKind(role, id) : Bag::item(role, playerItemId);
}

/// Gives the item itself if it is carried into battle, or isn't, as asked for; else a gun just like it, since
/// the client can't tell the two apart. Gives nil when there is none.
Value thisOrItsTwin(const Table& role, const Value& playerItemId, bool isCarried) {
  const auto fits = [&](const Value& id) { return bool(Bag::carriedAt(role, id)) == isCarried; };
  const auto forged = [](const Table& item) {
    const Ref<Table> whole = Items::whole(item);
    return std::tuple(whole->get("id"), whole->get("level"), whole->get("rank"), whole->get("quality"));
  };
  const Table& item = Bag::item(role, playerItemId);
  if (fits(playerItemId)) return playerItemId;
  for (const Value& other : Bag::of(role).items())
    if (fits(other["playerItemId"]) && forged(other.table()) == forged(item)) return other["playerItemId"];
  return nil;
}

Ref<Table> saleItem(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  const int count = request["nSaleNum"].integer();
  const Value playerItemId = thisOrItsTwin(role, request["nPlayerItemId"], false);
  // The reply can't tell of the guns that are left.
  if (playerItemId.isNil()) refuse("请先卸下携带的枪械");
  const Ref<Table> item = Items::whole(Bag::item(role, playerItemId));
  const int price = item->get("otherInfo")["salePrice"].integerOr(-1);
  if (price < 0) refuse("该物品不能出售");
  Bag::takeOut(role, playerItemId, count);
  Roles::reward(visitor, price * count, 0);
  return table({{"nSaleGoldNum", price * count}});
}

// ---- using

/// As many as make something whole.
Ref<Table> compose(Table& role, const Table& item, int count) {
  const int each = item["composeCount"].integer();
  return table({{"items", Growth::compose(role, item["playerItemId"], count / each)},
                {"nRealUseNum", count / each * each}});
}

/// Food gives stamina, a chest what is in it.
Ref<Table> useUp(Table& role, const Table& item, int count) {
  if (!item.has("stamina") && !item.has("holds")) refuse("该物品不能使用");
  Bag::takeOut(role, item["playerItemId"], count);
  const int stamina = item["stamina"].integerOr(0) * count;
  Roles::mobility(role);
  role.set("nMobility", role["nMobility"].integer() + stamina);
  return table({{"nRealUseNum", count},
                {"items", Roles::give(role, *Price(table({{"items", item["holds"]}}), count).items)},
                {"sEffectMsg", stamina ? "体力+" + std::to_string(stamina) : ""},
                {"nEffectValue", stamina}});
}

Ref<Table> useItem(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  const int count = request["nUseNum"].integer();
  const Ref<Table> item = Items::whole(itemAsked(role, request["nPlayerItemId"], request["nItemId"]));
  const Ref<Table> reply = item->has("makes") ? compose(role, *item, count) : useUp(role, *item, count);
  Roles::tell(visitor);
  return reply;
}

/// What of the bag can be used instead of buying the same. That is so with stamina.
Ref<Table> itemInstead(Visitor& visitor, const Table& request) {
  constexpr int buysStamina = 0;
  if (request["nShopItemType"] != buysStamina) return table();
  for (const Value& owned : Bag::of(*visitor.role).items())
    if (Items::whole(owned.table())->has("stamina")) return table({{"item", owned}});
  return table();
}

Ref<Table> unlockPack(Visitor& visitor, const Table& request) {
  const int count = request["nUnlockCount"].integer();
  const Ref<Table> prices = cellPrices(*visitor.role);
  if (count < 1 || count > prices->length()) refuse("数量不对");
  int price = 0;
  for (int i = 1; i <= count; ++i) price += prices->get(i).integer();
  Roles::spendTickets(*visitor.role, price);
  visitor.role->set("nCanUseCount", visitor.role->get("nCanUseCount").integer() + count);
  Roles::tell(visitor);
  return table({{"nAddCount", count}, {"vnUnlockUseTicket", cellPrices(*visitor.role)}});
}

// ---- wearing

/// Gives it whole.
Ref<Table> checkWearable(const Table& role, const Table& item) {
  const Ref<Table> whole = Items::whole(item);
  if (!Items::isWearable(*whole)) refuse("该物品不能装备");
  Roles::checkLevel(role, whole->get("useLevel"));
  return whole;
}

/// Of nInheritStatus.
enum Inherited { Level = 1, Rank = 2 };

/// What the worn rival of an item is further in, as far as the item can take it over.
int inheritable(const Table& role, const Table& item) {
  const Table* rival = Bag::rivalOf(role, item);
  const Ref<Table> heir = Items::whole(item);
  if (!rival || !Items::isGear(*heir)) return 0;
  const Ref<Table> old = Items::whole(*rival);
  const bool hasStars =
      old->get("rank").number() > heir->get("rank").number() && heir->get("isUpQuality").truthy();
  return (old->get("level").number() > heir->get("level").number() ? Level : 0) | (hasStars ? Rank : 0);
}

std::string inWords(int inherited) {
  constexpr const char* words[] = {"", "强化等级", "星级", "强化等级和星级"};
  return words[inherited];
}

/// The two change places in what is inherited; stars beyond the heir's last stay behind.
int inherit(const Table& role, Table& heir) {
  const int inherited = inheritable(role, heir);
  if (!inherited) return 0;
  Table& old = *Bag::rivalOf(role, heir);
  const Ref<Table> had = Items::whole(heir), gets = Items::whole(old);
  if (inherited & Level) {
    heir.set("level", gets->get("level"));
    old.set("level", had->get("level"));
  }
  if (inherited & Rank) {
    const int moved =
        std::min(gets->get("rank").integer(), had->get("maxRank").integer()) - had->get("rank").integer();
    heir.set("rank", had->get("rank").integer() + moved);
    old.set("rank", gets->get("rank").integer() - moved);
  }
  return inherited;
}

Ref<Table> askInherit(Visitor& visitor, const Table& request) {
  const Table& role = *visitor.role;
  const int inherited =
      inheritable(role, itemAsked(role, request["nPlayerShopItemId"], request["nShopItemId"]));
  return table({{"bIsInherit", inherited != 0},
                {"sTipMessages", inherited ? "是否继承原装备的" + inWords(inherited) + "？" : ""}});
}

/// Gives what was inherited.
int putOn(Table& role, Table& item, bool inherits) {
  if (checkWearable(role, item)->get("type") == Type::DRESSED)
    Roles::part(role, "outfits").set(item["id"].toText(), true);
  const int inherited = inherits ? inherit(role, item) : 0;
  Bag::putOn(role, Value(item["playerItemId"]));
  return inherited;
}

/// A gun with a place, from 2 on, stays in the bag and goes into battle too.
void carry(Table& role, const Table& gun, int position) {
  if (checkWearable(role, gun)->get("type") != Type::GUN) refuse("只能携带枪械");
  Roles::checkOpen(role, "GunMulti" + std::to_string(position - 1));
  Bag::carry(role, gun["playerItemId"], position);
}

/// The role after it has changed its clothes. The first effect that is new is announced.
Ref<Table> changed(Visitor& visitor, int inherited) {
  Table& role = *visitor.role;
  const Value before = role["vsSpecialAttribute"];
  Roles::tell(visitor);
  auto reply = table({{"items", role["worn"]}, {"nInheritStatus", inherited}});
  Roles::tellAsPlayer(role, *reply);
  for (const Value& effect : role["vsSpecialAttribute"].table().items())
    if (!reply->has("sSuitTip") && !std::ranges::count(before.table().items(), effect))
      reply->set("sSuitTip", effect);
  return reply;
}

std::string inheritTip(int inherited) { return inherited ? "已继承" + inWords(inherited) : ""; }

Ref<Table> useEquipment(Visitor& visitor, const Table& request) {
  Table &role = *visitor.role, &item = Bag::item(role, request["nPlayerItemId"]);
  const int position = request["nTakeStatus"].integer();
  if (position > 0) carry(role, item, position);
  const int inherited = position > 0 ? 0 : putOn(role, item, request["bIsInherit"].truthy());
  const Ref<Table> reply = changed(visitor, inherited);
  reply->set("sInheritTip", inheritTip(inherited));
  reply->set("vsPlayerSpecialAttribute", role["vsSpecialAttribute"]);
  return reply;
}

Ref<Table> putAllOn(Visitor& visitor, const Table& playerItemIds, bool inherits) {
  Table& role = *visitor.role;
  auto items = table(), tips = table();
  for (const Value& id : playerItemIds.items()) {
    checkWearable(role, Bag::item(role, id));
    items->set(id, &Bag::item(role, id));
  }
  int all = 0;
  for (auto [id, item] : *items) {
    const int inherited = putOn(role, item.table(), inherits);
    tips->append(inheritTip(inherited));
    all |= inherited;
  }
  const Ref<Table> reply = changed(visitor, all);
  reply->set("vsInheritTip", tips);
  return reply;
}

Ref<Table> changeAllEquipment(Visitor& visitor, const Table& request) {
  return putAllOn(visitor, request["vnPlayerItemId"].table(), request["bIsInherit"].truthy());
}

/// Puts on something that is named by its kind.
Ref<Table> changeEquipment(Visitor& visitor, const Table& request) {
  const Table& item = Bag::itemOfKind(*visitor.role, request["nShopItemId"]);
  return putAllOn(visitor, *list({item["playerItemId"]}), request["bIsInherit"].truthy());
}

/// Guns and equipment are named by the item that the role owns, outfits by their kind.
Ref<Table> unloadEquipment(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  const Value& playerItemId = request["nPlayerItemId"];
  Table* item = playerItemId == 0 ? rowWhere(Bag::worn(role), "id", request["nItemId"])
                                  : rowWhere(Bag::worn(role), "playerItemId", playerItemId);
  if (item == Bag::wornOfType(role, Type::GUN)) refuse("不能卸下主武器");
  if (item) {
    Bag::takeOff(role, *item);
  } else {
    const Value carried = thisOrItsTwin(role, playerItemId, true);
    if (carried.isNil()) refuse("没有装备这个物品");
    Bag::stopCarrying(role, carried);
  }
  Roles::tell(visitor);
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
    {PLAYER_GetEffectInfoList, followed<PLAYER_GetEffectInfoListOk, Growth::effectsOf>},
    {PLAYER_IsInheritEquipment, askInherit},
    {PLAYER_UseEquipment, useEquipment},
    {PLAYER_ChangeEquipment, changeEquipment},
    {PLAYER_ChangeAllEquipment, changeAllEquipment},
    {PLAYER_UnloadEquipment, unloadEquipment},
};

}  // namespace
