#include <gtest/gtest.h>

#include "Global/Util/Modules.h"
#include "UI/Common/WndShowTip.h"
#include "UI/Pay/WndPay.h"
#include "platform/io/json.h"
#include "tests/support/answers.h"
#include "tests/support/login.h"
#include "tests/support/windows.h"

namespace {
using namespace ProtocolDefine;
using namespace GlobalDefine::MsgBoxRet;

ON_LOAD(addWindows({
    {"WndPay", [] { Modules::call("WndPay:onOpenWnd", 0); },
     [] {
       answerAsServer(PURCHASE_GetProductList);
       answerAsServer(VIP_GetVipPreferential);
       runFor(0.5);
     }},
    {"WndVipRecharge", [] { Modules::call("WndVipRecharge:openWndCurVip"); },
     [] { answerAsServer(ACTIVITIES_GetVipActivitiesInfo); }},
});)

class PayTest : public LoginFixture {
 protected:
  PayTest() { enterGame("anna"); }
  void buyFirst() {
    WndPay::onOpenWnd();
    run(1);
    WndPay::instance()->root().getChildElement("btnBuy_CellProduct")->tap();
    run(1);
  }
  std::string seen;
};

TEST_F(PayTest, AnOrderIsPaidThroughTheChannelAndThenVerified) {
  NamedFunctions::replace("SDKManager:getPassportObj", callback([] { return true; }));
  NamedFunctions::replace("SDKManager:doPay", callback([this](std::string_view order, const Callback& done) {
                            seen += parseJson(order)["amount"].toText() + " ";
                            WndPay::instance()->remove();  // the SDK may keep its screen for long
                            done(R"({"code": 0})");
                            done("nonsense");
                            done(R"({"code": 1, "key": "proof"})");
                          }));
  NamedFunctions::replace("PayProcess:dealOrderInfo",
                          callback([this](int product, std::string_view order, std::string_view key) {
                            seen += std::to_string(product) + " " + std::string(key);
                            ProtocolProcessorCommon::send_ProtocolProcessor(PURCHASE_CheckProductInfo,
                                                                            table({{"sOrderNum", order},
                                                                                   {"nChannelId", 1},
                                                                                   {"nPlayerId", 1},
                                                                                   {"sKey", key},
                                                                                   {"nProductId", product}}));
                          }));
  buyFirst();
  EXPECT_EQ(seen, "6 1 proof");
  const Table& role = *server.memory().roleByName("anna", 1);
  EXPECT_EQ(role["nPlayerTickets"], 1060);
  EXPECT_EQ(role["nPlayerVipLevel"], 1);
}

TEST_F(PayTest, WithoutAChannelNothingIsOrdered) {
  buyFirst();
  EXPECT_TRUE(server.received(PURCHASE_GetOrderNum).empty());
}

TEST(PayOfferTest, TheAnswerComesWhenItsAskerTakesTapsAgain) {
  showScene("SceneTown");
  GlobalData.m_tPlayerInfo = Record::create("PlayerInfo");
  std::string seen;
  for (int answer : {RET_CANCEL, RET_CONFIRM}) {
    seen.clear();
    Modules::call("WndPay:openShopWithTip", "提升VIP等级？",
                  callback([&](int told) { seen += std::to_string(told); }));
    runFor(0.5);
    WndShowTip::instance()->dismiss(answer);
    runFor(0.5);
    EXPECT_EQ(seen, "");
    runFor(1);
    EXPECT_EQ(seen, std::to_string(answer));
    EXPECT_EQ(WndPay::isExist(), answer == RET_CONFIRM);
  }
}
}  // namespace
