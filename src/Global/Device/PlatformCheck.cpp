/*
 * Answers questions about the platform and the channel by combining the build's configuration, the
 * server's settings in GlobalData and the channel SDK, which is reached by name through Modules.
 * The play-time rule has two sources: a level set in the build, which is looked at first, and the
 * SDK's query for the account's age, whose answer comes to onAge. An adult's answer is remembered
 * in GlobalData and switches the SDK's rule off.
 */
#include "Global/Device/PlatformCheck.h"

#include "Global/Config/Config.h"
#include "Global/Config/VersionFiles.h"
#include "Global/Debug/DebugUnit.h"
#include "Global/State/GlobalData.h"
#include "Global/State/GlobalDefine.h"
#include "Global/Util/Modules.h"
#include "platform/device/utility.h"
#include "platform/io/json.h"
#include "platform/ui/uisystem.h"

namespace Platform = GlobalDefine::Platform;

namespace {

// As long as the server has sent no setting, the rule is allowed.
bool serverAllowsIndulge() { return GlobalData.m_tSysSetUp->get("bNeedIndulge").booleanOr(true); }

/// The SDK's answer to the question for the account's age: 0 not registered by name, 1 a minor, 2 an adult.
void onAge(std::string_view answer, const Callback& notice, const Value& data) {
  // An answer that isn't JSON, or has another status, leads to nothing: no notice, and no mark
  // that the player is an adult.
  Value reply = tryParseJson(answer);
  std::string status = reply.isTable() ? reply["status"].toText() : "";
  if (status == "0")
    Modules::tell("SDKManager:accountOthers", GlobalFunc::makeJson({{"funcode", "doSdkRealNameRegister"}}));
  else if (status == "1")
    notice(data);
  else if (status == "2")
    GlobalData.m_bNotNeedIndulge = true;
}

}  // namespace

int GlobalFunc::getPlatform() {
  // The engine is asked once; later calls use the number kept in GlobalData.
  std::optional<int>& platform = GlobalData.m_tDeviceInfo.nPlatform;
  if (!platform) platform = HXUISystem::getPlatformInfo();
  return *platform;
}

bool GlobalFunc::isIOS() { return getPlatform() == Platform::PLATFORM_IOS; }
bool GlobalFunc::isAndroid() { return getPlatform() == Platform::PLATFORM_ANDROID; }
bool GlobalFunc::isWin32() { return getPlatform() == Platform::PLATFORM_WIN32; }

GlobalFunc::ChannelCheck GlobalFunc::checkChannel() {
  std::string project = ProjectCfg::getValue("ChannelId").toText();
  std::string install = InstallVersionInfo::getChannelId();
  // The desktop build takes the project's channel in place of the SDK's, so there only project and
  // install can differ.
  std::string sdk = isWin32() ? project : Modules::tell("SDKManager:getChannelId").toText();
  klog("GlobalFunc:checkChannel", project, install, sdk);
  return {project == install && install == sdk, project, install, sdk};
}

bool GlobalFunc::chkNotNeedVip() { return GlobalData.m_tSysSetUp->get("m_bIsAudit").truthy(); }
bool GlobalFunc::chkShowIndulgeTip() { return ProjectCfg::isOn("ShowIndulgeTip"); }

std::optional<std::string> GlobalFunc::chkNeedIndulge() {
  // Any level but these three, or none, counts as no rule. Level "2" is given as "2" unless the
  // server has set bNeedIndulge to false.
  std::string level = ProjectCfg::getValue("NeedIndulge").textOr("");
  bool exists = level == "1" || level == "2" || level == "3";
  return exists && serverAllowsIndulge() ? std::optional(level) : std::nullopt;
}

bool GlobalFunc::chkNeedIndulge360() {
  return serverAllowsIndulge() && !GlobalData.m_bNotNeedIndulge &&
         Modules::tell("SDKManager:getConfigValue", "isNeedIndulge") == "true";
}

void GlobalFunc::getNeedIndulge(Callback notice, const Value& data) {
  if (chkNeedIndulge()) {
    notice(data);
    return;
  }
  // The lambda holds copies of notice and data, since the answer may come after this function has
  // returned.
  Modules::tell("SDKManager:accountOthers", makeJson({{"funcode", "doAntiAddictionQuery"}}),
                callback([notice, data](std::string_view answer) { onAge(answer, notice, data); }));
}

void GlobalFunc::openUrl(std::string_view address) {
  std::string page(address);
  // Each parameter brings its own "&", so an address without a query goes on with "?&appId=" and
  // one with a query just with "&appId=".
  if (address.find('?') == address.npos) page += "?";
  page += "&appId=" + Config::get("m_sAppId").toText();
  page += "&version=" + Config::getServerData("version");
  page += "&device=" + GlobalData.m_tDeviceInfo.sDeviceType;
  for (const char* name : {"channel", "language", "area"})
    page += std::string("&") + name + "=" + Config::getServerData(name);
  tlog("connectURL=" + page);
  PoktaCmUtil::openURL(page);
}

std::string GlobalFunc::makeJson(
    std::initializer_list<std::pair<std::string_view, std::string_view>> members) {
  std::string json = "{";
  for (auto [key, value] : members) {
    // A length above 1 means that a member already follows the brace, so the first one gets no
    // comma.
    if (json.size() > 1) json += ",";
    json += toJson(key) + ":" + toJson(value);
  }
  json += "}";
  tlog(json);
  return json;
}
