// The shops: goods for all the role's currencies, and what can be had again and again for diamonds.
// data/server/shop.json says what there is.
#include "server/handlers/Shop.h"

#include "ClientData/Tables/VipPrivileges.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/Shop/VipProcess.h"
#include "core/random.h"
#include "server/Bag.h"
#include "server/Battles.h"
#include "server/DataFiles.h"
#include "server/Deeds.h"
#include "server/Features.h"
#include "server/Items.h"
#include "server/Privileges.h"
#include "server/Roles.h"

namespace {
using namespace ProtocolDefine;

Ref<Table> shop() { return DataFiles::read("server/shop.json"); }

/// The entry of a list in which this member has this value; refused when there is none.
const Table& entryOf(const Value& list, const char* member, const Value& value) {
  const Table* entry = rowWhere(list.table(), member, value);
  if (!entry) refuse("没有这个商品");
  return *entry;
}

/// When a limit of purchases begins anew: "renewed" of the goods.
enum Renewal { never, daily, weekly };

Table& purchasesOf(Table& role, int renewal) {
  Table& keeper = renewal == daily ? Roles::today(role) : renewal == weekly ? Roles::thisWeek(role) : role;
  return Roles::part(keeper, "bought");
}
int boughtOf(Table& role, const std::string& what, int renewal = daily) {
  return purchasesOf(role, renewal)[what].integerOr(0);
}
void countBought(Table& role, const std::string& what, int more, int renewal = daily) {
  purchasesOf(role, renewal).set(what, boughtOf(role, what, renewal) + more);
}

void pay(Table& role, const Value& currency, int price) {
  static constexpr const char* fields[] = {"nPlayerTickets", "nPlayerGold", "nCourage", "nSoulStone",
                                           "nHonor",         "nDonate",     "nFeats"};
  const char* field = fields[currency.integer() - 1];
  const int owned = role[field].integerOr(0);
  if (owned < price) refuse("余额不足");
  role.set(field, owned - price);
  if (currency == 1) Deeds::note(role, "diamonds spent", price);
}

/// What is left after a purchase; the other currencies bear the same names in the role.
Ref<Table> balances(const Table& role) {
  return table({{"nGold", role["nPlayerGold"]}, {"nTicket", role["nPlayerTickets"]}});
}

// ---- things bought one by one: stamina, tries, gold

const std::string singleKey(const Value& type) { return "single" + type.toText(); }

/// Each purchase is a little dearer than the one before.
int priceOf(const Table& single, int bought) {
  return single["price"].integer() + single["step"].integer() * bought;
}

/// Each VIP level allows one more purchase a day.
int mostPurchases(const Table& role, const Table& single) {
  return single["most"].integer() + role["nPlayerVipLevel"].integerOr(0);
}

int goldOf(const Table& role, const Table& single) {
  return single["amount"].integer() + 100 * role["nPlayerLevel"].integer();
}

/// The next purchases of gold.
Ref<Table> goldPurchases(Table& role) {
  const Ref<Table> all = shop();
  const Table& gold = entryOf(all->get("singles"), "type", 5);
  auto rows = table();
  for (int i = 0; i < 5; ++i)
    rows->append(table({{"nMultiGoldTicket", priceOf(gold, boughtOf(role, singleKey(5)) + i)},
                        {"nMultiGoldGet", goldOf(role, gold)}}));
  return rows;
}

Ref<Table> vipStatus(Visitor& visitor, const Table&) {
  Table& role = *visitor.role;
  const bool isAtTop = role["nPlayerVipLevel"].integerOr(0) >= Roles::setting("nVipMaxLevel");
  auto rows = table();
  const Ref<Table> all = shop();
  for (const Value& single : all->get("singles").table().items()) {
    const int bought = boughtOf(role, singleKey(single["type"]));
    const bool isGold = single["type"] == 5;
    rows->append(table({{"nShopItemType", single["type"]},
                        {"nCostTicket", priceOf(single.table(), bought)},
                        {"nShopItemNum", isGold ? Value(goldOf(role, single.table())) : single["amount"]},
                        {"nCurrBuyCount", bought},
                        {"nTotalBuyCount", mostPurchases(role, single.table())},
                        {"sUnitMessage", single["unit"]},
                        {"sBuyMessage", single["name"]}}));
  }
  return table({{"nVipLevel", role["nPlayerVipLevel"]},
                {"singles", rows},
                {"gold", goldPurchases(role)},
                {"sBuyTipMessage", "是否花费{0}钻石购买{0}{0}{0}？（已购买{0}次）"},
                {"sVipTipMessage",
                 isAtTop ? "{0}今日已购买{0}次，已达上限" : "{0}已购买{0}次，提升VIP等级可以购买更多{0}"},
                {"sArenaTimeMessage", "是否花费10钻石清除竞技场冷却时间？"},
                {"sDevilTimeMessage", "冷却时间还有{0}，是否花费10钻石清除？"}});
}

/// What luck makes of bought gold. VIP levels bring it always, and more of it.
int luckyMultiple(const Table& role) {
  const Value luck = shop()->get("goldLuck");
  const int most = Privileges::valueOf(role, VipProcess::VIPPRIVILAGE_COIN2).value_or(luck["most"].integer());
  const bool isLucky = Privileges::valueOf(role, VipProcess::VIPPRIVILAGE_COIN1) ||
                       Random::whole(1, 100) <= luck["percent"].integer();
  return isLucky ? Random::whole(2, most) : 1;
}

Ref<Table> buySingle(Visitor& visitor, const Table& request) {
  using namespace VipProcess::ShopItem;
  Table& role = *visitor.role;
  const Ref<Table> all = shop();
  const Table& single = entryOf(all->get("singles"), "type", request["nShopItemType"]);
  const int type = single["type"].integer();
  const std::string key = singleKey(type);
  const int count = type == Gold ? std::clamp(request["nShopItemSubType"].integer(), 1, 5) : 1;
  const int bought = boughtOf(role, key);
  if (bought + count > mostPurchases(role, single)) refuse("今日购买次数已用完");
  int price = 0;
  for (int i = 0; i < count; ++i) price += priceOf(single, bought + i);
  const Single* sold = Features::single(type);
  if (!sold) refuse("没有这个商品");
  if (role["nPlayerTickets"].integer() < price) refuse("钻石不足");
  const int multiple = type == Gold ? luckyMultiple(role) : 1;
  const int amount = type == Gold ? multiple * count * goldOf(role, single) : single["amount"].integer();
  sold->give(visitor, amount, request["nShopItemSubType"]);
  Roles::spendTickets(role, price);
  countBought(role, key, count);
  Deeds::note(role, "bought " + std::to_string(type), count);
  Roles::tell(visitor);
  return table({{"nShopItemType", type},
                {"nCostTicket", priceOf(single, bought + count)},
                {"nCurrBuyCount", bought + count},
                {"nShopItemNum", type == Gold ? Value(goldOf(role, single)) : single["amount"]},
                {"sMultiple", std::to_string(multiple)},
                {"gold", goldPurchases(role)}});
}

void addTo(Table& role, std::string_view field, int amount) {
  role.set(field, role[field].integer() + amount);
}

void giveGold(Visitor& visitor, int amount, const Value&) { addTo(*visitor.role, "nPlayerGold", amount); }

void giveStamina(Visitor& visitor, int amount, const Value&) {
  Roles::mobility(*visitor.role);
  addTo(*visitor.role, "nMobility", amount);
}

void giveSkillPoints(Visitor& visitor, int amount, const Value&) {
  Roles::skillPoints(*visitor.role);
  addTo(*visitor.role, "nCurrSkillCount", amount);
}

const Feature singles({.singles = {{VipProcess::ShopItem::Gold, giveGold},
                                   {VipProcess::ShopItem::Stamina, giveStamina},
                                   {VipProcess::ShopItem::SkillPoints, giveSkillPoints}}});

// ---- the shops for each currency

std::string marketKey(const Value& shopId) { return "market" + shopId.toText(); }

/// Goods are numbered through all shops.
int shopIdOf(const Table& market, int place) { return market["shop"].integer() * 100 + place; }

int leftOf(Table& role, const Value& shopId, const Value& goods) {
  const int most = goods["left"].integer();
  return most < 0 ? most : std::max(0, most - boughtOf(role, marketKey(shopId), goods["renewed"].integer()));
}

Ref<Table> marketList(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  const Ref<Table> all = shop();
  const Table& market = entryOf(all->get("markets"), "shop", request["nMarkeShopType"]);
  const Table& goods = market["goods"].table();
  auto rows = table();
  for (int i = 1; i <= goods.length(); ++i)
    rows->append(table({{"nMarkeShopId", shopIdOf(market, i)},
                        {"nMarkeShopType", market["shop"]},
                        {"nBuyTime", leftOf(role, shopIdOf(market, i), goods[i])},
                        {"nIsReset", goods[i]["renewed"]},
                        {"nPriceType", goods[i]["currency"]},
                        {"nPriceNum", goods[i]["price"]},
                        {"sRemark", goods[i]["remark"]},
                        {"nPriceNumOri", goods[i]["fullPrice"]}}));
  Ref<Table> reply = balances(role);
  reply->set("items", Value(market["goods"]));
  reply->set("goods", rows);
  return reply;
}

/// What a purchase of guns or equipment says of them.
void describe(const Table& goods, Table& reply) {
  const Ref<Table> kind = Items::whole(goods);
  if (Items::isGear(*kind)) reply.set("nCombat", kind->get("combat"));
}

Ref<Table> buyFromMarket(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  const Ref<Table> all = shop();
  const Table& market = entryOf(all->get("markets"), "shop", request["nMarkeShopType"]);
  const Value& shopId = request["nMarkeShopId"];
  const Value& goods = market["goods"][shopId.number() - shopIdOf(market, 0)];
  const int count = request["nItemNum"].integer();
  if (!goods.isTable() || count < 1 || count > 99) refuse("没有这个商品");
  const int left = leftOf(role, shopId, goods);
  if (left >= 0 && left < count) refuse("购买次数已用完");
  Bag::checkRoom(role, goods["id"], goods["count"].integer() * count);
  pay(role, goods["currency"], goods["price"].integer() * count);
  countBought(role, marketKey(shopId), count, goods["renewed"].integer());
  Roles::addItem(role, goods["id"].integer(), goods["count"].integer() * count);
  Roles::tell(visitor);
  Ref<Table> reply = balances(role);
  reply->set("nItemNum", count);
  describe(goods.table(), *reply);
  return reply;
}

// ---- the bargains, each of which is sold once until the next day or refresh; a day has some of these

constexpr const char* bargainRefreshes = "bargains";
constexpr int refreshesPerDay = 5;

std::string bargainKey(int serial) { return "bargain" + std::to_string(serial); }

Ref<Table> bargainList(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  const Ref<Table> all = shop();
  Table& goods = all->get("bargains").table();
  if (request["bIsRefresh"].truthy() && Battles::triesLeft(role, bargainRefreshes, refreshesPerDay) > 0) {
    Battles::addTries(role, bargainRefreshes, -1);
    for (int i = 1; i <= goods.length(); ++i) purchasesOf(role, daily).remove(bargainKey(i));
  }
  auto rows = table();
  for (int i = 1; i <= goods.length(); ++i)
    rows->append(table({{"nPriceType", goods[i]["currency"] == 1 ? 1 : 0},
                        {"nPriceNum", goods[i]["price"]},
                        {"bIsSold", boughtOf(role, bargainKey(i)) > 0},
                        {"nPriceNumOri", goods[i]["fullPrice"]}}));
  return table({{"items", Value(&goods)},
                {"goods", rows},
                {"nUnlockedCount", goods.length()},
                {"sTipMessage", "特惠商品，售完即止"},
                {"nRefreshNum", Battles::triesLeft(role, bargainRefreshes, refreshesPerDay)},
                {"sNextRefreshTime", "00:00"}});
}

Ref<Table> buyBargain(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  const Ref<Table> all = shop();
  const int serial = request["nSerial"].integer();
  const Value& goods = all->get("bargains")[serial];
  if (!goods.isTable() || goods["id"] != request["nItemId"]) refuse("没有这个商品");
  if (boughtOf(role, bargainKey(serial)) > 0) refuse("已售完");
  Bag::checkRoom(role, goods["id"], goods["count"].integer());
  pay(role, goods["currency"], goods["price"].integer());
  countBought(role, bargainKey(serial), 1);
  Roles::addItem(role, goods["id"].integer(), goods["count"].integer());
  Roles::tell(visitor);
  Ref<Table> reply = balances(role);
  reply->set("nItemNum", goods["count"]);
  describe(goods.table(), *reply);
  return reply;
}

const Answers answers = {
    {VIP_GetVipStatusData, vipStatus},          {TRATE_BuySingleItem, buySingle},
    {TRATE_GetBlackMarketItemList, marketList}, {TRATE_BuyBlackMarketItem, buyFromMarket},
    {TRATE_GetItemList, bargainList},           {TRATE_BuyItem, buyBargain},
};

}  // namespace

void Shop::tellGoldPrices(Table& role, Table& message) {
  const Ref<Table> purchases = goldPurchases(role);
  message.set("nBuyGoldCount", purchases->get(1)["nMultiGoldGet"]);
  message.set("gold", purchases);
}

void Shop::pushPurchasesLeft(Visitor& visitor) {
  visitor.push(VIP_GetVipStatusDataOk, vipStatus(visitor, Table()));
}
