#include "UI/Shop/WndAllShop.h"

#include <algorithm>
#include <set>

#include "Global/Save/ServerRows.h"
#include "Global/State/ThePlayer.h"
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

constexpr int diamonds = 1, gold = 2, goodsInView = 12;

/// Bargains have numbers of their own for gold and diamonds.
int currencyOf(const Value& goods) {
  const int currency = goods["currency"].integer();
  return !goods["market"].isNil() ? currency : currency == 0 ? gold : diamonds;
}

const std::string& currencyName(int currency) { return LangMgr::get("CURRENCY_" + std::to_string(currency)); }
std::string priceOf(const Value& goods) { return goods["price"].toText() + currencyName(currencyOf(goods)); }

/// What the player has of a currency. The list of bargains tells none.
Value balanceOf(int currency, const Table& reply) {
  constexpr const char* fields[] = {"nTicket", "nGold",   "nCourage", "nSoulStone",
                                    "nHonor",  "nDonate", "nFeats"};
  if (currency < 1 || currency > std::ssize(fields)) return 0;
  if (reply.has(fields[currency - 1])) return reply[fields[currency - 1]];
  return currency == gold ? ThePlayer::gold() : ThePlayer::diamonds();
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
      m_goods(*this, {.table = "tabGoods", .cell = newCell<CellShopGoods>, .perTick = 3, .onScreen = 18}) {}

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
  m_isPageChosen = true;
  m_shown = nullptr;
  m_goods.moveToSelTag(0);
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
  if (goods->empty() && !m_isPageChosen && m_page != GlobalDefine::ShopType::VIPSHOPS) {
    child<HXUICheckBoxGroup>("groupPage").setCheckIndex(GlobalDefine::ShopType::VIPSHOPS);
    return onPage();
  }
  showGoods(goods);
  showBalance(reply);
}

/// After a purchase the list stays where it is.
void WndAllShop::showGoods(const Ref<Table>& goods) {
  if (m_shown && m_shown->length() == goods->length()) {
    for (auto [place, each] : *goods) m_shown->set(place, each);
    return m_goods.refreshCellAll();
  }
  m_shown = goods;
  m_goods.reCreateCellAll(goods);
  show("txtEmpty", goods->empty());
  setText("txtMore", goods->length() > goodsInView ? LangMgr::format("SHOP_MORE", goods->length()) : "");
}

void WndAllShop::showBalance(const Table& reply) {
  std::set<int> currencies;
  for (const Value& goods : m_shown->items()) currencies.insert(currencyOf(goods));
  std::string text;
  for (int currency : currencies)
    text.append(LangMgr::format("SHOP_BALANCE", currencyName(currency), balanceOf(currency, reply)))
        .append("    ");
  setText("txtBalance", text);
}

void WndAllShop::buy(const Ref<Table>& goods) {
  auto order = [this, goods](int answer) {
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
                      LangMgr::format("SHOP_ASKBUY", priceOf(goods), GlobalFunc::countedName(goods)),
                      callback(this, order));
}

/// What is left of the goods and what the player owns has changed.
void WndAllShop::parse_BuyOk() {
  Tips::notice(LangMgr::get("SHOP_BOUGHT"));
  GlobalFunc::updateWndStuff();
  requestGoods();
}

void CellShopGoods::updateUICell() {
  showItem(*this, m_tDataIn, 0.9);
  const int level = m_tDataIn["m_nItemNeedLevel"].integerOr(0);
  setText("txtLevel", level > ThePlayer::level() ? LangMgr::format("SHOP_NEEDLEVEL", level) : "");
  setText("txtRemark", m_tDataIn["remark"]);
  setText("txtPrice", priceOf(m_tDataIn));
  const bool isSold = m_tDataIn["left"] == 0;
  show("btnBuy", !isSold);
  show("txtSold", isSold);
}
