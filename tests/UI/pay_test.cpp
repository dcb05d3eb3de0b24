#include <gtest/gtest.h>

#include "Global/Util/Modules.h"
#include "UI/Common/WndShowTip.h"
#include "UI/Pay/WndPay.h"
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
};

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
