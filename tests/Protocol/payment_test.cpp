// A paid order is never lost and never paid twice.
#include <gtest/gtest.h>

#include "Global/Debug/DebugUnit.h"
#include "Global/Save/SaveFile.h"
#include "Global/Text/LangMgr.h"
#include "Protocol/Pay/PayProcess.h"
#include "Protocol/Shop/VipProcess.h"
#include "UI/Pay/WndPay.h"
#include "platform/device/clock.h"
#include "server/PracticeSDK.h"
#include "tests/support/errors.h"
#include "tests/support/finger.h"
#include "tests/support/sdk.h"

namespace {
using namespace ProtocolDefine;
constexpr int bought = 120;  // diamonds of the first product, doubled the first time

// Joins the player's taps, the payment SDK and the server, so that a test can break the path of an
// order between two steps. order() stops before the SDK answers and charge() delivers the answer.
// Gains are read from the server's role, open orders from the file.
class Payment : public testing::Test {
 protected:
  Payment() { PracticeSDK::install(); }
  void openShop() {
    WndPay::onOpenWnd();
    player.run(1);
  }
  /// Orders the first product. The SDK keeps its answer back until charge().
  void order() {
    // Must be set before the tap, since the SDK is asked while the tap is handled.
    Bridge::answer(PracticeSDK::name, "startPurchase", nil);
    openShop();
    player.tap("btnBuy_CellProduct");
    // The game makes up the order number, so it is read back from what the SDK was asked. The key
    // is then issued for that number and product 1.
    number = parseJson(lastAsked(PracticeSDK::name, "startPurchase"))["orderid"].toText();
    key = PracticeSDK::issueKey(number, 1);
  }
  // Sends the key as it stands at the time of the call, so a test may change it first or charge
  // the same order repeatedly.
  void charge() { answerAs(PracticeSDK::name, "startPurchase", toJson(table({{"code", 1}, {"key", key}}))); }
  int gained() { return anna["nPlayerTickets"].integer() - before; }
  /// What a program that is killed now would find at its next start.
  static int ordersOnDisk() {
    const Value file = GlobalFunc::readFile("PayInfo");
    // Anything but a table, be it the file or the list in it, counts as no orders.
    const Table* orders = file.isTable() ? file["m_tProductPayOrderList"].tableOrNull() : nullptr;
    return orders ? orders->count() : 0;
  }
  void expectPaidOnceAfterLogins() {
    // The first login may still pay an open order; the second would reveal that it is paid again.
    for (int login = 0; login < 2; ++login) player.logInAgain();
    EXPECT_EQ(gained(), bought);
    EXPECT_EQ(ordersOnDisk(), 0);
  }

  // Members are initialised in the order they are declared: anna refers to a role of player, and
  // before reads anna, so these three must keep their order.
  Finger player{10};
  Table& anna = player.role();
  const int before = anna["nPlayerTickets"].integer();
  std::string number, key;
};

TEST_F(Payment, PlayMoneyBuysDiamondsAndAVipLevel) {
  openShop();
  player.tap("btnBuy_CellProduct");
  player.picture("PlayMoney");
  // The box says that no real money will be taken. Declining it must end the purchase before the
  // server is asked to check it.
  EXPECT_NE(player.decline().find("不会扣除真钱"), std::string::npos);
  EXPECT_TRUE(player.server.received(PURCHASE_CheckProductInfo).empty());
  player.tap("btnBuy_CellProduct");
  player.agree();
  EXPECT_EQ(playerRecord("PlayerInfoBase").get("PlayerVipLevel"), 1);
  EXPECT_EQ(GlobalData.m_tIsNew->get("bNewShowFirstCharge"), true);
  // The statistics get the plain 60 diamonds, not the 120 that the first purchase yields.
  EXPECT_EQ(callsTo("UmengStatisticInterface", "pay"), "pay(6, 1001, 60) ");
  expectPaidOnceAfterLogins();
}

TEST_F(Payment, WhatTheShopPromisesIsGiven) {
  const auto mostStamina = [] {
    return VipProcess::offerOf(VipProcess::ShopItem::Stamina)->get("TotalBuyCount");
  };
  EXPECT_EQ(mostStamina(), 10);
  // The first purchase gives 300 and the promised 300 more, 600 in all. The second adds 300 and
  // only 30, which makes 930.
  for (auto [promise, inAll] : {std::pair("另赠300钻石", 600), {"另赠30钻石", 930}}) {
    openShop();
    EXPECT_EQ(Finger::textOf("txtRemark_CellProduct", 1), promise);
    player.picture("WndPay");
    player.tap("btnBuy_CellProduct", 1);
    player.agree();
    EXPECT_EQ(gained(), inAll);
    player.closeWindows();
  }
  EXPECT_EQ(mostStamina(), 12) << "with VIP 2";

  player.tapMenu("VIP1");
  player.picture("WndPay_vip");
  EXPECT_FALSE(GlobalData.m_tIsNew->get("bNewShowFirstCharge").truthy());
  player.tap("btnGifts_WndPay");
  player.picture("WndVipRecharge");
  player.tap("btnTake_WndVipRecharge");
  player.logInAgain();
  // The gift of level 1 has been taken, so the latest request must be about level 2.
  EXPECT_EQ(player.server.received(ACTIVITIES_GetVipActivitiesInfo).back()->get("nVipActivitiesLevel"), 2)
      << "the town offers the gift that still waits";
}

TEST_F(Payment, TheRequestIsLost) {
  order();
  player.server.setSilent(true);
  charge();
  // The order is on disk as soon as the SDK has answered, without waiting for the server, so a
  // program killed here still finds it.
  EXPECT_EQ(ordersOnDisk(), 1);
  player.run(0.5);
  player.server.setSilent(false);
  EXPECT_EQ(gained(), 0);
  expectPaidOnceAfterLogins();
}

TEST_F(Payment, TheConfirmationIsLost) {
  order();
  // With replies 5 seconds late, the server has paid after half a second but the game does not
  // know it yet: the diamonds are there and the order is still on file. The cut then loses the
  // reply, and the logins must clear the order without a second payment.
  player.server.setDelay(5);
  charge();
  player.run(0.5);
  EXPECT_EQ(gained(), bought);
  EXPECT_EQ(ordersOnDisk(), 1);
  player.server.cut();
  player.server.setDelay(0);
  expectPaidOnceAfterLogins();
}

TEST_F(Payment, TheConnectionGoesTwiceBeforeTheConfirmation) {
  order();
  // Each cut comes after 2.5 seconds, so a reply that takes 3 cannot arrive before it.
  player.server.setDelay(3);
  charge();
  for (int loss = 0; loss < 2; ++loss) {
    player.run(2.5);
    player.server.cut();
    player.run(1);
    player.agree();
  }
  player.run(8);
  // agree() returns the text of the box, here that 60 diamonds were bought.
  EXPECT_EQ(player.agree(), "成功购买60钻石");
  EXPECT_EQ(ordersOnDisk(), 0) << "without a login";
  expectPaidOnceAfterLogins();
}

TEST_F(Payment, TheConnectionIsGoneWhenTheSdkAnswers) {
  order();
  player.server.cut();
  player.run(0.2);
  charge();
  player.run(5);
  // Checked before the logins below, so the order must have gone out once the connection was back.
  EXPECT_EQ(gained(), bought);
  expectPaidOnceAfterLogins();
}

TEST_F(Payment, TheSdkAnswersOnTheWayToTheLogin) {
  order();
  PopUp::unattended = true;
  GlobalFunc::returnSceneLogin();
  charge();
  ASSERT_TRUE(player.runUntil([&] { return gained() > 0; }, 30)) << player.state();
  expectPaidOnceAfterLogins();
}

TEST_F(Payment, AnOddChatCacheHoldsUpNoOrder) {
  const auto& errors = expectErrors();
  order();
  PopUp::unattended = true;
  GlobalFunc::returnSceneLogin();
  // A chat line that is text and not a table raises the one error expected below, and the order
  // must be paid all the same.
  GlobalFunc::writeFile(table({{"m_tWorldChat", list({"no line"})}}), "ChatInfo");
  charge();
  EXPECT_TRUE(player.runUntil([&] { return gained() > 0; }, 30)) << player.state();
  EXPECT_EQ(errors.size(), 1u);
}

TEST_F(Payment, TheSdkAnswersWhileAnotherRolePlays) {
  order();
  player.playAs("bert");
  player.logInAgain();
  charge();
  player.run(1);
  // The order belongs to anna, so nothing may be sent while bert plays. The file read here shows
  // no order either, yet she is paid once she is back.
  EXPECT_TRUE(player.server.received(PURCHASE_CheckProductInfo).empty());
  EXPECT_EQ(ordersOnDisk(), 0);
  player.playAs("anna");
  expectPaidOnceAfterLogins();
}

TEST_F(Payment, AnOddOrderInTheFileHoldsUpNoOtherAndStaysThere) {
  const auto odd = [](const char* number) {  // without its channel, as an older version may have written it
    return table({{"m_sOrderNum", number}, {"m_nProductId", 1}, {"m_nPlayerId", 1}, {"m_sKey", "0"}});
  };
  // Three kinds of damage: a record with a field missing, a text in place of a record, and an
  // empty record.
  const auto orders = table({{"1-1", odd("1-1")}, {"1-2", "no order"}, {"1-3", table()}});
  GlobalFunc::writeFile(table({{"m_tProductPayOrderList", orders}}), "PayInfo");
  player.logInAgain();
  order();
  charge();
  player.run(1);
  EXPECT_EQ(gained(), bought);
  for (int login = 0; login < 2; ++login) player.logInAgain();
  EXPECT_EQ(gained(), bought);
  // These are the three odd entries; the good order has been paid and has left the file.
  EXPECT_EQ(ordersOnDisk(), 3);
}

TEST_F(Payment, SeveralAnswersPayAndCountOnceAndNoKeyIsLogged) {
  order();
  GlobalFunc::setSpecialPrint(true);
  testing::internal::CaptureStderr();
  // An unreadable answer must not use up the order, and the second of two equal answers must
  // neither pay nor be counted again.
  answerAs(PracticeSDK::name, "startPurchase", "nonsense");
  charge();
  charge();
  player.run(1);
  const std::string log = testing::internal::GetCapturedStderr();
  GlobalFunc::setSpecialPrint(false);
  // An empty log would let the search for the key pass for nothing.
  EXPECT_NE(log, "");
  EXPECT_EQ(log.find(key), log.npos);
  EXPECT_EQ(gained(), bought);
  EXPECT_EQ(callsTo("UmengStatisticInterface", "pay"), "pay(6, 1001, 60) ");
}

TEST_F(Payment, AKeyThatWasNotIssuedForTheOrderPaysNothing) {
  order();
  // One key that was never issued, one issued for another order, and one for this order but with 2
  // in place of product 1.
  for (const std::string& wrong :
       {std::string("00ff"), PracticeSDK::issueKey("1-9", 1), PracticeSDK::issueKey(number, 2)}) {
    key = wrong;
    charge();
    player.run(1);
  }
  EXPECT_EQ(gained(), 0);
  EXPECT_EQ(callsTo("UmengStatisticInterface", "pay"), "");
  openShop();  // a new list of products keeps the order
  // Written out here so that the count on disk shows what memory still holds.
  PayProcess::writePayFile();
  EXPECT_EQ(ordersOnDisk(), 1);
}

TEST_F(Payment, TheAppStoreNamesItsOwnPrices) {
  runOn(GlobalDefine::Platform::PLATFORM_IOS);
  player.server.setReply(PURCHASE_GetProductListOk, table({{"nPayType", 0}}));
  openShop();
  EXPECT_EQ(Finger::textOf("txtPrice_CellProduct"), "¥6");
  EXPECT_EQ(playerRecord("PlayerPay").get("UpdateTime"), playerRecord("PlayerPay").get("TmpUpdateTime"));
}

TEST_F(Payment, BillingBySmsGetsItsCodesAndMayBeClosed) {
  player.server.setReply(PURCHASE_GetProductListOk, table({{"nPayType", 1}}));
  GlobalData.m_tSysSetUp->set("nOpenSMSCode", 0);
  openShop();
  // The codes are asked for when the shop opens, before a product is chosen.
  EXPECT_EQ(parseJson(lastAsked(PracticeSDK::name, "accountOthers"))["params"]["1"], "sms.1");
  // With nOpenSMSCode at 0 the tap must end before the SDK is asked to start a purchase.
  player.tap("btnBuy_CellProduct");
  EXPECT_EQ(lastAsked(PracticeSDK::name, "startPurchase"), "(not asked)");
}

TEST(SmsLimit, PaymentsInQuickSuccessionAreLockedOut) {
  for (auto [name, value] :
       {std::pair("nOpenSMSCode", 1), {"nSMSWeights", 60}, {"nSMSTime", 180}, {"nSMSGold", 500}})
    GlobalData.m_tSysSetUp->set(name, value);
  EXPECT_EQ(PayProcess::chkPayAndRecord(9999), std::nullopt);  // another carrier
  // Up to here even 9999 passes. From here on the limits apply, and as nSMSLockTime is not set
  // yet, even 1 is refused.
  GlobalData.m_tDeviceInfo.nCardType = 2;
  EXPECT_EQ(PayProcess::chkPayAndRecord(1), LangMgr::get("PAY_CANNOTPAY"));  // a limit is missing
  GlobalData.m_tSysSetUp->set("nSMSLockTime", 3600);
  for (int payment = 0; payment < 3; ++payment) {
    EXPECT_EQ(PayProcess::chkPayAndRecord(100), std::nullopt);
    // Takes no amount: it counts the payment that the check just before it recorded, so the two
    // must be called in this order.
    PayProcess::doPaySuc();
    Clock::advance(10);
  }
  // The sum fades with time: of 300, about 33.3 are gone in the 20 seconds between the first
  // payment and the third.
  EXPECT_NEAR(GlobalFunc::readFile("LastPayInfo")["nSumGold"].number(), 266.7, 0.1);
  EXPECT_EQ(PayProcess::chkPayAndRecord(100), LangMgr::format("PAY_LIMIT", 60));
  // The lock of 3600 seconds runs from the last payment, not from the refusal. The 10 seconds of
  // the loop and these 970 leave 2620, shown as 44 minutes; after another 2620 it is over.
  Clock::advance(970);
  // Reads the saved state again, so the lock must outlast a restart.
  PayProcess::readLastPayInfoFile();
  EXPECT_EQ(PayProcess::chkPayAndRecord(1), LangMgr::format("PAY_LIMIT", 44));
  Clock::advance(2620);
  EXPECT_EQ(PayProcess::chkPayAndRecord(100), std::nullopt);

  EXPECT_NE(PayProcess::chkPayAndRecord(9999), std::nullopt);
  // Measured by the date alone, the new lock would now last a month longer.
  Clock::shiftDate(-30.0 * 24 * 60 * 60);
  EXPECT_EQ(PayProcess::chkPayAndRecord(100), std::nullopt) << "the lock ends though the date was set back";
}
}  // namespace
