#include "Protocol/Login/LoginProcess.h"

#include "Global/Config/Config.h"
#include "Global/Net/NetGlobalData.h"
#include "Global/Scene/SceneSwitch.h"
#include "Global/State/GlobalData.h"
#include "Global/State/GlobalDefine.h"
#include "Global/Text/LangMgr.h"
#include "Global/Util/Modules.h"
#include "Global/Util/Timer.h"
#include "Global/View/Tips.h"
#include "Protocol/Chat/ChatProcess.h"
#include "Protocol/Login/LoginFlow.h"
#include "Protocol/Login/SceneReturn.h"
#include "Protocol/Login/TableSync.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "Protocol/SocketConnect.h"
#include "SDK/SDKManager.h"
#include "core/registry.h"
#include "platform/device/bridges.h"
#include "platform/ui/element.h"

using LoginFlow::flow, LoginFlow::Road, LoginFlow::Stage;

LoginFlow::Flow LoginFlow::flow;

bool LoginFlow::isLoggingIn() {
  return flow.stage < Stage::FirstBattle || GlobalFunc::isSceneRunning("SceneLogin");
}

std::string LoginFlow::textOf(const Value& value) { return value.isNil() ? "" : value.toText(); }

bool LoginFlow::isOwnAccount() {
  const Value& channel = NetGlobalData.m_tThirdAuthorizeInfo->get("thirdChannel");
  return channel.toNumber() == GlobalDefine::ThirdChannelType::JUX;
}

bool LoginFlow::isPublisherEdition() {
  return GlobalData.m_bIsAppstoeSDK && ProjectCfg::getValue("ChannelId") == "1230";
}

bool LoginFlow::isConnected() {
  return SocketConnect::_getConnectStatus() == GlobalDefine::ConnectStatus::CONNECTED;
}

void LoginFlow::after(double seconds, std::function<void()> work) {
  auto unlessOver = [run = flow.run, work = std::move(work)] {
    if (run == flow.run) work();
  };
  ::after(seconds, unlessOver);
}

void LoginFlow::regAll(std::initializer_list<const char*> groups) {
  for (const char* group : groups) Modules::tell("ProtocolProcessor" + std::string(group) + ":regAll");
}

// ---- what the player sees

void LoginFlow::showTip(Tips::Kind kind, std::string_view text, std::function<void()> confirmed) {
  auto onAnswer = [run = flow.run, confirmed](int answer) {
    if (run == flow.run && answer == GlobalDefine::MsgBoxRet::RET_CONFIRM) confirmed();
  };
  Tips::openBox(kind, text, confirmed ? callback(onAnswer) : Callback());
}

namespace {
HXUIElement* loginCover() {
  if (!GlobalFunc::isSceneRunning("SceneLogin")) return nullptr;
  return argument<HXUIElement*>(Modules::call("SceneLogin:_getWndNOClick"));
}
}  // namespace

void LoginFlow::showLoginCover(bool visible) {
  if (HXUIElement* cover = loginCover()) cover->setVisible(visible);
}

void LoginFlow::askToRetry(std::string_view text, std::function<void()> again) {
  // In the login scene the player may rather pick another server; elsewhere there is no other way on.
  const bool mayRefuse = GlobalFunc::isSceneRunning("SceneLogin");
  flow.road = mayRefuse ? Road::Free : Road::Question;
  // Only a login takes its cover away at the end; a look at the server list has none.
  const bool wasCovered = loginCover() && loginCover()->getVisible();
  showLoginCover(false);
  GlobalFunc::setPauseAfterConnect(false);
  showTip(mayRefuse ? Tips::YesOrNo : Tips::YesHightNoCloseOut, text, [wasCovered, again = std::move(again)] {
    if (flow.road != Road::Question && flow.road != Road::Free) return;
    flow.road = Road::Free;
    showLoginCover(wasCovered);
    again();
  });
}

void LoginFlow::loginFailed() {
  LoginProcess::endLogin();
  askToRetry(LangMgr::get("TEXT_RECONNECT"), askDirectory);
}

void LoginFlow::expectAnswer(std::function<bool()> isWaiting) {
  after(secondsWithoutProgress, [isWaiting = std::move(isWaiting)] {
    if (isWaiting()) LoginProcess::noticeReLogin(LangMgr::get("TEXT_BACKLOGIN"));
  });
}

// ---- the ways back

void LoginProcess::endLogin() {
  flow = {.run = flow.run + 1};
  TableSync::stop();
  GlobalChkRecordScheduler::stopRecordScheduler();
  SocketConnect::_closeConnect();
  ProtocolProcessorCommon::takeUnanswered();
  NetGlobalData.m_bReConnect = false;
  NetGlobalData.m_bNoReConnect = false;
}

namespace {
bool isStateOld = false;
}

void LoginFlow::clearOldState() {
  if (std::exchange(isStateOld, false)) GlobalData.unInit();
}

bool LoginFlow::isStranded() {
  const bool hasEnded = flow.run > 0 && flow.stage == Stage::Idle;
  if (!hasEnded || isStateOld || !getRunningFrame() || Tips::isBoxShown()) return false;
  for (auto scene : {"SceneSplash", "SceneAutoUpPanel", "SceneLogin", "SceneLoading"})
    if (GlobalFunc::isSceneRunning(scene)) return false;
  return flow.road == Road::Free || flow.road == Road::Question;
}

void LoginProcess::leaveGame() {
  endLogin();
  isStateOld = true;
  after(0.5, [] { LoginFlow::clearOldState(); });
}

void LoginProcess::noticeReLogin(std::string_view message) {
  endLogin();
  LoginFlow::showLoginCover(false);
  LoginFlow::showTip(Tips::YesToLogin, message, doReturnSceneLogin);
}

void LoginProcess::logOut() {
  NetGlobalData.forgetSession();
  doReturnSceneLogin();
}

void LoginProcess::doReturnSceneLogin() {
  if (SDKManager::getIsUseThridLogin()) {
    const auto leave = [run = flow.run] {
      if (run == flow.run) GlobalFunc::returnSceneLogin();
    };
    SDKManager::Logout(callback(leave));
    after(2, leave);  // the SDK may answer late, when he plays again, or never
  } else {
    GlobalFunc::returnSceneLogin();
  }
  Bridge::call("JuxQinJiaIMInterface", "logout");
  ChatProcess::closeAutoDownLoadChatAudio();
}
