#include "SDK/PassportSdkManager.h"

#include "Global/State/GlobalData.h"
#include "Global/State/ThePlayer.h"
#include "Global/Text/LangMgr.h"
#include "Global/Util/Modules.h"
#include "SDK/SDKManager.h"
#include "core/registry.h"
#include "platform/device/bridges.h"
#include "platform/io/json.h"

namespace {
constexpr std::string_view processor = "ProtocolProcessorRecharge", androidWindow = "WndRechargeAndroid";

/// Nil where the device keeps no user data.
Value userAccount() { return Bridge::call("HXDataFile", "getStringValue", "AccountData", "account"); }
Value userServer() { return Bridge::call("HXDataFile", "getStringValue", "IPDParam", "ServerId"); }

Value playerName() { return playerRecord("PlayerInfoBase").get("PlayerName"); }

Callback resultTo(const char* window) {
  return callback([window](Args values) { return Bridge::callValues(window, "doPayCallBack", values); });
}

Ref<Table> extensionTexts() {
  constexpr int most = 10;
  const Ref<Table> texts = list();
  for (int number = 1; number <= most && texts->length() == number - 1; ++number)
    texts->append(Bridge::call("IPDConnector", "m_sExtern" + std::to_string(number)));
  return texts;
}

bool isChannelWithOwnWindow() {
  const Value channel = Bridge::call("ProjConfig", "USE_BD_SDK");
  return !channel.isNil() && channel == Bridge::call("ProjConfig", "CHANNEL_ID");
}
}  // namespace

int PassportSdkManager::getSDKChannelId(const SDK_Passport* sdk) const {
  if (!sdk) sdk = getCurSdkObj();
  return sdk ? sdk->channelId() : 0;
}

// ---- the page

bool PassportSdkManager::choosePage(const std::string& name) {
  if (name == androidWindow) {
    Bridge::call("WindowManager", "addWindow", Bridge::call(androidWindow, "createElement"), androidWindow);
    return false;
  }
  if (!name.empty()) m_tPaymentPage = name;
  Bridge::call(processor, "regAll");
  return true;
}

void PassportSdkManager::gotoPaymentPage(int order) {
  if (!choosePage(ProjectCfg::getValue("Payment").textOr(""))) return;
  constexpr std::string_view askPage = "getPayMentFromSDK";
  if (!choosePage(isOn(askPage) ? m_tCurSdkObj->extraInterfaceAccessReturn(askPage, "") : "")) return;

  if (isOn("isFreeRegist") && !Modules::tell("SceneLogin:isRegistered").truthy()) {
    Bridge::call("MsgBoxManager", "showTipBox", Bridge::call("LocalStrings", "RECHARGE_NOT_REGISTERED"));
  } else if (isOn("isFreeRegist") && isOn("isNotNeedShowPage")) {
    doPayWithSDKForNoShowPage();
  } else if (const Callback page = NamedFunctions::find(m_tPaymentPage + ":showRechargePage");
             page && !isOn("isChannelPurchase")) {
    page(order);
  } else {
    doPayWithSDK(isChannelWithOwnWindow() ? resultTo("WndRechargeDefault") : Callback());
  }
}

// ---- a payment

void PassportSdkManager::doPayWithSDKForNoShowPage() {
  Bridge::call("WndRecharge", "m_nLoadingBoxId", Bridge::call("MsgBoxManager", "showLoadingBox", 3));
  doPay(toJson(table({{"userID", userAccount().textOr("")},
                      {"serverCode", userServer().textOr("")},
                      {"playerName", playerName()},
                      {"playerLevel", ThePlayer::level()}})),
        resultTo("WndRecharge"));
}

void PassportSdkManager::doPay(std::string_view json, const Callback& answered) {
  const Value given = tryParseJson(json);
  m_tPaymentParams = given.isTable() ? Ref<Table>(&given.table()) : table();
  m_tPaymentCallback = answered;
  Bridge::call(processor, "send_PURCHASE_GetCallBackUri");
}

void PassportSdkManager::doPayWithPrice(double price, std::string_view orderId, std::string_view description,
                                        const Callback& answered) {
  m_tPaymentParams =
      table({{"orderid", orderId}, {"amount", Value(price).toText()}, {"description", description}});
  m_tPaymentCallback = answered;
}

void PassportSdkManager::getCallBackUrlOk(std::string_view ip, std::string_view port) {
  m_tPaymentParams->set("ip", ip);
  m_tPaymentParams->set("port", port);
  if (m_tCurSdkObj)
    m_tPaymentParams->set("orderid", SDKManager::orderSerialFor(getCurSdkObj(), ThePlayer::id(), ip, port));
  m_tPaymentParams->set("Description", std::string(ip).append(",").append(port));
  if (!isOn("isReceiveSerialNum")) return _payMent();
  Bridge::call(processor, "send_PURCHASE_RequestSmsCodeSerialid", 6, 0, getChannelId(), getSDKChannelId());
}

void PassportSdkManager::GetSerialNumOk(const Value& serialNum) {
  m_tPaymentParams->set("serialno", serialNum);
  _payMent();
}

void PassportSdkManager::_payMent() {
  Table& parameters = *m_tPaymentParams;
  const auto defaults = table({{"playerId", std::to_string(ThePlayer::id())},
                               {"playerLevel", std::to_string(ThePlayer::level())},
                               {"orderid", ""},
                               {"Description", ""},
                               {"rate", "-1"},
                               {"playerName", playerName()}});
  for (const auto& [name, value] : *defaults)
    if (parameters[name].isNil() || parameters[name] == "") parameters.set(name, value);
  if (const Value account = userAccount(); !account.isNil()) parameters.set("userID", account);
  parameters.set("serverCode", userServer().textOr(""));
  parameters.set("ipdExtern", extensionTexts());
  if (m_tCurSdkObj) return m_tCurSdkObj->doPay(toJson(m_tPaymentParams), m_tPaymentCallback);
  klog("PassportSdkManager: there is no SDK to pay with");
  paymentCallback();
}

// ---- the default callbacks

namespace {
/// A member of the entry at that place of a list of the SDK's configuration; nil where there is none.
const Value& configured(const SDK_Passport& sdk, std::string_view list, int place, std::string_view member) {
  const Value& entries = sdk.otherConfig(list);
  return entries.isTable() && entries[place].isTable() ? entries[place][member] : nil;
}

Table& column(Table& products, std::string_view name) {
  if (!products[name].isTable()) products.set(name, list());
  return products[name].table();
}

void replaceProducts(Table& products, const SDK_Passport& sdk, const Value& offered) {
  products.clear();
  for (const char* name : {"ids", "icons", "pices", "localizedTitle", "discount", "productPrice"})
    products.set(name, list());
  for (int place = 0; const Value& entry : offered.itemsOrNone()) {
    if (!entry.isTable() || entry["price"].isNil()) continue;
    const Value& discount = configured(sdk, "ProductDiscount", ++place, "Discount");
    const auto row = table({{"ids", entry["productIdentifier"]},
                            {"localizedTitle", entry["productIdentifier"]},
                            {"productPrice", entry["price"]},
                            {"pices", entry["GameCurrencyCount"]},
                            {"icons", configured(sdk, "ProductIcon", place, "Path")},
                            {"discount", discount.isNil() ? 0 : discount}});
    for (const auto& [name, value] : *row) products[name].table().set(place, value);
  }
}

void updatePrices(Table& products, const Value& offered) {
  for (const auto& [place, id] : column(products, "ids"))
    for (const Value& entry : offered.itemsOrNone())
      if (entry.isTable() && entry["ProductId"] == id)
        column(products, "productPrice").set(place, entry["ProductPrice"]);
}

void takeLocalPrices(Table& products, const SDK_Passport& sdk) {
  constexpr int localPrices = 6;
  for (int place = 1; place <= localPrices; ++place)
    if (const Value& price = configured(sdk, "ProductPrices", place, "price"); !price.isNil())
      column(products, "productPrice").set(place, LangMgr::format("PAY_LOCALPRICE", price.toText()));
}
}  // namespace

void PassportDefaultCallback::logoutCallback() { Modules::tell("GlobalFunc:returnSceneLogin"); }

void PassportDefaultCallback::purchaseOthersCallback(const PassportSdkManager& manager, Table& products,
                                                     std::string_view json) {
  const Value offered = tryParseJson(json);
  if (manager.isOn("isProductListWithSDK"))
    replaceProducts(products, *manager.getCurSdkObj(), offered);
  else
    updatePrices(products, offered);
  if (manager.isOn("isProductListWithLocal")) takeLocalPrices(products, *manager.getCurSdkObj());
  if (Bridge::call("GlobalGame", "bIsLoadInIsland") == false)
    Bridge::call("WndRecharge", "getProductIdListFromAppStoreOk");
}
