#include "Global/Device/AudioMgr.h"

#include <gtest/gtest.h>

#include "Global/Net/NetGlobalData.h"
#include "Global/State/GlobalData.h"
#include "Global/State/GlobalDefine.h"
#include "core/error.h"
#include "core/registry.h"
#include "platform/device/audio.h"
#include "platform/io/settings.h"
#include "platform/ui/director.h"
#include "platform/ui/uisystem.h"
#include "tests/support/files.h"

namespace Platform = GlobalDefine::Platform;

namespace {

void runFor(double seconds) {
  for (double t = 0; t < seconds; t += 0.1) Director::frame(0.1);
}

TEST(AudioMgr, PlaysUnderTheSavedSwitches) {
  HXUISystem::setPlatformInfo(Platform::PLATFORM_ANDROID);
  AudioMgr::init();  // nothing saved: all on
  EXPECT_TRUE(AudioMgr::getIsMusicOpened());
  EXPECT_GT(AudioMgr::playEffectMusic("music/a.mp3", false).value_or(0), 0);
  EXPECT_FALSE(AudioMgr::playEffectMusicExcludePrice("music/a.mp3", false, true));
  AudioMgr::setEffectOpen(false);
  EXPECT_FALSE(AudioMgr::playEffectMusic("music/a.mp3", false));

  GlobalFunc::writeAudioConf();
  runFor(3);
  AudioMgr::setEffectOpen(true);
  GlobalFunc::readAudioConf();
  EXPECT_FALSE(AudioMgr::getIsEffectOpened());
  EXPECT_TRUE(AudioMgr::getIsMusicOpened());
}

TEST(AudioMgr, RepeatsAnEffect) {
  HXUISystem::setPlatformInfo(Platform::PLATFORM_ANDROID);
  AudioMgr::init();
  EXPECT_THROW(AudioMgr::playEffectMusicEx("music/a.mp3", 1, 0.5), ScriptError);
  AudioMgr::playEffectMusicEx("music/a.mp3", 3, 0.5);
  runFor(0.4);
  EXPECT_EQ(KScpAudio::playedEffects().size(), 1u);
  runFor(1);
  EXPECT_EQ(KScpAudio::playedEffects().size(), 3u);
}

TEST(AudioMgr, TheDevelopmentBuildIsSilent) {
  HXUISystem::setPlatformInfo(Platform::PLATFORM_WIN32);
  AudioMgr::init();
  AudioMgr::playBackGroudMusic("music/a.mp3", true);
  EXPECT_FALSE(AudioMgr::playEffectMusic("music/a.mp3", false));
  EXPECT_EQ(KScpAudio::currentMusic(), "");
}

TEST(PlayerSettings, DeviceAndBuildChooseTheFirstOnes) {
  struct Case {
    int platform;
    const char *model, *effect;
  };
  const Case cases[] = {
      {Platform::PLATFORM_IOS, "iPhone4,1", "NORMAL"},      {Platform::PLATFORM_IOS, "iPhone5,2", "SPEC"},
      {Platform::PLATFORM_IOS, "iPhone10,3", "SPEC"},       {Platform::PLATFORM_IOS, "iPad2,5", "NORMAL"},
      {Platform::PLATFORM_IOS, "iPad3,1", "SPEC"},          {Platform::PLATFORM_IOS, "iPod5,1", "SPEC"},
      {Platform::PLATFORM_IOS, "x86_64", "NORMAL"},         {Platform::PLATFORM_IOS, "iPhone", "NORMAL"},
      {Platform::PLATFORM_ANDROID, "iPhone10,3", "NORMAL"}, {Platform::PLATFORM_WIN32, "", "SPEC"}};
  putFile("project.conf", "<c><IsDefaultOpenManuShotMode>true</IsDefaultOpenManuShotMode></c>");
  for (const Case& c : cases) {
    GlobalData.m_tDeviceInfo.nPlatform = c.platform;
    Settings::set("deviceModel", c.model);
    GlobalFunc::readPlayerSysConf();
    EXPECT_EQ(GlobalData.m_tPlayerSysSetUp.sEffect, c.effect) << c.model;
    EXPECT_EQ(GlobalData.m_tPlayerSysSetUp.sShotMode, "MANU");
  }
}

TEST(PlayerSettings, TheFileReplacesThem) {
  GlobalData.m_tPlayerSysSetUp = {"AUTO", "SPEC", "NORMAL", "a@b.cn"};
  GlobalFunc::writePlayerSysConf();
  runFor(3);
  GlobalData.m_tPlayerSysSetUp = {};
  GlobalFunc::readPlayerSysConf();
  EXPECT_EQ(GlobalData.m_tPlayerSysSetUp.sEffect, "SPEC");
  EXPECT_EQ(GlobalData.m_tPlayerSysSetUp.sBindMail, "a@b.cn");
}

TEST(PlayerSettings, OwnAccountsLearnTheirMailAddress) {
  NamedFunctions::replace("LoginProcess:getAccountInfo", callback([](Callback done, const Value& account) {
                            bool known =
                                account["username"] == Value("me") && account["password"] == Value("secret");
                            done(known, "", table({{"email", "a@b.cn"}}));
                          }));
  NetGlobalData.m_tThirdAuthorizeInfo =
      table({{"thirdChannel", 7}, {"accountId", "me"}, {"accountPwd", "secret"}});
  GlobalFunc::readPlayerSysConf();
  EXPECT_EQ(GlobalData.m_tPlayerSysSetUp.sBindMail, "");
  NetGlobalData.m_tThirdAuthorizeInfo->set("thirdChannel", "1001");  // some sign-ins give it as a text
  GlobalFunc::readPlayerSysConf();
  EXPECT_EQ(GlobalData.m_tPlayerSysSetUp.sBindMail, "a@b.cn");
}

}  // namespace
