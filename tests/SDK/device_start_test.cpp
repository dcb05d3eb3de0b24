/*
 * Checks what the game decides from the device, the build settings and the SDK's answers, both at
 * start and later. A test first prepares the platform, stored settings, configuration files or
 * bridge answers, then runs GlobalData.init() or a single function. The result is read from
 * GlobalData or from the recorded calls to the platform bridges, so the preparation has to come
 * first.
 */
#include "SDK/DeviceStart.h"

#include <gtest/gtest.h>

#include "Global/Config/Config.h"
#include "Global/Device/PlatformCheck.h"
#include "Global/State/GlobalData.h"
#include "Global/State/GlobalDefine.h"
#include "SDK/ThridSwitch.h"
#include "core/registry.h"
#include "platform/device/bridges.h"
#include "platform/device/utility.h"
#include "platform/io/settings.h"
#include "platform/ui/uisystem.h"
#include "tests/support/controller.h"
#include "tests/support/files.h"

namespace Platform = GlobalDefine::Platform;

namespace {

// Replaces the whole project configuration, so a test names all the keys it needs in one call.
void build(const std::string& keys) { putFile("project.conf", "<c>" + keys + "</c>"); }

// Gives argument 1 of the latest call, or nil if the method was not called. A comparison with
// false therefore also fails when the call is absent.
Value lastArgument(std::string_view bridge, std::string_view method) {
  const Bridge::Call* call = Bridge::lastCall(bridge, method);
  return call ? call->args->get(1) : nil;
}

TEST(DeviceStart, TexturesFollowTheMemory) {
  struct Case {
    double megabytes;
    bool pool, small;
  };
  HXUISystem::setPlatformInfo(Platform::PLATFORM_ANDROID);
  // The limits are 600 and 1200 megabytes, and both values themselves count as ordinary: 599
  // shrinks the textures, 1201 turns the buffer pool on, and in between neither happens.
  for (const Case& c :
       {Case{599, false, true}, {600, false, false}, {1200, false, false}, {1201, true, false}}) {
    // The calls of the previous case would otherwise still be found by lastCall().
    Bridge::reset();
    // The setting is in bytes, hence the two factors of 1024.
    Settings::set("deviceMemory", c.megabytes * 1024 * 1024);
    GlobalData.init();
    EXPECT_EQ(Bridge::lastCall("KEngine", "setUseImageBufferPool") != nullptr, c.pool) << c.megabytes;
    EXPECT_EQ(Bridge::lastCall("HXUISystem", "setTextureScaleFactor") != nullptr, c.small) << c.megabytes;
    EXPECT_EQ(GlobalFunc::IsNeedSetRGBA4444(), c.small) << c.megabytes;
  }
}

TEST(DeviceStart, AnOldPhoneGoesWithoutMessaging) {
  HXUISystem::setPlatformInfo(Platform::PLATFORM_IOS);
  Bridge::answer("IosToolInterface", "getIDFA", "");
  Bridge::answer("IosToolInterface", "getSysVersion", "5.1.1");
  // The device id in GlobalData is expected to come from this stored setting.
  Settings::set("deviceId", "udid");
  GlobalData.init();
  EXPECT_EQ(GlobalData.m_tDeviceInfo.sUDId, "udid");
  EXPECT_EQ(GlobalData.m_tDeviceInfo.sDeviceType, "iOS");
  // On system version 5.1.1 messaging is switched off, but its bridge is still initialised.
  EXPECT_EQ(lastArgument("JuxQinJiaIMInterface", "setSwitch"), Value(false));
  EXPECT_TRUE(Bridge::lastCall("JuxQinJiaIMInterface", "init"));
}

TEST(DeviceStart, ThePublishersEditionStartsItsTracking) {
  HXUISystem::setPlatformInfo(Platform::PLATFORM_IOS);
  // The build and the installed version name the same channel, 1230, which also forms the end of
  // the tracking key below.
  build("<isAppstroe>1</isAppstroe><ChannelId>1230</ChannelId>");
  putFile("InstallVersion.xml", R"(<v channelid="1230"/>)");
  Settings::set("talkingDataKey", "common");
  // The key for this platform and channel takes precedence over the common one, so init must
  // receive "own".
  Settings::set("talkingDataKey_iOS_1230", "own");
  GlobalData.init();
  EXPECT_TRUE(GlobalData.m_bIsAppstoeSDK);
  EXPECT_EQ(lastArgument("TalkingDataStatisticInterface", "init"), Value("own"));
}

TEST(ThridSwitch, SwitchesDependOnThePlatform) {
  auto isOpen = [](int platform, std::string_view bridge) {
    // The platform is read at each call, so changing this field is enough and no new start is
    // needed.
    GlobalData.m_tDeviceInfo.nPlatform = platform;
    return ThridSwitch::getSwitch(bridge);
  };
  EXPECT_FALSE(isOpen(Platform::PLATFORM_IOS, "JuxFixedScreenSizeInterface"));
  EXPECT_TRUE(isOpen(Platform::PLATFORM_ANDROID, "JuxFixedScreenSizeInterface"));
  EXPECT_TRUE(isOpen(Platform::PLATFORM_IOS, "JuxWebView"));
  EXPECT_FALSE(isOpen(Platform::PLATFORM_WIN32, "JuxWebView"));
}

TEST(PlatformCheck, ServerAndBuildDecideOnThePlayTimeRule) {
  build("<NeedIndulge>2</NeedIndulge>");
  EXPECT_EQ(GlobalFunc::chkNeedIndulge(), "2");
  bool told = false;
  // The value passed along, 7, comes back through the callback before the call returns.
  GlobalFunc::getNeedIndulge(callback([&](const Value& data) { told = data == Value(7); }), 7);
  EXPECT_TRUE(told);
  // The server's false overrules the 2 of the build.
  GlobalData.m_tSysSetUp->set("bNeedIndulge", false);
  EXPECT_FALSE(GlobalFunc::chkNeedIndulge());
}

TEST(PlatformCheck, TheSdkKnowsTheAge) {
  std::vector<std::string> asked;
  Callback answer;
  // Requests are only noted and the callback is kept, so the test can give the SDK's answers
  // itself, one after another. A request without a callback leaves the earlier one in place.
  NamedFunctions::replace("SDKManager:accountOthers", callback([&](std::string_view json, Callback done) {
                            asked.emplace_back(json);
                            if (done) answer = done;
                          }));
  NamedFunctions::replace("SDKManager:getConfigValue",
                          callback([](const Value&) { return std::string("true"); }));
  int told = 0;
  GlobalFunc::getNeedIndulge(callback([&](const Value&) { ++told; }), nil);
  answer("no JSON");
  answer(R"({"status":1})");
  // Two answers have come in by now, one of them unreadable, and the caller must have been told
  // exactly once.
  EXPECT_EQ(told, 1);
  // Status "0" makes the game ask for registration and sets the flag, and a later "2" clears it
  // again.
  answer(R"({"status":"0"})");
  EXPECT_EQ(asked.back(), R"({"funcode":"doSdkRealNameRegister"})");
  EXPECT_TRUE(GlobalFunc::chkNeedIndulge360());
  answer(R"({"status":"2"})");
  EXPECT_FALSE(GlobalFunc::chkNeedIndulge360());
}

TEST(PlatformCheck, WebPagesLearnWhoAsks) {
  // Static because the opener stays installed after the test ends; a local string would be gone by
  // then.
  static std::string opened;
  PoktaCmUtil::setUrlOpener([](const std::string& page) {
    opened = page;
    return true;
  });
  GlobalData.m_tDeviceInfo.sDeviceType = "iOS";
  const std::string identity = "&appId=zorquel&version=1.0.0&device=iOS&channel=1001&language=zh-cn&area=CN";
  // The identity starts with its own "&", so an address without a query gets "?" in front and one
  // with a query is just extended.
  GlobalFunc::openUrl("http://a.cn/x");
  EXPECT_EQ(opened, "http://a.cn/x?" + identity);
  GlobalFunc::openUrl("https://a.cn/x?y=1");
  EXPECT_EQ(opened, "https://a.cn/x?y=1" + identity);
  // Emptied first, so that an opener which is not called can be told from one that repeats the
  // last page.
  opened.clear();
  GlobalFunc::openUrl("file:///etc/passwd");
  EXPECT_EQ(opened, "");
}

TEST(PlatformCheck, JsonTextsAreEscaped) {
  EXPECT_EQ(GlobalFunc::makeJson({{"a", "1"}, {"b", "say \"x\""}}), R"({"a":"1","b":"say \"x\""})");
  EXPECT_EQ(GlobalFunc::makeJson({}), "{}");
}

TEST(DeviceStart, AStoppedActivityIsInTheBackground) {
  HXUISystem::setPlatformInfo(Platform::PLATFORM_ANDROID);
  GlobalData.init();
  // The third argument is the callback handed to the platform; calling it here plays the part of
  // the stopped activity.
  Bridge::lastCall("ActivityCycleCallBack", "addCallBackToCycle")->args->get(3).function()("");
  EXPECT_TRUE(GlobalData.m_bIntoBackGround);
}

TEST(DeviceStart, AnInterruptionReachesTheBattle) {
  // Without a running controller the call has to return quietly; the same call then reaches the
  // battle once one has started.
  GlobalFunc::applicationWillResignActive();  // nothing runs yet
  auto battle = NotingController::start();
  GlobalFunc::applicationWillResignActive();
  EXPECT_TRUE(battle->isInterrupted);
}

}  // namespace
