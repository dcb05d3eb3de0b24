// The SDKs that "SDK.conf" lists, and the objects through which each kind of them is called. Every exchange
// is one JSON text each way. These texts hold keys and sessions: none goes to a log.
#pragma once

#include <string>
#include <vector>

#include "core/callback.h"

class PlAdapter;

namespace SDK_Util {
/// Lists the names of the entries of a kind, in the order of the file.
std::vector<std::string> getSDKsByTypeFromConfigFile(std::string_view kind);
/// Gives the first entry of that name, or null.
Ref<Table> loadConfigFile(std::string_view name);
}  // namespace SDK_Util

/// An entry of "SDK.conf" bound to its native adapter, which ends with the object.
class SDKObject : public Object {
 public:
  using Json = std::string_view;
  using Done = const Callback&;  // gets the answer in a later frame

  SDKObject();
  ~SDKObject() override;
  /// Ends the adapter; the object is not used afterwards.
  void destroy();

  const Ref<Table>& getConfig() const { return m_tConfig; }
  /// Gives a value of the entry's "SDKOtherConfig", or nil when it is absent.
  const Value& otherConfig(std::string_view key) const;
  /// Tells whether a flag of "SDKOtherConfig" is on, which only the text "true" means.
  bool isOn(std::string_view flag) const { return otherConfig(flag) == "true"; }
  /// Gives the entry's channel, or 0 when it names none.
  int channelId() const;

  void initSDK(Done done = {});
  void extraInterfaceAccess(std::string_view method, Json json, Done done = {});
  std::string extraInterfaceAccessReturn(std::string_view method, Json json);
  /// Sets what is called with every event of that name that the SDK reports by itself.
  void setCallbackByName(std::string_view method, Done standing);

 protected:
  /// Binds the object to its entry and adapter. False when the name lacks one of them.
  bool initSDKTable(std::string_view name);

 private:
  Ref<Table> m_tConfig;
  Ref<PlAdapter> m_cppPlAdapter;
};

template <class Kind>
struct SDKKind : SDKObject {
  /// Makes the SDK of that name. Gives null unless "SDK.conf" has an entry for it and the native layer an
  /// adapter.
  static Ref<Kind> create(std::string_view name) {
    Ref<Kind> sdk = make<Kind>();
    return sdk->initSDKTable(name) ? sdk : nullptr;
  }
};

/// An operation that hands its text to the native method of the same name.
#define SDK_OPERATION(name) \
  void name(Json json, Done done = {}) { extraInterfaceAccess(#name, json, done); }

/// The channel's login and payment.
struct SDK_Passport : SDKKind<SDK_Passport> {
  static constexpr std::string_view kind = "passport";
  SDK_OPERATION(login)
  SDK_OPERATION(accountOthers)
  SDK_OPERATION(purchaseOthers)
  void logout(Done done = {}) { extraInterfaceAccess("logout", "", done); }
  void appVersionUdate(Done done = {}) { extraInterfaceAccess("appVerUdate", "", done); }
  void enterPlatform(Done done = {}) { extraInterfaceAccess("enterPlatform", "", done); }
  void doPay(Json json, Done done = {}) { extraInterfaceAccess("startPurchase", json, done); }
};

/// Data statistics.
struct SDK_DS : SDKKind<SDK_DS> {
  static constexpr std::string_view kind = "DS";
  SDK_OPERATION(onStart)
  SDK_OPERATION(onEvent)
  SDK_OPERATION(setLatitude)
  SDK_OPERATION(onKill)
  SDK_OPERATION(onPause)
  SDK_OPERATION(onResume)
  SDK_OPERATION(setAccountId)
  SDK_OPERATION(setLevel)
  SDK_OPERATION(setGameServer)
  std::string getVersion() { return extraInterfaceAccessReturn("getVersion", ""); }
  std::string getDeviceId(Json json) { return extraInterfaceAccessReturn("getDeviceId", json); }
};

/// Push notifications.
struct SDK_Push : SDKKind<SDK_Push> {
  static constexpr std::string_view kind = "push";
  SDK_OPERATION(unregister)
  SDK_OPERATION(others)
  SDK_OPERATION(setTag)
  SDK_OPERATION(deleteTag)
  void register_(Json json, Done done = {}) { extraInterfaceAccess("register", json, done); }
  std::string getVersion() { return extraInterfaceAccessReturn("getVersion", ""); }
  std::string getToken(Json json) { return extraInterfaceAccessReturn("getToken", json); }
};

/// A social network.
struct SDK_SNS : SDKKind<SDK_SNS> {
  static constexpr std::string_view kind = "SNS";
  SDK_OPERATION(login)
  SDK_OPERATION(share)
  SDK_OPERATION(invite)
  SDK_OPERATION(getUserInfo)
  SDK_OPERATION(getTokenInfo)
  SDK_OPERATION(getFriends)
  SDK_OPERATION(getFollowers)
  SDK_OPERATION(getBilateral)
  void logout(Done done = {}) { extraInterfaceAccess("logout", "", done); }
};

/// Advertising.
struct SDK_Ad : SDKKind<SDK_Ad> {
  SDK_OPERATION(initWithAdUnitID)
  SDK_OPERATION(adShow)
  SDK_OPERATION(adHide)
  SDK_OPERATION(getUnitID)
  SDK_OPERATION(queryScore)
  SDK_OPERATION(reduceScore)
  std::string getVersion() { return extraInterfaceAccessReturn("getVersion", {}); }
};

#undef SDK_OPERATION

namespace SDK_Util {
/// Makes the SDK of that name and starts it, without waiting for it. Null when it can't be made.
template <class Kind>
Ref<Kind> start(std::string_view name) {
  Ref<Kind> sdk = Kind::create(name);
  if (sdk) sdk->initSDK();
  return sdk;
}
}  // namespace SDK_Util
