/*
 * Tests how SDKs are read from the configuration, bound to the game and used for login and
 * payment. A test first lists the SDKs or the channel's flags, then acts through SDK_Util or
 * SDKManager, and finally answers in the SDK's place and looks at what reached the bridge and the
 * callbacks. The first cases work on these classes alone. The Phone cases play the whole way from
 * login to town, with a practice SDK on one side and a server on the other.
 */
#include <gtest/gtest.h>

#include "Global/Device/PlatformCheck.h"
#include "Global/Net/NetGlobalData.h"
#include "Protocol/Login/LoginProcess.h"
#include "SDK/SDK_Util.h"
#include "platform/io/scripts.h"
#include "server/PracticeSDK.h"
#include "tests/support/files.h"
#include "tests/support/play.h"
#include "tests/support/scene.h"
#include "tests/support/sdk.h"

namespace {
using namespace GlobalDefine::Platform;
using Names = std::vector<std::string>;

// The callback keeps a reference to heard, so that string must outlive it, while who is copied.
// Each answer is appended after its name, so " pay" answered with "1" adds " pay1", and one string
// shows who was called, how often and in which order.
Callback noteIn(std::string& heard, const std::string& who) {
  return callback([&heard, who](std::string_view answer) { heard.append(who).append(answer); });
}

TEST(SDKConf, AnSdkNeedsItsEntryAndAnAdapter) {
  // The type is matched with its case, so "Passport" is passed over, and so is the bare 5, which
  // is no object. Both entries named B count, as duplicates are kept.
  listSDKs(R"({"SDKType": "Passport", "SDKName": "A"}, 5,
              {"SDKType": "passport", "SDKName": "B", "appKey": "k", "SDKOtherConfig": {"x": true, "y": "true"}},
              {"SDKType": "passport", "SDKName": "B"})");
  EXPECT_EQ(SDK_Util::getSDKsByTypeFromConfigFile("passport"), (Names{"B", "B"}));
  // C has no entry, so creation ends before the adapter manager is asked, which the empty call log
  // proves.
  EXPECT_FALSE(SDK_Passport::create("C"));
  EXPECT_EQ(callsTo("JuxPlAdapterManager"), "");

  Ref<SDK_Passport> sdk = SDK_Util::start<SDK_Passport>("B");
  // A switch is on when its value is the text "true"; the JSON boolean of x does not count.
  EXPECT_FALSE(sdk->isOn("x"));
  EXPECT_TRUE(sdk->isOn("y"));
  EXPECT_EQ(parseJson(lastAsked("B", "initSDK"))["appKey"], "k");
  // Dropping the last reference must take the adapter out of the manager as well.
  sdk = nullptr;
  EXPECT_FALSE(JuxPlAdapterManager::find("B"));

  // B still has its entry here, so it is the refused adapter alone that makes the creation fail.
  Bridge::answer("JuxPlAdapterManager", "createAdapter", false);
  EXPECT_FALSE(SDK_Passport::create("B"));
  putFile("SDK.conf", "{damaged");
  EXPECT_EQ(SDK_Util::getSDKsByTypeFromConfigFile("passport"), Names{});
}

TEST(SDKManager, BindsOnlyOnAPhoneAndWhileSwitchedOn) {
  listChannel({"isChannelLogin"}, R"({"SDKVersion": "2.5"})");
  int loaded = 0;
  HXResourceManager::addModule("sdk/Channel", callback([&] { ++loaded; }));
  putFile("sdk_scp.list", R"(["sdk/Channel"])");
  // Four calls of init follow in this test, and one load of the script is expected: not before the
  // platform is a phone, not while the switch is off, and not again once bound.
  SDKManager::init();
  runOn(PLATFORM_IOS);
  SDKManager::setSwitch(false);
  SDKManager::init();
  EXPECT_EQ(SDKManager::getChannelId(), 0);
  EXPECT_EQ(SDKManager::getConfigValue("SDKVersion"), "");

  SDKManager::setSwitch(true);
  // Switching on binds nothing by itself; a login is refused until init has run again.
  EXPECT_FALSE(SDKManager::Login({}));
  for (int twice = 0; twice < 2; ++twice) SDKManager::init();
  EXPECT_EQ(loaded, 1);
  EXPECT_EQ(SDKManager::getChannelId(), 77);
  EXPECT_EQ(SDKManager::getConfigValue("SDKVersion"), "2.5");
  // The channel was listed with the login flag alone, so user data is not passed on to it.
  SDKManager::CollectUserData("{}");
  EXPECT_EQ(lastAsked("Channel", "accountOthers"), "(not asked)");
  // Switching off after the binding stops the calls, yet the game still knows that its login
  // belongs to a channel.
  SDKManager::setSwitch(false);
  EXPECT_FALSE(SDKManager::Logout({}));
  EXPECT_TRUE(SDKManager::getIsUseThridLogin());
}

TEST(SDKManager, ALoginIsAnsweredOnceAndAPurchaseEachTimeToItsOwnBuyer) {
  bindChannel({"isFixIOS8inputerror"});
  std::string heard;
  SDKManager::Login(noteIn(heard, " first"));
  // The second login replaces the callback of the first. Answer "1" uses that callback up, so "2"
  // reaches nobody.
  SDKManager::Login(noteIn(heard, " second"));
  EXPECT_FALSE(KEngine::isAnimating());
  for (const char* answer : {"1", "2"}) answerAs("Channel", "login", answer);
  EXPECT_TRUE(KEngine::isAnimating());
  SDKManager::doPay("{}", noteIn(heard, " pay"));
  EXPECT_FALSE(KEngine::isAnimating());
  for (const char* answer : {"1", "2"}) answerAs("Channel", "startPurchase", answer);
  EXPECT_TRUE(KEngine::isAnimating());
  // The callback of the first purchase is kept from its bridge call, to be called after the next
  // purchase has begun. Its "late" must go to " pay" and not to " next".
  const Value first = Bridge::lastCall("Channel", "startPurchase")->args->get(1);
  SDKManager::doPay("{}", noteIn(heard, " next"));
  first.function()("late");
  EXPECT_EQ(heard, " second1 pay1 pay2 paylate");
}

TEST(SDKManager, ChangesOfAccountLeadBackToTheLoginOnce) {
  bindChannel({"isReaLogin"});
  showScene("SceneTown");
  int returns = 0;
  NamedFunctions::replace("GlobalFunc:returnSceneLogin", callback([&] { ++returns; }));
  SDKManager::Login({});
  for (int change = 0; change < 2; ++change) {
    // The two logins carry accounts "0" and "1" under one uuId, so the second is a change of
    // account.
    answerAs("Channel", "login", R"({"uuId": "1", "accountId": ")" + std::to_string(change) + "\"}");
    for (int frame = 0; frame < 4; ++frame) Director::frame(0.1);
  }
  EXPECT_EQ(returns, 0);
  // The return is delayed: nothing has happened 0.8 seconds in, and two seconds later both answers
  // have led to a single return.
  for (int frame = 0; frame < 20; ++frame) Director::frame(0.1);
  EXPECT_EQ(returns, 1);
}

TEST(SDKManager, OrderSerialsArePaddedBeforeTheAddress) {
  EXPECT_EQ(SDKManager::getOrderSerial(7, "host", 80).size(), 28u);
  bindChannel({"isPPSDKPurchase"});
  const std::string serial = SDKManager::getOrderSerial(7, "host", 80);
  EXPECT_TRUE(serial.starts_with("7-1700000000-")) << serial;
  // The first 28 characters are the serial with its padding, so positions 26 and 27 are still
  // zeros and the address starts at 28.
  EXPECT_EQ(serial.substr(26), "00-host-80");
}

class Phone : public testing::Test {
 protected:
  Phone() {
    runOn(PLATFORM_ANDROID);
    PracticeSDK::install();
  }
  static bool reachesTown(Play& play) {
    return play.runUntil([&] { return play.isInTown(); }, 30).has_value();
  }
};

TEST_F(Phone, SignsInThroughTheChannelAndAgainAfterItsLogout) {
  Play play;
  ASSERT_TRUE(reachesTown(play)) << play.state();
  EXPECT_EQ(play.server.received(ProtocolDefine::ACCOUNT_ChannelLogin).size(), 1u);
  EXPECT_NE(callsTo(PracticeSDK::name).find(R"("roleName":"anna")"), std::string::npos);
  GlobalFunc::getNeedIndulge({}, nil);
  play.run(0.1);
  EXPECT_TRUE(GlobalData.m_bNotNeedIndulge);  // the SDK has called him an adult

  // The next account is chosen before the logout, because the game asks the SDK for a login again
  // soon after it.
  play.playAs("bert");
  PracticeSDK::logOut();
  // Gives the game time to leave the town; otherwise the old session could satisfy reachesTown at
  // once.
  play.run(1);
  ASSERT_TRUE(reachesTown(play)) << play.state();
  EXPECT_EQ(playerRecord("PlayerInfoBase").get("PlayerName"), "bert");
}

TEST_F(Phone, WhoeverHasLoggedOutInTheChannelMustSignInThereAgain) {
  Play play;
  ASSERT_TRUE(reachesTown(play)) << play.state();
  Bridge::answer(PracticeSDK::name, "login", nil);
  Bridge::answerLater(PracticeSDK::name, "login", R"({"Return":"fail"})");
  PracticeSDK::logOut();
  play.run(10);  // he taps on "start" again and again
  EXPECT_TRUE(GlobalFunc::isSceneRunning("SceneLogin"));
  // Setting up the network data anew must not bring back the authorisation that the logout has
  // dropped.
  NetGlobalData.setGlobalA();
  EXPECT_FALSE(NetGlobalData.m_tThirdAuthorizeInfo->has("uuId")) << "nor after a new start";
}

TEST_F(Phone, ARefusedLoginStaysBeforeTheDoor) {
  Play play;
  // The name is taken on the server under another password first, so the login that the game sends
  // by itself is refused.
  play.server.accounts().signIn("anna", "another password");
  ASSERT_TRUE(play.runUntil([] { return GlobalFunc::isSceneRunning("SceneLogin"); }, 20));
  play.run(1.5);
  EXPECT_TRUE(GlobalFunc::isSceneRunning("SceneLogin"));
  EXPECT_TRUE(play.server.received().empty());
}
}  // namespace
