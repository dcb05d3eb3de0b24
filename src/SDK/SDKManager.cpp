#include "SDK/SDKManager.h"

#include "Global/Device/PlatformCheck.h"
#include "Global/Net/NetGlobalData.h"
#include "Global/Scene/SceneSwitch.h"
#include "Global/Util/Modules.h"
#include "SDK/SDK_Util.h"
#include "core/random.h"
#include "core/registry.h"
#include "platform/device/clock.h"
#include "platform/io/files.h"
#include "platform/io/json.h"
#include "platform/io/scripts.h"
#include "platform/ui/scheduler.h"

namespace {
OFFER(SDKManager, getChannelId, getConfigValue, accountOthers)

bool isSwitchedOn = true;
Ref<SDK_Passport> passport;
Callback onLogin, onLogout;
double loginAskedAt = 0;
int ReLoginScheduleId = 0;  // entry of the engine's scheduler; 0: no return to the login is due

/// Some SDKs can't take input while the game draws under their screen.
void setDrawing(bool draws) {
  if (!SDKManager::isOn("isFixIOS8inputerror")) return;
  draws ? KEngine::startAnimation() : KEngine::stopAnimation();
}

void doChangeAccount() {
  Scheduler::unschedule(std::exchange(ReLoginScheduleId, 0));
  Modules::tell("GlobalFunc:returnSceneLogin");
}

/// An answer that nobody asked for is late, or tells a change of account inside the SDK.
void _LoginCallback(std::string_view answer) {
  const Callback asker = std::exchange(onLogin, {});
  setDrawing(true);
  if (asker)
    asker(answer);
  else if (SDKManager::isOn("isReaLogin"))
    Modules::tell("SceneLogin:_LoginCallBackFunc", answer);
}

void _LogoutCallback(std::string_view answer) { std::exchange(onLogout, {})(answer); }

/// The SDK has logged out by itself.
void PassportDefaultCallback() {
  NetGlobalData.forgetSession();
  if (GlobalFunc::isSceneRunning("SceneLogin"))
    Modules::tell("SceneLogin:doSDKLogin");
  else
    SDKManager::returnToLoginSoon();
}

void runListedModules() {
  const Value paths = tryParseJson(HXFileUtil::getFileContent("sdk_scp.list").value_or(""));
  for (const Value& path : paths.itemsOrNone())
    if (path.isText()) HXResourceManager::executeScpFile(path.text());
}
}  // namespace

void SDKManager::init() {
  if (!isSwitchedOn || GlobalFunc::isWin32() || passport) return;
  runListedModules();
  const auto names = SDK_Util::getSDKsByTypeFromConfigFile(SDK_Passport::kind);
  if (!names.empty()) passport = SDK_Util::start<SDK_Passport>(names.front());
}

void SDKManager::setSwitch(bool on) { isSwitchedOn = on; }
SDK_Passport* SDKManager::getPassportObj() { return passport.get(); }

// ---- account

bool SDKManager::Login(const Callback& answered) {
  if (!isSwitchedOn || !passport) return false;
  setLoginCallback(answered);
  loginAskedAt = Clock::steady();
  setDrawing(false);
  passport->login("", callback<&_LoginCallback>());
  passport->setCallbackByName("logout", callback<&PassportDefaultCallback>());
  return true;
}

bool SDKManager::isSigningIn() {
  constexpr double patience = 15;
  return onLogin && Clock::steady() - loginAskedAt < patience;
}

void SDKManager::returnToLoginSoon() {
  Scheduler::unschedule(ReLoginScheduleId);
  ReLoginScheduleId = Scheduler::schedule(callback<&doChangeAccount>(), 0.5);
}

bool SDKManager::Logout(const Callback& answered) {
  if (!isSwitchedOn || !passport) return false;
  NetGlobalData.forgetSession();
  setLogoutCallback(answered);
  passport->logout(callback<&_LogoutCallback>());
  return true;
}

void SDKManager::setLoginCallback(const Callback& answered) { onLogin = answered; }
void SDKManager::setLogoutCallback(const Callback& answered) { onLogout = answered; }

bool SDKManager::setSDKVerityCallback(const Callback& verified) {
  if (passport) passport->setCallbackByName("onSDKVerityCallback", verified);
  return bool(passport);
}

void SDKManager::accountOthers(std::string_view json, const Callback& answered) {
  if (passport) passport->accountOthers(json, answered);
}

void SDKManager::CollectUserData(std::string_view json) {
  if (isCollectUserData()) accountOthers(json);
}

void SDKManager::UpdateUserData(std::string_view json) {
  if (isUpdateUserData()) accountOthers(json);
}

// ---- purchases

void SDKManager::doPay(std::string_view json, const Callback& answered) {
  if (!passport) return;
  setDrawing(false);
  passport->doPay(json, callback([answered](std::string_view answer) {
                    setDrawing(true);
                    answered(answer);
                  }));
}

void SDKManager::doPayWithPrice(double price, std::string_view orderId, std::string_view description,
                                const Callback& answered) {
  if (!passport) return;
  passport->doPay(
      toJson(table({{"orderid", orderId}, {"amount", Value(price).toText()}, {"description", description}})),
      answered);
}

void SDKManager::purchaseOthers(std::string_view json, const Callback& answered) {
  if (passport) passport->purchaseOthers(json, answered);
}

void SDKManager::checkMissOrder(std::string_view json) {
  if (isNeedCheckOrder()) purchaseOthers(json);
}

std::string SDKManager::getOrderSerial(int playerId, const Value& address, const Value& port) {
  return orderSerialFor(passport.get(), playerId, address, port);
}

std::string SDKManager::orderSerialFor(const SDK_Passport* sdk, int playerId, const Value& address,
                                       const Value& port) {
  constexpr size_t shortest = 28;
  std::string serial = std::to_string(playerId) + "-" + std::to_string(Clock::seconds()) + "-" +
                       std::to_string(Random::whole(100, 99999));
  if (serial.size() < shortest) serial.resize(shortest, '0');
  if (sdk && sdk->isOn("isPPSDKPurchase") && !address.isNil() && !port.isNil())
    serial.append("-").append(address.toText()).append("-").append(port.toText());
  return serial;
}

// ---- the entry

int SDKManager::getChannelId() { return passport ? passport->channelId() : 0; }
bool SDKManager::isOn(std::string_view flag) { return passport && passport->isOn(flag); }

std::string SDKManager::getConfigValue(std::string_view key) {
  return passport ? passport->otherConfig(key).textOr("") : "";
}
