#include "UI/Pay/WndPay.h"

#include <algorithm>

#include "Global/Debug/DebugUnit.h"
#include "Global/Save/ServerRows.h"
#include "Global/State/GlobalData.h"
#include "Global/State/RedDots.h"
#include "Global/Text/LangMgr.h"
#include "Global/Util/Timer.h"
#include "Global/View/Tips.h"
#include "Protocol/Pay/PayProcess.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "Records/Record.h"
#include "SDK/SDKManager.h"
#include "SDK/SDK_Util.h"
#include "UI/Common/WndShowTip.h"
#include "UI/ListWindow.h"
#include "UI/Pay/WndVipRecharge.h"
#include "UI/Teach/CellTeach.h"
#include "core/registry.h"
#include "platform/device/clock.h"
#include "platform/io/json.h"
#include "platform/ui/containers.h"
#include "platform/ui/widgets.h"

namespace {
using namespace ProtocolDefine;

OFFER(WndPay, onOpenWnd, onOpenVipWnd, openShopWithTip, isExist)

enum PayType { appStore, smsBilling, otherChannels };

/// Hands an order to the SDK. Its answer may come when the window, or the login, is long gone.
void startPurchase(const Ref<SDK_Passport>& sdk, const Record& product, const std::string& order,
                   bool isBySms) {
  const int id = product.get("ProductId").integer();
  // It holds the SDK, which would else end with the login.
  auto onAnswer = [sdk, id, order, isBySms, buyer = PayProcess::currentBuyer()](std::string_view answer) {
    constexpr int charged = 1;
    const Value result = tryParseJson(answer);
    if (!result.isTable() || result["code"] != charged) return;
    PayProcess::dealOrderInfo(id, order, result["key"].textOr(""), buyer);
    if (isBySms) PayProcess::doPaySuc();
  };
  const std::string purchase = toJson(table({{"orderid", order},
                                             {"productId", std::to_string(id)},
                                             {"commodityId", product.get("CommodityId")},
                                             {"amount", product.get("ProductPicesItem").toText()},
                                             {"description", product.get("ProductName")}}));
  if (sdk.get() == SDKManager::getPassportObj())
    SDKManager::doPay(purchase, callback(onAnswer));
  else
    sdk->doPay(purchase, callback(onAnswer));
}

Ref<Table> channelAndCard() {
  return table({{"nChannelId", PayProcess::channel()}, {"nCardType", GlobalData.m_tDeviceInfo.nCardType}});
}
}  // namespace

SCP_METHODS(WndPay, onPage, onGifts)
SCP_METHODS(CellProduct, onBuy)
SCP_METHODS(CellVipLevel)

void WndPay::openPage(bool showsVip) {
  removeOld(instance());
  open(showsVip);
}

void WndPay::openShopWithTip(std::string_view text, const Callback& answered) {
  constexpr double guarded = 1.1;
  auto tell = [answered, asked = Util::getClockTime()](int answer) {
    if (answer == GlobalDefine::MsgBoxRet::RET_CONFIRM) onOpenVipWnd();
    const double wait = std::max(0.0, asked + guarded - Util::getClockTime());
    ::after(wait, [=] { answered(answer); });
  };
  WndShowTip::openWnd(Tips::YesOrNo, text, callback(tell));
}

void WndPay::onOpen() {
  regOne<&WndPay::parse_PURCHASE_GetProductListOk>(PURCHASE_GetProductListOk);
  regOne<&WndPay::parse_VIP_GetVipPreferentialOk>(VIP_GetVipPreferentialOk);
  regOne<&WndPay::requestProducts>(PURCHASE_CheckProductInfoOk);  // a purchase raises the VIP level
  child<HXUICheckBoxGroup>("groupPage").setCheckIndex(m_showsVip);
  requestProducts();
  onPage();
  CellTeach::nextTeach();
}

void WndPay::requestProducts() {
  ProtocolProcessorCommon::sendRequest(
      {.message = PURCHASE_GetProductList, .fields = channelAndCard(), .view = this});
}

void WndPay::onPage() {
  m_showsVip = child<HXUICheckBoxGroup>("groupPage").getCheckIndex() == 1;
  show("tabLevels", m_showsVip);
  show("btnGifts", m_showsVip);
  show("tabProducts", !m_showsVip);
  if (!m_showsVip) return;
  send(VIP_GetVipPreferential);
  GlobalFunc::chgNew("bNewShowFirstCharge", false);  // a payment's dot leads to this page
}

void WndPay::onGifts() {
  if (chkClickInterval()) WndVipRecharge::openWndCurVip();
}

void WndPay::parse_PURCHASE_GetProductListOk(const Table& reply) {
  const Ref<Table> products = ServerRows::fromLists(reply, {"vnProductId",
                                                            "vsProductName",
                                                            "vsProductIcon",
                                                            {"vnProductPices", "m_nProductPicesItem"},
                                                            "vsCommodityId",
                                                            "vbIsShow",
                                                            {"vsGiveRemark", "m_sProductRemark"},
                                                            "vnProductType",
                                                            "vsRechargeRemark",
                                                            "vnTicketNum"});
  for (const Value& product : products->items()) {
    constexpr int card = 1, priceOfFirstCard = 30;
    const Value& price = product["m_nProductPicesItem"];
    const bool isCard = product["m_nProductType"] == card;
    const char* cardIsOpen = price == priceOfFirstCard ? "bIsBuyMonthCard" : "bIsBuyMonthCard2";
    // The first addition may move the price.
    product.table().set("m_sProductPices", LangMgr::format("PAY_PRICE", price));
    product.table().set("m_bIsBuy", reply["bIsOpenBuy"].truthy() && (!isCard || reply[cardIsOpen].truthy()));
    product.table().set("m_sCanBuyTip", isCard ? reply["sBuyMonthCardTip"] : nil);
  }
  const Ref<Table> pay = ServerRows::renamed(reply, {"nPayType", "sServerIp", "nServerPort"});
  pay->set("m_tProductPayList", products);
  pay->set("m_sTmpUpdateTime", std::to_string(Clock::seconds()));
  PayProcess::setOffer(pay);
  if (reply["nPayType"] == smsBilling && GlobalData.m_sSDK_ConsumeCodeJson.empty())
    ProtocolProcessorCommon::send_ProtocolProcessor(PURCHASE_GetConsumeCodeJson, channelAndCard());
  if (reply["nPayType"] == appStore)
    PayProcess::setIOSPrice(toJson(reply["vsCommodityId"]), callback<&WndPay::showProducts>(this));
  showProducts();

  const double have = reply["nCurrVipExp"].number(), needed = reply["nTotalVipExp"].number();
  setText("txtVip", "VIP" + reply["nVipLevel"].toText());
  setText("txtNeeded", reply["sNeedTicketDes"]);
  child<HXUIProgress>("progVip").setPercentage(needed > 0 ? std::min(100.0, 100 * have / needed) : 100);
}

void WndPay::showProducts() {
  if (const Table* shown = findPlayerList("ProductPayList"))
    showRows(*this, "tabProducts", *shown, newCell<CellProduct>);
}

void WndPay::parse_VIP_GetVipPreferentialOk(const Table& reply) {
  showRows(*this, "tabLevels",
           *ServerRows::fromLists(reply, {{"vsVipTitle", "title"}, {"vsVipRemark", "remark"}}),
           newCell<CellVipLevel>);
}

// ---- buying

void WndPay::buy(const Record& product) {
  if (!chkClickInterval(1)) return;
  if (!product.get("IsBuy").truthy()) {
    const std::string why = product.get("CanBuyTip").textOr("");
    return Tips::notice(why.empty() ? LangMgr::get("PAY_CLOSED") : why);
  }
  if (!PayProcess::getSDK()) return Tips::notice(LangMgr::get("PAY_CLOSED"));
  ask(PURCHASE_GetOrderNum,
      {{"nChargePointId", product.get("ProductId")}, {"nChannel", PayProcess::channel()}},
      [this, ordered = Record::create("ProductPayInfo", product.copy())](const Table& reply) {
        pay(*ordered, reply["sOrderNum"].toText());
      });
}

void WndPay::pay(const Record& product, const std::string& order) {
  SDK_Passport* sdk = PayProcess::getSDK();
  if (!sdk) return;
  const bool isBySms = playerRecord("PlayerPay").get("PayType") == smsBilling;
  if (isBySms)
    if (const auto refusal = PayProcess::chkPayAndRecord(product.get("ProductPicesItem").number()))
      return Tips::notice(*refusal);
  startPurchase(Ref(sdk), product, order, isBySms);
}

// ---- cells

void CellProduct::updateUICell() {
  const Record& product = record();
  child<HXUIImage>("imgIcon").setFile(product.get("ProductIcon").textOr(""));
  setText("txtName", product.get("ProductName"));
  setText("txtRemark", product.get("ProductRemark"));
  setText("txtPrice", product.get("ProductPices"));
  show("conFirst", product.get("IsShow").truthy());
}

void CellVipLevel::updateUICell() {
  setText("txtTitle", m_tDataIn["title"]);
  setText("txtRemark", m_tDataIn["remark"]);
}
