#include "SDK/SNSSdkManager.h"

#include "Global/Debug/DebugUnit.h"
#include "Global/Device/PlatformCheck.h"
#include "platform/io/json.h"

namespace {
std::string accountJson(const std::string& account) { return toJson(table({{"gameAccount", account}})); }

bool says(std::string_view answer, std::string_view key, std::string_view value) {
  const Value fields = tryParseJson(answer);
  return fields.isTable() && fields[key] == value;
}
}  // namespace

void SNSSdkManager::init() {
  m_tSdkObjMap.clear();
  m_tCurOperationInfo.reset();
  SNS_SDK_SINAWEIBO = SNS_SDK_FACEBOOK = SNS_SDK_TENCENTWEIBO = SNS_SDK_TWITTER = std::nullopt;
  if (GlobalFunc::isAndroid()) SNS_SDK_SINAWEIBO = "jux/thirdparty/sdk/JuxSinaWeibo";
  if (!GlobalFunc::isIOS()) return;
  SNS_SDK_SINAWEIBO = "JuxSinaWeibo";
  SNS_SDK_FACEBOOK = "";
}

std::optional<std::string> SNSSdkManager::getDefaultSNSSdkName() {
  const auto names = SDK_Util::getSDKsByTypeFromConfigFile(SDK_SNS::kind);
  return names.empty() ? std::nullopt : std::optional(names.front());
}

SDK_SNS* SNSSdkManager::initSdkWithName(const std::string& name) {
  const Ref<SDK_SNS> sdk = SDK_SNS::create(name);
  if (sdk)
    m_tSdkObjMap[name] = {sdk};
  else
    klog("no social SDK could be made", name);
  return sdk.get();
}

SDK_SNS* SNSSdkManager::getSdkObj(const std::string& name) const {
  const auto found = m_tSdkObjMap.find(name);
  return found == m_tSdkObjMap.end() ? nullptr : found->second.sdk.get();
}

SDK_SNS* SNSSdkManager::findOrMake(const std::string& name) {
  return getSdkObj(name) ? getSdkObj(name) : initSdkWithName(name);
}

std::optional<bool> SNSSdkManager::hasReached(const std::string& name, State state) const {
  if (!getSdkObj(name)) return {};
  return m_tSdkObjMap.at(name).m_nState >= state;
}

void SNSSdkManager::login(const std::string& name, const std::string& account, const Callback& answered) {
  SDK_SNS* sdk = findOrMake(name);
  if (!sdk) return;
  sdk->login(accountJson(account), callback(this, [=, this](std::string_view answer) {
               if (says(answer, "return", "success")) onAuthorised(name);
               answered(answer);
             }));
}

void SNSSdkManager::_checkTokenValid(const std::string& name, const std::string& account) {
  SDK_SNS* sdk = findOrMake(name);
  if (!sdk) return;
  sdk->getTokenInfo(accountJson(account), callback(this, [=, this](std::string_view answer) {
                      if (says(answer, "ifLogin", "yes") && says(answer, "ifExpire", "no"))
                        onAuthorised(name);
                      else
                        login(name, account);
                    }));
}

void SNSSdkManager::onAuthorised(const std::string& name) {
  if (!getSdkObj(name)) return;
  m_tSdkObjMap[name].m_nState = SNS_STATE_LOGIN;
  if (m_tCurOperationInfo && m_tCurOperationInfo->name == name)
    sdkShare(name, std::exchange(m_tCurOperationInfo, std::nullopt)->share);
}

void SNSSdkManager::share(const std::string& name, const std::string& account, const Share& what) {
  _checkTokenValid(name, account);
  if (ifLogin(name) == true) sdkShare(name, what);
  if (ifLogin(name) == false) m_tCurOperationInfo = Waiting{name, what};
}

void SNSSdkManager::sdkShare(const std::string& name, const Share& what) const {
  if (SDK_SNS* sdk = getSdkObj(name))
    sdk->share(toJson(table({{"content", what.content}, {"picPath", what.picPath}, {"picUrl", what.picUrl}})),
               what.answered);
}
