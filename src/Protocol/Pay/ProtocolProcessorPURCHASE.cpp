// The server's word on paid orders, and its codes for billing by SMS.
#include <set>

#include "Global/Net/NetGlobalData.h"
#include "Global/State/GlobalData.h"
#include "Global/Util/Modules.h"
#include "Global/View/Tips.h"
#include "Protocol/Pay/PayProcess.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "SDK/BrimlowAppStoreProcess.h"
#include "SDK/juxStatistic.h"
#include "core/registry.h"
#include "platform/device/bridges.h"

namespace {
using namespace ProtocolDefine;

/// An order that was sent twice is confirmed twice, and must count once.
struct Reported {
  std::set<std::string> orders;
};

void reportPayment(const Table& reply) {
  const std::string order = reply["sOrderNum"].toText();
  if (!loginPart<Reported>().orders.insert(order).second) return;
  const double price = reply["nPrice"].number(), diamonds = reply["nNumber"].number();
  juxStatistic::pay(order, "钻石", price, "CNY", diamonds, PayProcess::channel());
  juxStatistic::paySuccess(price, PayProcess::channel(), diamonds, order);
  if (!GlobalData.m_bIsAppstoeSDK) return;
  BrimlowAppStoreProcess::sendPaySession(
      table({{"accountName", NetGlobalData.m_tThirdAuthorizeInfo->get("accountId")},
             {"orderNum", order},
             {"currency", Bridge::call("IosToolInterface", "getCurrencyType")},
             {"amount", diamonds},
             {"payType", "App Store"},
             {"sessionName", "pay"},
             {"price", price}}));
}

void parse_PURCHASE_CheckProductInfoOk(const Table& reply) {
  const bool isVerified = reply["bIsSuccess"].truthy();
  if (isVerified) {
    PayProcess::callbackServerGotMsg(reply["sOrderNum"].text());
    if (reply["bCardReceive"].truthy()) GlobalData.m_tIsNew->set("bNewMonth", true);
    GlobalData.m_tIsNew->set("bNewShowFirstCharge", true);
  }
  Tips::openBox(Tips::Yes, reply["sMessage"].text(), {}, true);
  if (isVerified) reportPayment(reply);
  Modules::tell("WndMonthCard:reFreshUI");
}

void parse_PURCHASE_GetConsumeCodeJsonOk(const Table& reply) {
  GlobalData.m_sSDK_ConsumeCodeJson = reply["sConsumeCodeJson"].text();
  PayProcess::getSDK();
}

ON_LOAD(ProtocolProcessorCommon::addProcessor(
            "PURCHASE", {{PURCHASE_CheckProductInfoOk, callback<&parse_PURCHASE_CheckProductInfoOk>()},
                         {PURCHASE_GetConsumeCodeJsonOk, callback<&parse_PURCHASE_GetConsumeCodeJsonOk>()}});)
}  // namespace
