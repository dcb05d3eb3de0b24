// Buying diamonds. An order is good once; with the diamonds the VIP level rises.
#include "Protocol/ProtocolDefine.h"
#include "server/DataFiles.h"
#include "server/Deeds.h"
#include "server/Roles.h"

namespace {
using namespace ProtocolDefine;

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
  return table({{"nVipLevel", vip.level},
                {"nCurrVipExp", role["nCurrVipExp"].integerOr(0)},
                {"nTotalVipExp", vip.needed},
                {"sNeedTicketDes", "再充值" + std::to_string(missing) + "钻石可升到下一级"}});
}

Ref<Table> productList(Visitor& visitor, const Table&) {
  auto rows = table();
  const Ref<Table> all = DataFiles::read("server/shop.json");
  for (const Value& product : all->get("products").table().items())
    rows->append(table({{"nProductId", product["id"]},
                        {"sProductName", product["name"]},
                        {"sProductIcon", "shopitems/ico_diamond.png"},
                        {"nProductPices", product["price"]},
                        {"sCommodityId", "diamonds." + product["id"].toText()},
                        {"bIsShow", !Roles::part(*visitor.role, "charged")[product["id"].toText()].truthy()},
                        {"sGiveRemark", product["bonus"]},
                        {"sRechargeRemark", product["name"]},
                        {"nProductType", product["type"]},
                        {"nTicketNum", product["tickets"]}}));
  Ref<Table> reply = vipPage(*visitor.role);
  reply->set("nPayType", 2);
  reply->set("products", rows);
  for (const char* isOpen : {"bIsBuyMonthCard", "bIsBuyMonthCard2", "bIsOpenBuy"}) reply->set(isOpen, true);
  return reply;
}

Ref<Table> orderNumber(Visitor& visitor, const Table& request) {
  Table& orders = Roles::part(*visitor.role, "orders");
  const std::string number =
      visitor.role->get("nPlayerId").toText() + "-" + std::to_string(orders.count() + 1);
  orders.set(number, request["nChargePointId"]);
  return table({{"nSerialNum", orders.count()}, {"sOrderNum", number}});
}

Ref<Table> checkOrder(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  Table& orders = Roles::part(role, "orders");
  const std::string number(request["sOrderNum"].text());
  auto answer = [&](bool isGood, const std::string& text, int tickets = 0, const Value& price = 0) {
    return table({{"bIsSuccess", isGood},
                  {"sMessage", text},
                  {"sOrderNum", number},
                  {"nTisket", role["nPlayerTickets"]},
                  {"nNumber", tickets},
                  {"nPrice", price}});
  };
  const Ref<Table> all = DataFiles::read("server/shop.json");
  const bool isOpen = orders[number] == request["nProductId"] && !request["sKey"].text().empty();
  const Value& product = all->get("products")[request["nProductId"]];
  if (!isOpen || !product.isTable()) return answer(false, "订单验证失败");
  orders.set(number, "done");  // stays, so that the next number is a new one
  const int tickets = product["tickets"].integer();
  role.set("nPlayerTickets", role["nPlayerTickets"].integer() + tickets);
  role.set("nCurrVipExp", role["nCurrVipExp"].integerOr(0) + tickets);
  Deeds::note(role, "diamonds bought", tickets);
  role.set("nPlayerVipLevel", vipOf(role).level);
  Roles::part(role, "charged").set(product["id"].toText(), true);
  Roles::tell(visitor);
  return answer(true, "成功购买" + product["name"].toText(), tickets, product["price"]);
}

/// What the VIP levels give.
Ref<Table> vipPreferences(Visitor& visitor, const Table&) {
  Ref<Table> reply = vipPage(*visitor.role);
  auto rows = table();
  for (int level = 1; level <= 15; ++level)
    rows->append(table({{"sVipTitle", "VIP" + std::to_string(level)},
                        {"sVipRemark", "每日可多购买" + std::to_string(level) + "次体力和金币"}}));
  reply->set("levels", rows);
  return reply;
}

const Answers answers = {
    {PURCHASE_GetProductList, productList},
    {PURCHASE_GetOrderNum, orderNumber},
    {PURCHASE_CheckProductInfo, checkOrder},
    {VIP_GetVipPreferential, vipPreferences},
};

}  // namespace
