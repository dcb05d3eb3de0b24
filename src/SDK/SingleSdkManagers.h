// Managers that hold one SDK of a kind, the first that "SDK.conf" lists. They are offered to editions that
// carry such SDKs; the game's own login, payment and statistics don't pass through them.
#pragma once

#include <optional>

#include "Global/Config/Config.h"
#include "Global/Debug/DebugUnit.h"
#include "SDK/SDK_Util.h"

template <class Kind>
class SingleSdkManager {
 public:
  /// Reads the names of this kind afresh.
  const std::vector<std::string>& getSdkList() {
    return m_tSdkNameList.emplace(SDK_Util::getSDKsByTypeFromConfigFile(Kind::kind));
  }
  /// Makes and starts the SDK of that name, else the first listed. It doesn't become the current one.
  Ref<Kind> initSdkWithName(std::string_view name = {}) {
    if (name.empty() && !m_tSdkNameList) getSdkList();
    if (name.empty() && !m_tSdkNameList->empty()) name = m_tSdkNameList->front();
    Ref<Kind> sdk = name.empty() ? nullptr : SDK_Util::start<Kind>(name);
    if (!sdk) klog("no SDK could be made", Kind::kind, name);
    return sdk;
  }
  void initSdk() { setCurSdkObj(initSdkWithName()); }
  void setCurSdkObj(Ref<Kind> sdk) { m_tCurSdkObj = std::move(sdk); }
  Kind* getCurSdkObj() const { return m_tCurSdkObj.get(); }
  /// Gives the package's channel; 0 when it is no number.
  static int getChannelId() { return Value(Config::getServerData("channel")).toNumber().integerOr(0); }

 protected:
  Ref<Kind> m_tCurSdkObj;

 private:
  std::optional<std::vector<std::string>> m_tSdkNameList;
};

using PushSdkManager = SingleSdkManager<SDK_Push>;

/// Holds the SDK of data statistics. Without one its calls do nothing.
struct DSSdkManager : SingleSdkManager<SDK_DS> {
  void setAccountId(std::string_view json) { tell(&SDK_DS::setAccountId, json); }
  void setLevel(std::string_view json) { tell(&SDK_DS::setLevel, json); }
  void setGameServer(std::string_view json) { tell(&SDK_DS::setGameServer, json); }

 private:
  void tell(void (SDK_DS::*operation)(std::string_view, const Callback&), std::string_view json) {
    if (m_tCurSdkObj) (getCurSdkObj()->*operation)(json, {});
  }
};
