#include "SDK/DeviceStart.h"

#include <cmath>
#include <string>

#include "Global/Config/Config.h"
#include "Global/Debug/DebugUnit.h"
#include "Global/Device/PlatformCheck.h"
#include "Global/Net/NetGlobalData.h"
#include "Global/Save/SaveFile.h"
#include "Global/Scene/ArmatureManager.h"
#include "Global/Scene/Playing.h"
#include "Global/Scene/SceneSwitch.h"
#include "Global/State/GlobalData.h"
#include "Global/State/GlobalDefine.h"
#include "Global/Util/Timer.h"
#include "SDK/BrimlowAppStoreProcess.h"
#include "SDK/ThridSwitch.h"
#include "SDK/juxStatistic.h"
#include "core/registry.h"
#include "platform/device/bridges.h"
#include "platform/device/clock.h"
#include "platform/device/utility.h"
#include "platform/io/files.h"
#include "platform/ui/images.h"

namespace {

std::optional<double> memoryInMegabytes() {
  std::optional<double> bytes = HXDeviceInfo::getTotalMemory();
  return bytes ? std::optional(*bytes / 1024 / 1024) : std::nullopt;
}

bool isWeakPhoneImitated() { return GOLBLE_SWITCH::DEBUG_WIN32_FORCE_444 && GlobalFunc::isWin32(); }

/// Phones with much memory keep pictures, phones with little show them smaller.
void adaptTexturesToMemory() {
  std::optional<double> memory = memoryInMegabytes();
  if (!GlobalFunc::isAndroid() || ProjectCfg::isOn("useETC") || !memory) return;
  if (*memory > 1200) Bridge::call("KEngine", "setUseImageBufferPool", true);
  if (*memory >= 600) return;
  Bridge::call("HXUISystem", "setTextureScaleFactor", 0.5);
  for (std::string_view picture : GlobalDefine::tImageTextureFormat)
    Bridge::call("KEngine", "setTextureFormat", picture, "RGBA8888");
}

void identifyDevice(DeviceInfo& device) {
  if (GlobalFunc::isIOS()) device.sUDId = Bridge::call("IosToolInterface", "getIDFA").textOr("");
  if (device.sUDId.empty()) device.sUDId = PoktaCmUtil::GetUDID();
  device.sArea = PoktaCmUtil::getDeviceInfo();
  device.sDeviceType = GlobalData.getDevice();
  device.nCardType = GlobalData.getCardType();
}

void switchOn(std::string_view bridge) { Bridge::call(bridge, "setSwitch", true); }

/// Advertising and tracking of the publisher's own edition.
void switchOnPublisherEdition(std::string_view channel) {
  BrimlowAppStoreProcess::setSwitch(true);
  for (const char* bridge : {"InMobiInterface", "TalkingDataStatisticInterface", "GoogleTracking",
                             "ChartboostInterface", "AppCpaInterface"})
    switchOn(bridge);
  Bridge::callValues("TalkingDataStatisticInterface", "init", ThridSwitch::getTalkingDataStatisticPlatform());
  Bridge::call("AppCpaInterface", "initAppCpa", ThridSwitch::getTalkingDataAppCpaAppKey(), channel);
}

void switchBridges() {
  for (const char* bridge :
       {"UmengSocialInterface", "JuxLocalPushInterface", "JuxMediaPlayerInterface", "JuxWebView"})
    Bridge::call(bridge, "setSwitch", ThridSwitch::getSwitch(bridge));
  GlobalData.m_bIsAppstoeSDK = ProjectCfg::isOn("isAppstroe");
  if (!GlobalData.m_bIsAppstoeSDK) return;
  switchOn("GoogleMobileAds");
  std::string channel = ProjectCfg::getValue("ChannelId").toText();
  if (channel == "1230") switchOnPublisherEdition(channel);
}

void activityStopped() { GlobalFunc::applicationInBackGround(true); }

void registerForPushes() {
  if (GlobalFunc::isIOS()) {
    Bridge::call("SystemNotify", "createSystemNotify");
    Bridge::call("IosToolInterface", "init");
    Bridge::call("IosToolInterface", "openIosServerPush");
  } else if (GlobalFunc::isAndroid()) {
    Bridge::call("XGPushInterface", "registerDevice", "");
    Bridge::call("ActivityCycleCallBack", "addCallBackToCycle", "", "callbackOnStop",
                 callback<&activityStopped>());
  }
}

/// Instant messaging needs iOS 6.
void startMessaging() {
  if (ProjectCfg::isOn("CloseQinJiaChat")) {
    Bridge::call("JuxQinJiaIMInterface", "setSwitch", false);
    return;
  }
  if (GlobalFunc::isIOS()) {
    std::string version = Bridge::call("IosToolInterface", "getSysVersion").textOr("");
    Value major = Value(version.substr(0, version.find('.'))).toNumber();
    if (major.numberOr(6) < 6) Bridge::call("JuxQinJiaIMInterface", "setSwitch", false);
  }
  if (GlobalFunc::isIOS() || GlobalFunc::isAndroid())
    Bridge::call("JuxQinJiaIMInterface", "init", ThridSwitch::getQinJiaChatAppKey());
}

/// Twice, so that they stay when a change of scene releases them once.
void loadCommonPacks() {
  tlog("PListManager:loadTexturePackFile GlobalData:init");
  for (int pass = 0; pass < 2; ++pass) {
    PListManager::loadTexturePackFile("plist/shopitems", "shopitems");
    PListManager::loadTexturePackFile("plist/common/gun", "gun");
    PListManager::loadTexturePackFile("plist/common/button", "button");
    PListManager::loadTexturePackFile("plist/common/text", "textbutton");
    PListManager::loadTexturePackFile("plist/common/text", "textheadline");
    PListManager::loadTexturePackFile("plist/common/text", "textothers");
    PListManager::loadTexturePackFile("plist/common/salutation", "salutation");
    PListManager::loadTexturePackFile("plist/pve", "pve");
    PListManager::loadTexturePackFile("plist/battleeffects/effect/ef045", "ef045");
    PListManager::loadTexturePackFile("plist/particalopt", "effectBullet");
  }
}

}  // namespace

void GlobalDataTable::init() {
  tlog("GlobalData:init", KEngine::getWritablePath());
  adaptTexturesToMemory();
  if (GlobalFunc::IsNeedSetRGBA4444()) Bridge::call("KEngine", "setDefaultTextureFormat", "RGBA4444");
  if (isWeakPhoneImitated()) Bridge::call("KEngine", "setTextureAA", true);
  Bridge::call("KEngine", "setReaderMode", true);
  identifyDevice(m_tDeviceInfo);
  switchBridges();
  registerForPushes();
  startMessaging();
  Bridge::call("JuxLocalPushInterface", "init");
  Bridge::call("JuxLocalPushInterface", "cancelAll");
  juxStatistic::setAppVersion(Config::getServerData("version"));
  Bridge::call("ZQLibInterface", "openScpPPLib");
  Bridge::call("ScreenSwticherInterface", "screenAlwaysOn", false);
  setFailImage(Config::getIsDebugMode() ? "debugImg/blockTimeSmall.png"
                                        : "common/other/bg_total_nocolor.png");
  loadCommonPacks();
  bool showStatistics = Config::getIsDebugMode() || Config::getTestInfo("ShowDisplayStats") == "true";
  Bridge::call("Director", "setDisplayStats", showStatistics);
}

std::string GlobalDataTable::getDevice() const { return GlobalFunc::isAndroid() ? "Android" : "iOS"; }

void GlobalFunc::applicationWillResignActive() {
  if (SceneController* running = Playing::controller()) running->applicationWillResignActive();
}

namespace {
/// A town without a connection stays as it was. A battle does without one until its end.
void restoreConnectionOfTown() {
  if (!GlobalFunc::isSceneRunning("SceneTown")) return;
  NetGlobalData.setConnAllTheTime(true);
  NetGlobalData.setConnAllTheTime(false);
}
}  // namespace

void GlobalFunc::applicationInBackGround(bool background) {
  GlobalData.m_bIntoBackGround = background;
  // Few connections outlast a long stay there. It shows at once, or when the server stays silent. A phone
  // lets the program stand still meanwhile, so these seconds pass when the player is back.
  for (const double seconds : {1, 16}) after(seconds, [] { restoreConnectionOfTown(); });
  if (!background) return;
  applicationWillResignActive();    // not each platform has said so before
  GlobalFunc::writeWaitingFiles();  // it may end the program there
  GlobalData.localPush();
}

bool GlobalFunc::IsNeedSetRGBA4444() {
  return isWeakPhoneImitated() || (isAndroid() && memoryInMegabytes().value_or(600) < 600);
}
