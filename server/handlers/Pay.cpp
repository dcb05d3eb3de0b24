// Buying for money. An order pays once, against the key that the payment SDK has issued for it; with the
// diamonds the VIP level rises.
#include "Global/Text/Text.h"
#include "Protocol/ProtocolDefine.h"
#include "core/error.h"
#include "platform/io/json.h"
#include "server/DataFiles.h"
#include "server/Deeds.h"
#include "server/PracticeSDK.h"
#include "server/Privileges.h"
#include "server/Roles.h"
#include "server/handlers/Products.h"
#include "server/handlers/Shop.h"

namespace {
using namespace ProtocolDefine;

std::map<int, ProductEffect>& effects() {
  static std::map<int, ProductEffect> byType;
  return byType;
}

/// Nil for an id that isn't sold.
Value productOf(const Value& id) {
  const Ref<Table> all = DataFiles::read("server/shop.json");
  for (const Value& product : all->get("products").table().items())
    if (product["id"] == id) return product;
  return nil;
}

bool isFirstPurchase(Table& role, const Value& product) {
  return !Roles::part(role, "charged").has(product["id"].toText());
}

/// The diamonds that come on top of those bought.
int giftOf(Table& role, const Value& product) {
  return product[isFirstPurchase(role, product) ? "firstGift" : "gift"].integerOr(0);
}

std::string remarkOf(Table& role, const Value& product) {
  const int gift = giftOf(role, product);
  return gift > 0 ? std::string("另赠").append(std::to_string(gift)).append("钻石")
                  : product["remark"].textOr("");
}

struct VipProgress {
  int level, needed;  // diamonds to be bought in all for the next level
};
VipProgress vipOf(const Table& role) {
  const Ref<Table> all = DataFiles::read("server/shop.json");
  const Table& levels = all->get("vipLevels").table();
  int level = 0;
  while (level < levels.length() && role["nCurrVipExp"].integerOr(0) >= levels[level + 1].integer()) ++level;
  return {level, levels[std::min(level + 1, levels.length())].integer()};
}

Ref<Table> vipPage(const Table& role) {
  const VipProgress vip = vipOf(role);
  const int missing = std::max(0, vip.needed - role["nCurrVipExp"].integerOr(0));
  const std::string hint = std::string("再充值").append(std::to_string(missing)).append("钻石可升到下一级");
  return table({{"nVipLevel", vip.level},
                {"nCurrVipExp", role["nCurrVipExp"].integerOr(0)},
                {"nTotalVipExp", vip.needed},
                {"sNeedTicketDes", missing > 0 ? hint : "已达到最高等级"}});
}

Ref<Table> productList(Visitor& visitor, const Table&) {
  Table& role = *visitor.role;
  auto rows = table();
  const Ref<Table> all = DataFiles::read("server/shop.json");
  for (const Value& product : all->get("products").table().items())
    rows->append(table({{"nProductId", product["id"]},
                        {"sProductName", product["name"]},
                        {"sProductIcon", product["icon"]},
                        {"nProductPices", product["price"]},
                        {"sCommodityId", "diamonds." + product["id"].toText()},
                        {"bIsShow", product["firstGift"].truthy() && isFirstPurchase(role, product)},
                        {"sGiveRemark", remarkOf(role, product)},
                        {"sRechargeRemark", product["name"]},
                        {"nProductType", product["type"]},
                        {"nTicketNum", product["tickets"]}}));
  Ref<Table> reply = vipPage(role);
  reply->set("nPayType", 2);
  reply->set("products", rows);
  for (const char* isOpen : {"bIsBuyMonthCard", "bIsBuyMonthCard2", "bIsOpenBuy"}) reply->set(isOpen, true);
  for (const auto& [type, effect] : effects())
    if (effect.describe) effect.describe(visitor, *reply);
  return reply;
}

Ref<Table> orderNumber(Visitor& visitor, const Table& request) {
  if (productOf(request["nChargePointId"]).isNil()) refuse("没有这个商品");
  Table& orders = Roles::part(*visitor.role, "orders");
  const std::string number =
      visitor.role->get("nPlayerId").toText() + "-" + std::to_string(orders.count() + 1);
  orders.set(number, request["nChargePointId"]);
  return table({{"nSerialNum", orders.count()}, {"sOrderNum", number}});
}

void deliver(Visitor& visitor, const Value& product, Table& confirmation) {
  Table& role = *visitor.role;
  const int tickets = product["tickets"].integer();
  role.set("nPlayerTickets", role["nPlayerTickets"].integer() + tickets + giftOf(role, product));
  role.set("nCurrVipExp", role["nCurrVipExp"].integerOr(0) + tickets);
  Deeds::note(role, "diamonds bought", tickets);
  role.set("nPlayerVipLevel", vipOf(role).level);
  Roles::part(role, "charged").set(product["id"].toText(), true);
  if (const ProductEffect& effect = effects()[product["type"].integer()]; effect.give)
    effect.give(visitor, product.table(), confirmation);
  Roles::tell(visitor);
  Shop::pushPurchasesLeft(visitor);
}

/// A client sends an order until it hears of success, so one that is paid already is confirmed again.
Ref<Table> checkOrder(Visitor& visitor, const Table& request) {
  Table& orders = Roles::part(*visitor.role, "orders");
  const std::string number(request["sOrderNum"].text());
  const Value &id = request["nProductId"], product = productOf(id);
  const bool isOpen = orders[number] == id, isPaid = orders[number] == "done";
  const bool isGood = (isOpen || isPaid) && product.isTable() &&
                      PracticeSDK::isIssued(request["sKey"].text(), number, id.integer());
  const auto reply = table({{"bIsSuccess", isGood},
                            {"sMessage", isGood ? "成功购买" + product["name"].toText() : "订单验证失败"},
                            {"sOrderNum", number},
                            {"nNumber", isGood ? product["tickets"] : 0},
                            {"nPrice", isGood ? product["price"] : 0}});
  if (isGood && isOpen) {
    orders.set(number, "done");  // stays, so that the next number is a new one
    deliver(visitor, product, *reply);
  }
  reply->set("nTisket", visitor.role->get("nPlayerTickets"));
  return reply;
}

/// A code for billing by SMS for each product.
Ref<Table> consumeCodes(Visitor&, const Table&) {
  const Ref<Table> all = DataFiles::read("server/shop.json"), codes = table();
  for (const Value& product : all->get("products").table().items())
    codes->set(product["id"].toText(), "sms." + product["id"].toText());
  return table({{"sConsumeCodeJson", toJson(codes)}});
}

/// The privileges that begin with a VIP level, in the words of data/server/shop.json.
std::string privilegesOf(int vipLevel) {
  const Ref<Table> all = DataFiles::read("server/shop.json");
  std::string text;
  for (auto [privilege, value] : Privileges::beginningAt(vipLevel))
    text += "；" + Util::fillSlots(all->get("vipWords")[std::to_string(privilege)].text(), {value});
  return text;
}

/// What the VIP levels give.
Ref<Table> vipPreferences(Visitor& visitor, const Table&) {
  Ref<Table> reply = vipPage(*visitor.role);
  auto rows = table();
  for (int level = 1; level <= 15; ++level)
    rows->append(table({{"sVipTitle", "VIP" + std::to_string(level)},
                        {"sVipRemark", "每日可多购买" + std::to_string(level) + "次体力、金币和各项挑战次数" +
                                           privilegesOf(level)}}));
  reply->set("levels", rows);
  return reply;
}

const Answers answers = {
    {PURCHASE_GetProductList, productList},   {PURCHASE_GetOrderNum, orderNumber},
    {PURCHASE_CheckProductInfo, checkOrder},  {PURCHASE_GetConsumeCodeJson, consumeCodes},
    {VIP_GetVipPreferential, vipPreferences},
};

}  // namespace

ProductType::ProductType(int type, ProductEffect effect) {
  check(effects().emplace(type, effect).second, "two features give the same type of product");
}
