/*
 * Tests the managers for passport, statistics, push and social SDKs against scripted channels. The
 * flags of the configuration decide what a manager does, and the log of bridge calls shows what it
 * did. A payment passes through several replies, first the address and then, if the flags ask for
 * it, a serial number, before the SDK hears of it. The social manager likewise holds back a share
 * until its SDK has signed the player in.
 */
#include <gtest/gtest.h>

#include "SDK/PassportSdkManager.h"
#include "SDK/SNSSdkManager.h"
#include "core/registry.h"
#include "tests/support/files.h"
#include "tests/support/player.h"
#include "tests/support/sdk.h"

namespace {
constexpr std::string_view processor = "ProtocolProcessorRecharge";

// The bridge is reset first, so its log begins with this manager. The channel must be listed
// before initSdk, which chooses the SDK from that list. Answers are scripted after this call for
// the same reason.
PassportSdkManager managerWith(std::initializer_list<const char*> flags, const std::string& more = "{}") {
  Bridge::reset();
  listChannel(flags, more);
  PassportSdkManager manager;
  manager.initSdk();
  return manager;
}

TEST(PassportSdkManager, TheFlagsChooseTheRoadOfPayment) {
  logIn();
  putFile("project.conf", "<c><Payment>OwnPage</Payment></c>");
  NamedFunctions::replace("OwnPage:showRechargePage", callback([] { Bridge::call("OwnPage", "show"); }));
  // Gives the name of the last bridge call as the road taken, so each road needs the fresh log
  // that managerWith leaves.
  auto road = [](std::initializer_list<const char*> flags, const char* pageOfSdk, bool isRegistered) {
    PassportSdkManager manager = managerWith(flags);
    NamedFunctions::replace("SceneLogin:isRegistered", callback([=] { return isRegistered; }));
    Bridge::answer("Channel", "getPayMentFromSDK", pageOfSdk);
    manager.gotoPaymentPage(1);
    return Bridge::calls().back().method;
  };
  // With no flag set, the page named under Payment in project.conf is shown.
  EXPECT_EQ(road({}, "", false), "show");
  EXPECT_EQ(road({"getPayMentFromSDK"}, "WndRechargeAndroid", true), "addWindow");
  EXPECT_EQ(road({"getPayMentFromSDK"}, "WndPay", true), "send_PURCHASE_GetCallBackUri");  // it is no page
  EXPECT_EQ(road({"isChannelPurchase"}, "", true), "send_PURCHASE_GetCallBackUri");
  // A player who has not registered gets a tip instead of the payment; the same flags let a
  // registered one go on to the request for the address.
  EXPECT_EQ(road({"isFreeRegist", "isNotNeedShowPage"}, "", false), "showTipBox");
  EXPECT_EQ(road({"isFreeRegist", "isNotNeedShowPage"}, "", true), "send_PURCHASE_GetCallBackUri");
  // One box and not six, because the log holds the calls of the last road alone.
  EXPECT_EQ(callsTo("MsgBoxManager"), "showLoadingBox(3) ");
}

TEST(PassportSdkManager, APaymentWaitsForAddressAndSerial) {
  logIn();
  PassportSdkManager manager = managerWith({"isReceiveSerialNum", "isPPSDKPurchase"});
  // The second value is left out on purpose. The list sent to the SDK ends at that gap, so
  // m_sExtern3 does not appear in it.
  for (const char* set : {"m_sExtern1", "m_sExtern3"}) Bridge::answer("IPDConnector", set, set);
  std::string result;
  manager.doPay(R"({"rate": "10", "playerName": ""})",
                callback([&](std::string_view text) { result = text; }));
  // The address sets off the request for the serial number, and the purchase must still wait for
  // that reply.
  manager.getCallBackUrlOk("host", "80");
  EXPECT_EQ(callsTo(processor),
            "send_PURCHASE_GetCallBackUri() send_PURCHASE_RequestSmsCodeSerialid(6, 0, 1001, 77) ");
  EXPECT_EQ(lastAsked("Channel", "startPurchase"), "(not asked)");

  manager.GetSerialNumOk(5);
  const Value sent = parseJson(lastAsked("Channel", "startPurchase"));
  // The order id is checked by its end and then removed, so the remaining fields can be compared
  // as one exact text. The empty playerName has been filled with the player's own.
  EXPECT_EQ(sent["orderid"].text().substr(28), "-host-80");
  sent.table().remove("orderid");
  EXPECT_EQ(toJson(sent),
            R"({"rate":"10","playerName":"Ann","ip":"host","port":"80","Description":"host,80","serialno":5,)"
            R"("playerId":"7","playerLevel":"12","serverCode":"","ipdExtern":["m_sExtern1"]})");
  answerAs("Channel", "startPurchase", "paid");
  EXPECT_EQ(result, "paid");

  // The SDK disappears before the address arrives. The buyer must still get an answer, here nil,
  // or he would wait for ever.
  manager.setCurSdkObj(nullptr);
  manager.doPayWithPrice(6, "", "", callback([&](const Value& text) { result = text.toText(); }));
  manager.getCallBackUrlOk("host", "80");
  EXPECT_EQ(result, "nil");
}

TEST(PassportSdkManager, TheSdksProductsReachTheShop) {
  using PassportDefaultCallback::purchaseOthersCallback;
  const auto products = table();
  // Product b has no price and is dropped. The configuration has one discount, so a gets 9 and c,
  // the second one left, falls back to 0.
  purchaseOthersCallback(managerWith({"isProductListWithSDK"}, R"({"ProductDiscount": [{"Discount": 9}]})"),
                         *products,
                         R"([{"productIdentifier": "a", "price": "6"}, {"productIdentifier": "b"},
                             {"productIdentifier": "c", "price": "30"}])");
  EXPECT_EQ(toJson(products->get("ids")) + toJson(products->get("discount")), R"(["a","c"][9,0])");
  EXPECT_EQ(callsTo("WndRecharge"), "");

  // The table still holds the ids a and c from above. The price of a comes from the configuration
  // as 1币, while that of c is replaced by the SDK's own text.
  const auto local = managerWith({"isProductListWithLocal"}, R"({"ProductPrices": [{"price": 1}]})");
  Bridge::answer("GlobalGame", "bIsLoadInIsland", false);
  purchaseOthersCallback(local, *products, R"([{"ProductId": "c", "ProductPrice": "$5"}])");
  EXPECT_EQ(toJson(products->get("productPrice")), R"(["1币","$5"])");
  EXPECT_EQ(callsTo("WndRecharge"), "getProductIdListFromAppStoreOk() ");
}

TEST(SingleSdkManager, EachTakesTheFirstOfItsKind) {
  listSDKs(R"({"SDKType": "DS", "SDKName": "Counter"}, {"SDKType": "DS", "SDKName": "Other"})");
  DSSdkManager statistics;
  // A level set before initSdk has no SDK to go to and is lost, not kept for later.
  statistics.setLevel("1");
  statistics.initSdk();
  statistics.setLevel("2");
  EXPECT_EQ(callsTo("Counter", "setLevel"), "setLevel(2) ");
  PushSdkManager push;
  push.initSdk();
  EXPECT_FALSE(push.getCurSdkObj());
}

TEST(SNSSdkManager, TheLastShareWaitsForItsOwnSdk) {
  listSDKs(R"({"SDKType": "SNS", "SDKName": "A"}, {"SDKType": "SNS", "SDKName": "B"})");
  const auto social = make<SNSSdkManager>();
  // No SDK has been started yet, so this share is dropped and the login state is unknown, which is
  // neither yes nor no.
  social->sdkShare("A", {"too early"});
  EXPECT_EQ(social->ifLogin("A"), std::nullopt);
  // A waiting share is replaced by the next one, so "first" is never sent.
  for (const char* text : {"first", "second"}) social->share("A", "anna", {text});
  EXPECT_EQ(social->ifInit("A"), false);

  // None of these three answers may release the share: a login at another SDK, a token that has
  // expired, and a failed login.
  social->login("B", "anna");
  answerAs("B", "login", R"({"return": "success"})");
  answerAs("A", "getTokenInfo", R"({"ifLogin": "yes", "ifExpire": "yes"})");
  answerAs("A", "login", R"({"return": "fail"})");
  EXPECT_EQ(callsTo("A", "share") + callsTo("B", "share"), "");

  // The second success finds nothing waiting and must not share again. From now on the player is
  // signed in, so "third" goes out at once.
  for (int twice = 0; twice < 2; ++twice) answerAs("A", "login", R"({"return": "success"})");
  EXPECT_EQ(callsTo("A", "share"), R"(share({"content":"second","picPath":"","picUrl":""}) )");
  social->share("A", "anna", {"third"});
  EXPECT_EQ(parseJson(lastAsked("A", "share"))["content"], "third");
}
}  // namespace
