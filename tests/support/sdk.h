// A phone with outside SDKs that only note what they are asked; the test answers for them.
#pragma once

#include <string>

#include "Global/State/GlobalData.h"
#include "Global/State/GlobalDefine.h"
#include "SDK/SDKManager.h"
#include "platform/device/bridges.h"
#include "platform/io/json.h"
#include "platform/ui/uisystem.h"
#include "tests/support/files.h"

inline void runOn(int platform) {
  HXUISystem::setPlatformInfo(platform);
  GlobalData.m_tDeviceInfo.nPlatform.reset();
}

/// Writes "SDK.conf" with these entries; the native layer has an adapter for each.
inline void listSDKs(const std::string& entries) {
  putFile("SDK.conf", R"({"SDKConfig": [)" + entries + "]}");
  Bridge::answer("JuxPlAdapterManager", "createAdapter", true);
}

/// Lists the passport SDK "Channel" with these flags on, and with these further members.
inline void listChannel(std::initializer_list<const char*> flags, const std::string& more = "{}") {
  const Value other = parseJson(more);
  for (const char* flag : flags) other.table().set(flag, "true");
  listSDKs(toJson(table(
      {{"SDKType", "passport"}, {"SDKName", "Channel"}, {"SDKchannelId", "77"}, {"SDKOtherConfig", other}})));
}

/// Lists that SDK on an Android phone, and lets the SDK manager bind it.
inline void bindChannel(std::initializer_list<const char*> flags) {
  runOn(GlobalDefine::Platform::PLATFORM_ANDROID);
  listChannel(flags);
  SDKManager::init();
}

/// Gives the text that an SDK's method last got, or "(not asked)".
inline std::string lastAsked(std::string_view sdk, std::string_view method) {
  const Bridge::Call* call = Bridge::lastCall(sdk, method);
  return call ? call->args->get(2).toText() : "(not asked)";
}

/// Answers the last call of that method.
inline void answerAs(std::string_view sdk, std::string_view method, std::string_view answer) {
  const Value done = Bridge::lastCall(sdk, method)->args->get(1);
  done.function()(answer);
}

/// Lists the calls that a bridge has got, of one method or of all: "pay(6, 1001) setUserLevel(3) ".
inline std::string callsTo(std::string_view bridge, std::string_view method = {}) {
  std::string text;
  for (const Bridge::Call& call : Bridge::calls()) {
    if (call.bridge != bridge || (!method.empty() && call.method != method)) continue;
    std::string arguments;
    for (const auto& [place, value] : *call.args)
      if (!value.isFunction()) arguments.append(arguments.empty() ? "" : ", ").append(value.toText());
    text += call.method + "(" + arguments + ") ";
  }
  return text;
}
