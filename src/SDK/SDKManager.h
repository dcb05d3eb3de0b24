// The game's one way to the channel's passport SDK, which signs the player in and takes payments. On the
// desktop it binds none; without one every call does nothing and every query gives false, 0 or "".
#pragma once

#include <string>

#include "core/callback.h"

struct SDK_Passport;

namespace SDKManager {
/// Runs the modules of "sdk_scp.list" and binds the first passport SDK of "SDK.conf".
void init();
/// Switches the SDK on or off. While it is off, nothing is bound and nobody is logged in or out.
void setSwitch(bool on);
SDK_Passport* getPassportObj();

// Callbacks get the SDK's answer as it is, a JSON text.

/// These ask the SDK to sign the player in or out. They give false when there is none. Only the last asker
/// gets the answer.
bool Login(const Callback& answered);
bool Logout(const Callback& answered);
/// Tells whether the SDK has been asked to sign the player in and may be expected to answer. It may never.
bool isSigningIn();
/// Leads back to the login scene once, half a second after the last call.
void returnToLoginSoon();
/// Starts a purchase. The callback gets every answer to it, also one that comes after the next purchase has
/// begun.
void doPay(std::string_view json, const Callback& answered);
void doPayWithPrice(double price, std::string_view orderId, std::string_view description,
                    const Callback& answered);
void setLoginCallback(const Callback& answered);
void setLogoutCallback(const Callback& answered);
/// Sets what is called when the SDK has verified the account. Gives false without an SDK.
bool setSDKVerityCallback(const Callback& verified);

void accountOthers(std::string_view json, const Callback& answered = {});
void purchaseOthers(std::string_view json, const Callback& answered = {});
// These reach only an SDK whose entry asks for them.
void CollectUserData(std::string_view json);
void UpdateUserData(std::string_view json);
void checkMissOrder(std::string_view json);

/// Makes an order number of at least 28 characters. Some SDKs want the payment server's address behind it.
std::string getOrderSerial(int playerId, const Value& address = nil, const Value& port = nil);
/// Makes an order number for any passport object, or for none.
std::string orderSerialFor(const SDK_Passport* sdk, int playerId, const Value& address, const Value& port);

// These tell what the SDK's entry says.
int getChannelId();
std::string getConfigValue(std::string_view key);
bool isOn(std::string_view flag);
inline bool getIsUseThridLogin() { return isOn("isChannelLogin"); }
inline bool getisOnEnterPlatform() { return isOn("isOnEnterPlatform"); }
inline bool isCollectUserData() { return isOn("isNeedSDKSendPlayerInfo"); }
inline bool isUpdateUserData() { return isOn("isNeedSDKUpdatePlayerInfo"); }
inline bool isNeedCheckOrder() { return isOn("isNeedCheckOrder"); }
inline bool isNeedAppsFlyer() { return isOn("isNeedAppsFlyer"); }
inline bool isNeedGetChangeAccount() { return isOn("isNeedGetChangeAccount"); }
inline bool isNeedGetEnterPlatform() { return isOn("isNeedGetEnterPlatform"); }
inline bool isNeedShowSDKAgain() { return isOn("isNeedShowSDKAgain"); }
inline bool isNotContinuousClickDoPay() { return isOn("isNotContinuousClickDoPay"); }
inline bool isGooglePlay() { return isOn("GooglePlay"); }
}  // namespace SDKManager
