/*
 * Decides from a fixed table which native bridges are open, and gathers from the settings the keys
 * with which outside SDKs are started. The getters of keys go through credential, which tries the
 * most specific name first; the channel in that name is read from the server data at the time of
 * the call. The lists are positional: a changed order hands an SDK the wrong key.
 */
#include "SDK/ThridSwitch.h"

#include <iterator>

#include "Global/Config/Config.h"
#include "Global/Debug/DebugUnit.h"
#include "Global/Device/PlatformCheck.h"
#include "Global/State/GlobalData.h"
#include "platform/io/settings.h"

namespace {

struct Switch {
  std::string_view bridge;
  bool onIOS, onAndroid;
};
constexpr Switch switches[] = {{"JuxLocalPushInterface", true, true},
                               {"XGPushInterface", true, true},
                               {"JuxWebView", true, true},
                               {"JuxFixedScreenSizeInterface", false, true}};

// The place in this table is the network's number: 0 gives UMShareToQQ, 5 gives
// UMShareToWechatSession. A new entry belongs at the end, or the numbers shift.
constexpr ThridSwitch::SocialPlatform socialPlatforms[] = {{"UMShareToQQ", "icon/ico_qq.png"},
                                                           {"UMShareToSina", "icon/ico_weibo.png"},
                                                           {"UMShareToTencent", "icon/ico_tencentweibo.png"},
                                                           {"UMShareToRenren", "icon/ico_renren.png"},
                                                           {"UMShareToDouban", "icon/ico_douban.png"},
                                                           {"UMShareToWechatSession", "icon/ico_wechat.png"}};

bool isPhone() { return GlobalFunc::isIOS() || GlobalFunc::isAndroid(); }
std::string channel() { return Config::getServerData("channel"); }

/// The setting of that name: the channel's own, else the platform's, else the one for all.
std::string credential(const std::string& name) {
  // A platform that is neither iOS nor Android reads the Android names, too, unless the caller has
  // asked isPhone first.
  std::string ofPlatform = name + (GlobalFunc::isIOS() ? "_iOS" : "_Android");
  // With channel "7" on iOS, umengKey is sought as umengKey_iOS_7, then umengKey_iOS, then
  // umengKey. A setting that isn't text is passed over; when none is text the result is "".
  for (const std::string& key : {ofPlatform + "_" + channel(), ofPlatform, name})
    if (const Value& value = Settings::get(key); value.isText()) return std::string(value.text());
  return {};
}

// On a phone without the setting this is "", elsewhere nil; either way the key keeps its place in
// the list.
Value ofPhone(const std::string& name) { return isPhone() ? Value(credential(name)) : nil; }

}  // namespace

bool ThridSwitch::getSwitch(std::string_view bridge) {
  bool open = false;
  for (const Switch& entry : switches)
    if (entry.bridge == bridge)
      open = (GlobalFunc::isIOS() && entry.onIOS) || (GlobalFunc::isAndroid() && entry.onAndroid);
  klog("ThridSwitch:getSwitch", std::string(bridge) + " switch : " + (open ? "open" : "close"));
  return open;
}

std::vector<Value> ThridSwitch::getTalkingDataStatisticPlatform() {
  return {ofPhone("talkingDataKey"), channel()};
}

std::vector<Value> ThridSwitch::getUmengStatisticPlatform() {
  return {ofPhone("umengKey"), "SEND_INTERVAL", channel().empty() ? "1004" : channel()};
}

std::vector<Value> ThridSwitch::getInitXinGePlatform() {
  if (!isPhone()) return {};
  return {credential("xgAccessKey"), credential("xgAccessId")};
}

std::vector<Value> ThridSwitch::getInitSocialPlatform() {
  if (!isPhone()) return {};
  std::vector<Value> values;
  for (const char* name : {"umengKey", "weChatId", "weChatSecret", "weChatLink", "qqId", "qqKey", "qqLink"})
    values.emplace_back(credential(name));
  // Up to here places 5 and 6 hold qqKey and qqLink; on Android the link goes before the key.
  if (GlobalFunc::isAndroid()) std::swap(values[5], values[6]);
  return values;
}

std::vector<Value> ThridSwitch::getAppsFlyerAppKey() {
  if (!isPhone()) return {};
  return {credential("appsFlyerKey"), credential("appsFlyerId")};
}

std::string ThridSwitch::getInmobiPropertyId() { return credential("inMobiId"); }
std::string ThridSwitch::getTalkingDataAppCpaAppKey() { return credential("appCpaKey"); }
std::string ThridSwitch::getQinJiaChatAppKey() { return credential("qinJiaKey"); }
const std::string& ThridSwitch::getJiFenQiangRequestUrl() { return GlobalData.m_sSendJiFenQiangURL; }

const ThridSwitch::SocialPlatform* ThridSwitch::getSocialPlatform(int index) {
  // The pointer leads into the static table: it stays valid and nobody has to free it.
  return index >= 0 && index < std::ssize(socialPlatforms) ? &socialPlatforms[index] : nullptr;
}
