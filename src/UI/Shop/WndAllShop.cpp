#include "UI/Shop/WndAllShop.h"

#include <algorithm>

#include "Global/ItemView.h"
#include "Global/LangMgr.h"
#include "Protocol/PlayerItems.h"
#include "Protocol/ProtocolDefine.h"
#include "UI/Common/WndShowAutoTip.h"
#include "UI/Common/WndShowTip.h"
#include "UI/Item/CellEquipment.h"
#include "core/registry.h"
#include "platform/containers.h"

namespace {
using namespace ProtocolDefine;
constexpr int bargains = GlobalDefine::ShopType::THRIFTSHOPS;

ON_LOAD(NamedFunctions::add("WndAllShop:onOpenWnd", callback<&WndAllShop::onOpenWnd>());
        NamedFunctions::add("WndAllShop:isExist", callback<&WndAllShop::isExist>());)

std::string priceOf(const Value& goods) {
  return goods["price"].toText() + LangMgr::get("CURRENCY_" + goods["currency"].toText());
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

/// Bargains are numbered by their place, belong to no market, and have other numbers for gold and diamonds.
void WndAllShop::parse_GoodsOk(Table& reply) {
  constexpr int diamonds = 1, gold = 2;
  const bool isBargain = reply.has("vbIsSold");
  GlobalFunc::dealItemBuffOtherInfo(reply);
  const Ref<Table> goods = PlayerProcess::formatItemList(reply);
  for (int i = 1; i <= goods->length(); ++i) {
    Table& item = goods->get(i).table();
    const Value& currency = reply["vnPriceType"][i];
    item.set("price", reply["vnPriceNum"][i]);
    item.set("currency", !isBargain ? currency : currency == Value(0) ? gold : diamonds);
    item.set("left", isBargain ? Value(reply["vbIsSold"][i].truthy() ? 0 : 1) : reply["vnBuyTime"][i]);
    item.set("shopId", isBargain ? i : reply["vnMarkeShopId"][i]);
    item.set("market", isBargain ? nil : reply["vnMarkeShopType"][i]);
    item.set("remark", isBargain ? "" : reply["vsRemark"][i]);
  }
  m_goods.reCreateCellAll(goods);
}

void WndAllShop::buy(const Ref<Table>& goods) {
  auto order = [goods](int answer) {
    if (answer != GlobalDefine::MsgBoxRet::RET_CONFIRM) return;
    const Table& item = *goods;
    const std::pair<Value, Value> id{"nItemId", item["m_nItemId"]}, type{"nItemType", item["m_nItemType"]},
        subType{"nItemSubType", item["m_nItemSubType"]};
    if (item["market"].isNil())
      send(TRATE_BuyItem,
           {id, {"nSerial", item["shopId"]}, type, subType, {"nItemNum", item["m_nItemCount"]}});
    else
      send(TRATE_BuyBlackMarketItem, {{"nMarkeShopType", item["market"]},
                                      {"nMarkeShopId", item["shopId"]},
                                      id,
                                      type,
                                      subType,
                                      {"nItemNum", 1}});
  };
  WndShowTip::openWnd("YesOrNo", LangMgr::format("SHOP_ASKBUY", priceOf(goods), goods->get("m_sItemName")),
                      callback(this, order));
}

/// What is left of the goods and what the player owns has changed.
void WndAllShop::parse_BuyOk() {
  WndShowAutoTip::openWnd(LangMgr::get("SHOP_BOUGHT"));
  GlobalFunc::updateWndStuff();
  requestGoods();
}

void CellShopGoods::updateUICell() {
  showIcon(child("conIcon"), m_tDataIn);
  setText("txtName", m_tDataIn["m_sItemName"]);
  child("txtName").setColor(GlobalFunc::getColorByQuality(m_tDataIn["m_nItemQuality"].integerOr(0)));
  setText("txtRemark", m_tDataIn["remark"]);
  setText("txtPrice", priceOf(m_tDataIn));
  const bool isSold = m_tDataIn["left"] == Value(0);
  show("btnBuy", !isSold);
  show("txtSold", isSold);
}
