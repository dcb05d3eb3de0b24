#include "UI/Login/SceneLogin.h"

#include "Global/Config/Config.h"
#include "Global/Device/AudioMgr.h"
#include "Global/Device/PlatformCheck.h"
#include "Global/Net/NetGlobalData.h"
#include "Global/Text/LangMgr.h"
#include "Global/Text/Text.h"
#include "Global/Util/Tables.h"
#include "Global/View/Tips.h"
#include "Protocol/Login/LoginProcess.h"
#include "SDK/PostPlayerEvent.h"
#include "SDK/SDKManager.h"
#include "UI/Common/WndShowLoadingTip.h"
#include "UI/Common/WndShowTip.h"
#include "UI/Login/WndServerList.h"
#include "UI/WindowKeys.h"
#include "core/registry.h"
#include "platform/device/clock.h"
#include "platform/io/json.h"
#include "platform/io/settings.h"
#include "platform/ui/containers.h"
#include "platform/ui/touch.h"
#include "platform/ui/widgets.h"

SCP_METHODS(SceneLogin, onKeyboardClicked, onStart, onRegister, onServer, onNothing, showPasswordHint)

using GlobalDefine::ThirdChannelType::JUX;
namespace Operation = GlobalDefine::ConnetAcctType;

bool SceneLogin::m_bFinishSDKLogin = false;

namespace {
OFFER(SceneLogin, doSDKLogin, _LoginCallBackFunc, _getWndNOClick, isRegistered, isFinishSDKLogin)
ON_LOAD(NamedFunctions::add("SceneLogin:createElement",
                            callback([] { return Value(SceneLogin::createElement().element); }));)

/// An SDK that only takes payments leaves the login to the game.
bool hasSDK() { return SDKManager::getIsUseThridLogin(); }

/// The signed-in account, now or in an earlier run; null when there is none.
const Table* lastAccount() {
  const Ref<Table>& account = NetGlobalData.m_tThirdAuthorizeInfo;
  return account && !account->get("uuId").textOr("").empty() ? account.get() : nullptr;
}

/// An account of the game's own, or one of the SDK's.
bool isOwn(const Table& account) { return account["thirdChannel"].toNumber() == JUX; }

void reportSignIn(const Value& accountName) {
  PostPlayerEvent::postEvent(
      PostPlayerEvent::event_sdkloginOK,
      table({{"account", accountName}, {"accountId", accountName}, {"accountName", accountName}}));
}
void reportFailure(std::string_view reason) {
  PostPlayerEvent::postEvent(PostPlayerEvent::event_sdkloginFail, table({{"reason", reason}}));
}

Ref<Table> newAccount(const Table& answer) {
  auto account = table({{"channelId", Config::getServerData("channel")},
                        {"thirdChannel", answer["thirdChannel"]},
                        {"status", 0},
                        {"loginTime", Clock::seconds()}});
  for (auto field : {"sessionId", "uuId", "accountId", "profileURL", "iconURL"})
    account->set(field, answer[field].textOr(""));
  return account;
}
}  // namespace

void SceneLogin::onOpen() {
  HXUIFrame::scpTo(&root())->setEnableKeyboardHook(true);
  setText("txtTitle", LangMgr::get("TEXT_APP_NAME"));
  showAccount();
  showPasswordHint();
  root().enableSchedule("showPasswordHint", 0.2);  // it changes when another name is typed or the login fails
  showServer();
  // On a phone the keyboard would cover half the scene.
  if (GlobalFunc::isWin32() && !isRemembered()) fieldToFill().setActive(true);
  PostPlayerEvent::postEvent(PostPlayerEvent::event_sdkloginUIShow);
  if (!NetGlobalData.m_tServerList) LoginProcess::connectIpd(callback<&SceneLogin::showServer>(this));
  if (hasSDK())
    doSDKLogin();
  else if (PopUp::unattended)
    startUnattended();
}

void SceneLogin::startUnattended() {
  child<HXUITextField>("fieldAccount").setText(Settings::get("testAccount").textOr(""));
  child<HXUITextField>("fieldPassword").setText(Settings::get("testPassword").textOr(""));
  after(0, [this] { signIn(Operation::LOGIN); });
}

HXUIElement* SceneLogin::_getWndNOClick() {
  HXUIFrame* frame = getRunningFrame();
  auto* scene = boundTo<SceneLogin>(frame);
  return scene ? &scene->child("conNoClick") : nullptr;
}

// ---- signing in

void SceneLogin::showAccount() {
  for (auto part : {"conAccount", "btnRegister"}) show(part, !hasSDK());
  if (hasSDK()) {  // only the server and one button are left
    for (auto part : {"conPanel", "imgPanel"}) child(part).setContentSize({520, 210});
    child("imgPanel").setRelativePosition({0.5, 0.5});
    child("btnStart").setPosition({260, 58});
  }
  const Ref<Table>& last = NetGlobalData.m_tThirdAuthorizeInfo;  // the name outlasts the session
  if (!last || !isOwn(*last)) return;
  child<HXUITextField>("fieldAccount").setText(last->get("accountId").textOr(""));
}

bool SceneLogin::isRemembered() const {
  const Table* last = lastAccount();
  return last && isOwn(*last) && last->get("accountId") == child<HXUITextField>("fieldAccount").getText();
}

void SceneLogin::showPasswordHint() {
  child<HXUITextField>("fieldPassword")
      .setHint(LangMgr::get(isRemembered() ? "TEXT_LOGIN_REMEMBERED" : "TEXT_LOGIN_PASSWORD"));
}

/// After a refusal he mostly wants to correct the password.
HXUITextField& SceneLogin::fieldToFill() const {
  auto& account = child<HXUITextField>("fieldAccount");
  auto& password = child<HXUITextField>("fieldPassword");
  const HXUITextField* typing = HXUITextField::active();
  const bool isName = typing ? typing == &password : account.getText().empty();
  return isName ? account : password;
}

void SceneLogin::onKeyboardClicked(HXUIElement& /*frame*/, int message, int key) {
  if (message != Keyboard::keyDown || WindowKeys::take(key) || PopUp::top() || WndServerList::isExist() ||
      child("conNoClick").getVisible())
    return;
  if (key == Keyboard::tab) fieldToFill().setActive(true);
  // The loading tip keeps keys away, too: of two sign-ins at once, one ends the other's session.
  if (key == Keyboard::enter && !WndShowLoadingTip::isExist()) onStart();
}

void SceneLogin::onStart() {
  AudioMgr::playEffectMusic(GlobalDefine::tAudioDefine::BUTTON_ENTER_GAME, false);
  if (hasSDK()) return startThroughSDK();
  if (isRemembered() && child<HXUITextField>("fieldPassword").getText().empty())
    enterGame();
  else
    signIn(Operation::LOGIN);
}

void SceneLogin::startThroughSDK() {
  const Table* last = lastAccount();
  const bool isSigningIn = SDKManager::isSigningIn();  // which ends the last session
  if (last && !isOwn(*last) && !isSigningIn) return enterGame();
  m_bStartsOnceSignedIn = true;
  if (!isSigningIn) doSDKLogin();
  Tips::showLoading();
}

void SceneLogin::onRegister() {
  AudioMgr::playClick();
  signIn(Operation::REGISTER);
}

void SceneLogin::signIn(std::string_view operation) {
  const std::string name(Util::trim(child<HXUITextField>("fieldAccount").getText()));
  const std::string password = child<HXUITextField>("fieldPassword").getText();
  if (name.empty() || password.empty()) return Tips::notice(LangMgr::get("TEXT_LOGIN_INCOMPLETE"));
  auto onAnswer = [=, this](bool success, std::string_view message, const Table& answer) {
    if (success) {
      NetGlobalData.m_tThirdAuthorizeInfo = newAccount(answer);
      Util::copyTableNew(*NetGlobalData.m_tThirdAuthorizeInfo,
                         table({{"thirdChannel", JUX}, {"accountId", name}, {"accountPwd", password}}));
      m_bFinishSDKLogin = true;
      reportSignIn(name);
      enterGame();
    } else if (PopUp::unattended && operation == Operation::LOGIN) {
      signIn(Operation::REGISTER);
    } else {
      reportFailure(message);
      WndShowTip::openWnd(Tips::YesHight, message);
    }
  };
  LoginProcess::connectAccount(operation, table({{"username", name}, {"password", password}}),
                               callback(this, onAnswer));
}

void SceneLogin::doSDKLogin() { SDKManager::Login(callback<&SceneLogin::_LoginCallBackFunc>()); }

void SceneLogin::_LoginCallBackFunc(std::string_view answer) {
  auto* scene = GlobalFunc::isSceneRunning("SceneLogin") ? boundTo<SceneLogin>(getRunningFrame()) : nullptr;
  const bool starts = scene && (std::exchange(scene->m_bStartsOnceSignedIn, false) || PopUp::unattended);
  const Value account = tryParseJson(answer);
  if (!account.isTable() || account["uuId"].textOr("").empty()) {
    reportFailure(LangMgr::get("TEXT_LOGIN_FAILED"));
    if (!scene) return;  // who plays already plays on
    Tips::hideLoading();
    return Tips::notice(LangMgr::get("TEXT_LOGIN_FAILED"));
  }
  reportSignIn(account["accountId"].textOr(""));
  LoginProcess::takeAccount(newAccount(account.table()));
  m_bFinishSDKLogin = true;
  if (starts) scene->enterGame();
}

bool SceneLogin::isRegistered() { return lastAccount() != nullptr; }

void SceneLogin::enterGame() {
  const Ref<Table>& server = NetGlobalData.m_tLastLoginInfo;
  if (server && server->get("status") == 0) {
    const std::string notice = server->get("remark").textOr("");
    WndShowTip::openWnd(Tips::YesHight, notice.empty() ? LangMgr::get("TEXT_LOGIN_CLOSED") : notice);
    return LoginProcess::connectIpd(callback<&SceneLogin::showServer>(this));  // it may have opened by now
  }
  show("conNoClick");
  if (server) PostPlayerEvent::setServiceName(server->get("serviceId"));
  PostPlayerEvent::postEvent(PostPlayerEvent::event_clickStart);
  LoginProcess::startGame();
}

// ---- server

void SceneLogin::onServer() {
  AudioMgr::playClick();
  WndServerList::open(callback<&SceneLogin::showServer>(this));
}

void SceneLogin::showServer() {
  const Ref<Table>& server = NetGlobalData.m_tLastLoginInfo;
  setText("txtServer", server ? server->get("serviceName").textOr("") : "");
  setText("txtServerState", server ? WndServerList::stateOf(*server) : "");
}
