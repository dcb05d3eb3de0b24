// Shares through social SDKs. A share waits until its SDK has authorised the account; only the last one
// waits.
#pragma once

#include <map>
#include <optional>

#include "SDK/SDK_Util.h"

class SNSSdkManager : public Object {
 public:
  enum State { SNS_STATE_NONE, SNS_STATE_INIT, SNS_STATE_LOGIN };
  struct Share {
    std::string content, picPath{}, picUrl{};
    Callback answered{};  // gets the SDK's answer
  };

  /// Forgets the SDKs and the waiting share, and sets the names for this platform.
  void init();
  static std::optional<std::string> getDefaultSNSSdkName();
  /// Makes the SDK, in place of one of that name, without starting it. Null when it can't be made.
  SDK_SNS* initSdkWithName(const std::string& name);
  SDK_SNS* getSdkObj(const std::string& name) const;
  // These tell how far an SDK has got. They give none when there is no such SDK.
  std::optional<bool> ifInit(const std::string& name) const { return hasReached(name, SNS_STATE_INIT); }
  std::optional<bool> ifLogin(const std::string& name) const { return hasReached(name, SNS_STATE_LOGIN); }

  void login(const std::string& name, const std::string& account, const Callback& answered = {});
  void share(const std::string& name, const std::string& account, const Share& what);
  /// Shares at once, authorised or not, through an SDK that exists already.
  void sdkShare(const std::string& name, const Share& what) const;

  /// The SDKs' names in "SDK.conf"; none on a platform that lacks the SDK.
  std::optional<std::string> SNS_SDK_SINAWEIBO, SNS_SDK_FACEBOOK, SNS_SDK_TENCENTWEIBO, SNS_SDK_TWITTER;

 private:
  struct Social {
    Ref<SDK_SNS> sdk;
    State m_nState = SNS_STATE_NONE;
  };
  struct Waiting {
    std::string name;
    Share share;
  };

  SDK_SNS* findOrMake(const std::string& name);
  std::optional<bool> hasReached(const std::string& name, State state) const;
  void _checkTokenValid(const std::string& name, const std::string& account);
  void onAuthorised(const std::string& name);

  std::map<std::string, Social> m_tSdkObjMap;
  std::optional<Waiting> m_tCurOperationInfo;
};
