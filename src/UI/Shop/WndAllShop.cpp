#include "UI/Shop/WndAllShop.h"

#include <algorithm>

#include "Global/Save/ServerRows.h"
#include "Global/Text/LangMgr.h"
#include "Global/View/ItemTexts.h"
#include "Global/View/Tips.h"
#include "Protocol/Player/PlayerItems.h"
#include "Protocol/ProtocolDefine.h"
#include "UI/Common/WndShowTip.h"
#include "UI/Item/CellEquipment.h"
#include "UI/Teach/CellTeach.h"
#include "core/registry.h"
#include "platform/ui/containers.h"

namespace {
using namespace ProtocolDefine;
constexpr int bargains = GlobalDefine::ShopType::THRIFTSHOPS;

OFFER(WndAllShop, onOpenWnd, isExist)

/// Bargains have numbers of their own for gold and diamonds.
std::string priceOf(const Value& goods) {
  constexpr int diamonds = 1, gold = 2;
  const Value& currency = goods["currency"];
  const Value known = !goods["market"].isNil() ? currency : currency == 0 ? gold : diamonds;
  return goods["price"].toText() + LangMgr::get("CURRENCY_" + known.toText());
}
}  // namespace

SCP_METHODS(WndAllShop, onPage, onTick)
SCP_METHODS(CellShopGoods, onBuy)

void WndAllShop::onOpenWnd(const Value& page) {
  removeOld(instance());
  open(std::clamp(page.integerOr(GlobalDefine::ShopType::VIPSHOPS), 0, bargains));
}

WndAllShop::WndAllShop(int page)
    : PopUp({.cover = Cover::Scene}),
      m_page(page),
      m_goods(*this, {.table = "tabGoods", .cell = newCell<CellShopGoods>, .perTick = 2, .onScreen = 10}) {}

void WndAllShop::onOpen() {
  for (MessageId list : {TRATE_GetBlackMarketItemListOk, TRATE_GetItemListOk})
    regOne<&WndAllShop::parse_GoodsOk>(list);
  for (MessageId bought : {TRATE_BuyBlackMarketItemOk, TRATE_BuyItemOk})
    regOne<&WndAllShop::parse_BuyOk>(bought);
  child<HXUICheckBoxGroup>("groupPage").setCheckIndex(m_page);
  root().enableSchedule("onTick", 2.0 / 30);
  requestGoods();
  CellTeach::nextTeach();
}

void WndAllShop::onPage() {
  m_page = child<HXUICheckBoxGroup>("groupPage").getCheckIndex();
  requestGoods();
}

void WndAllShop::requestGoods() {
  if (m_page == bargains)
    send(TRATE_GetItemList, {{"bIsRefresh", false}});
  else
    send(TRATE_GetBlackMarketItemList, {{"nMarkeShopType", m_page}});
}

/// Bargains belong to no market and are numbered by their place.
void WndAllShop::parse_GoodsOk(Table& reply) {
  GlobalFunc::dealItemBuffOtherInfo(reply);
  const Ref<Table> goods = ServerRows::fromLists(
      reply, {{"vnPriceNum", "price"}, {"vnPriceType", "currency"}}, PlayerProcess::formatItemList(reply));
  if (reply.has("vnMarkeShopId"))
    ServerRows::fromLists(reply,
                          {{"vnMarkeShopId", "shopId"},
                           {"vnMarkeShopType", "market"},
                           {"vnBuyTime", "left"},
                           {"vsRemark", "remark"}},
                          goods);
  else
    for (int i = 1; i <= goods->length(); ++i) {
      goods->get(i).table().set("shopId", i);
      goods->get(i).table().set("left", reply["vbIsSold"][i].truthy() ? 0 : 1);
    }
  m_goods.reCreateCellAll(goods);
}

void WndAllShop::buy(const Ref<Table>& goods) {
  auto order = [goods](int answer) {
    if (answer != GlobalDefine::MsgBoxRet::RET_CONFIRM) return;
    const Table& item = *goods;
    const std::pair<Value, Value> id{"nItemId", item["m_nItemId"]}, type{"nItemType", item["m_nItemType"]},
        subType{"nItemSubType", item["m_nItemSubType"]}, shop{"nMarkeShopType", item["market"]},
        shopId{"nMarkeShopId", item["shopId"]}, serial{"nSerial", item["shopId"]};
    if (item["market"].isNil())
      send(TRATE_BuyItem, {id, serial, type, subType, {"nItemNum", item["m_nItemCount"]}});
    else
      send(TRATE_BuyBlackMarketItem, {shop, shopId, id, type, subType, {"nItemNum", 1}});
  };
  WndShowTip::openWnd(Tips::YesOrNo,
                      LangMgr::format("SHOP_ASKBUY", priceOf(goods), goods->get("m_sItemName")),
                      callback(this, order));
}

/// What is left of the goods and what the player owns has changed.
void WndAllShop::parse_BuyOk() {
  Tips::notice(LangMgr::get("SHOP_BOUGHT"));
  GlobalFunc::updateWndStuff();
  requestGoods();
}

void CellShopGoods::updateUICell() {
  showItem(*this, m_tDataIn);
  setText("txtRemark", m_tDataIn["remark"]);
  setText("txtPrice", priceOf(m_tDataIn));
  const bool isSold = m_tDataIn["left"] == 0;
  show("btnBuy", !isSold);
  show("txtSold", isSold);
}
