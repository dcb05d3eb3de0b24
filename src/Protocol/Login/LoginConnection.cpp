// Connecting to the chosen server, and what happens when the connection fails or gets lost. In the game the
// requests that matter are kept, and go out again once the server has taken the login up again.
#include <algorithm>

#include "Global/Net/NetGlobalData.h"
#include "Global/Scene/Playing.h"
#include "Global/State/GlobalData.h"
#include "Global/State/GlobalDefine.h"
#include "Global/Text/LangMgr.h"
#include "Global/Util/Modules.h"
#include "Global/Util/Tables.h"
#include "Global/View/ItemTexts.h"
#include "Global/View/Tips.h"
#include "Protocol/Login/LoginFlow.h"
#include "Protocol/Login/SceneReturn.h"
#include "Protocol/MessageSchema.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "Protocol/SocketConnect.h"
#include "Protocol/Stages/MapProcess.h"
#include "Protocol/Stages/TownPresence.h"
#include "Records/Record.h"

using LoginFlow::flow, LoginFlow::Road, LoginFlow::Stage;
namespace Define = ProtocolDefine;

namespace {

bool isWaiting(const Request& request) {
  return std::any_of(flow.waiting.begin(), flow.waiting.end(), [&](const Request& other) {
    return other.message == request.message && Util::chkIsTheSame(other.fields, request.fields, 2);
  });
}

void keep(const Request& request) {
  if (!isWaiting(request)) flow.waiting.push_back(request);
}

/// Of a boss's damage only the last submission tells the whole.
bool mayRepeat(const Request& request) {
  if (request.message == Define::DEVIL_SubmitDevilHurt) return request.fields->get("nSubmitType") == 2;
  return ProtocolProcessorCommon::isLookUp(request) || ProtocolCToS::isReport(request.message);
}

/// What has been sent and not answered goes ahead of what could not be sent at all.
void keepUnanswered() {
  const auto unsent = std::exchange(flow.waiting, {});
  for (const Request& request : ProtocolProcessorCommon::takeUnanswered())
    if (request.noReconnect)
      continue;
    else if (mayRepeat(request))
      keep(request);
    else
      flow.lost.push_back(request);
  for (const Request& request : unsent) keep(request);
}

void onConnected() {
  GlobalData.m_nServRepairReConnect.reset();
  LoginFlow::loadInBackground();
  LoginFlow::regAll({"ERROR", "ACCOUNT", "PLAYER"});
  if (NetGlobalData.m_bReConnect) return LoginFlow::loginAgain();
  GlobalData.unInit();  // nothing is left of the player before
  LoginFlow::signIn();
}

void onNoConnection() {
  LoginFlow::isLoggingIn() ? LoginFlow::loginFailed() : LoginFlow::retryIfMissed(LoginFlow::askDirectory);
}

void onOutcome(SocketConnect::Outcome outcome) {
  flow.road = Road::Free;
  keepUnanswered();  // a lost connection may have been replaced without a word
  if (outcome == SocketConnect::Outcome::Success) return onConnected();
  if (outcome != SocketConnect::Outcome::FailSpecil) return onNoConnection();
  if (SceneController* running = Playing::controller()) running->sendProtocolFailedProcess();
}

bool hasAddress(const Ref<Table>& server) {
  return server && server->get("address").isText() && server->get("port").toNumber().isNumber();
}

}  // namespace

// ---- connecting

void LoginProcess::startGame() {
  endLogin();
  LoginFlow::clearOldState();
  if (NetGlobalData.m_tLastLoginInfo)
    LoginFlow::connectServer();
  else
    LoginFlow::askDirectory();  // no server was open when the game started
}

void LoginProcess::startGame(const Request& request) {
  if (LoginFlow::isLoggingIn()) {
    NetGlobalData.m_bReConnect = false;  // there is no login yet that could be taken up again
    if (flow.stage != Stage::Idle)
      LoginFlow::loginFailed();
    else if (LoginFlow::isStranded())
      noticeReLogin(LangMgr::get("TEXT_BACKLOGIN"));
    return;
  }
  keep(request);
  restoreConnection();
}

void LoginProcess::restoreConnection() {
  // A question goes with the scene in which it was asked.
  const bool isQuestionGone = flow.road == Road::Question && !Tips::isBoxShown();
  if (flow.road != Road::Free && !isQuestionGone) return;
  GlobalFunc::setPauseAfterConnect(false);
  LoginFlow::askDirectory();
}

void LoginFlow::connectServer() {
  if (!hasAddress(NetGlobalData.m_tLastLoginInfo))
    return askToRetry(LangMgr::get("TEXT_RECONNECT"), askDirectory);
  flow.road = Road::Connecting;
  Tips::showLoading(60);
  SocketConnect::connectSocket(callback<&onOutcome>());
}

void LoginFlow::retryIfMissed(std::function<void()> again) {
  const bool isMissed = isLoggingIn() || !flow.waiting.empty() || !flow.lost.empty() ||
                        NetGlobalData.m_bConnAllTheTime || flow.stage == Stage::LeavingFirstBattle;
  if (!isMissed) return GlobalFunc::setPauseAfterConnect(true);
  askToRetry(LangMgr::get("TEXT_RECONNECT"), std::move(again));
}

void LoginFlow::giveUpConnection() {
  SocketConnect::_closeConnect();
  Tips::hideLoading();
  onOutcome(SocketConnect::Outcome::Fail);
}

// ---- taking a lost login up again

namespace {

/// Nobody waits for the reply; after another loss all this is asked for anew.
void askFor(MessageId message, const Ref<Table>& fields = make<Table>()) {
  ProtocolProcessorCommon::send_ProtocolProcessor(message, fields, false, true);
}

enum class Waiting { Orders, LookUps };

/// Sends those that wait, in their order. When the connection goes in the middle, the rest stays. Gives what
/// was sent.
std::vector<MessageId> sendWaiting(Waiting which) {
  std::vector<MessageId> sent;
  const auto isMeant = [=](const Request& one) {
    return ProtocolProcessorCommon::isLookUp(one) == (which == Waiting::LookUps);
  };
  while (LoginFlow::isConnected()) {
    const auto next = std::ranges::find_if(flow.waiting, isMeant);
    if (next == flow.waiting.end()) break;
    const Request request = *next;
    flow.waiting.erase(next);
    ProtocolProcessorCommon::sendRequest(request);
    sent.push_back(request.message);
  }
  return sent;
}

/// To those who hear of refusals it is as if the server had refused them without a word. What the screen
/// shows may be wrong by now.
void tellLost() {
  if (flow.lost.empty()) return;
  keep({Define::VIP_GetVipStatusData, table()});  // behind the loading tip: nobody presses an old price
  GlobalFunc::updateWndStuff();
  for (const Request& request : std::exchange(flow.lost, {})) {
    ProtocolProcessorCommon::dispatch(Define::ERROR_ProtocolError,
                                      table({{"nCode", 0},
                                             {"sCause", ""},
                                             {"nErrorType", request.message.main},
                                             {"nErrorSubType", request.message.sub},
                                             {"nSubmitErrorType", 0}}));
    request.refused();
  }
}

/// The player may have left his guild or been let in without hearing of it.
void followGuild(const Table& role) {
  if (role["nConsortiaId"] == 0) playerRecord("PlayerInfoBase").set("HasConsortia", false);
  Modules::tell("WndConsortia:followMembership");
}

/// What may have changed while the client was away, and what the server tells again only after it was asked.
void refreshState(const std::vector<MessageId>& sent) {
  for (const MessageId request :
       {Define::VIP_GetVipStatusData, Define::ACCOUNT_GetAllStatus, Define::SKILL_GetSkillAttribute,
        Define::PET_GetPetSkillAttribute, Define::PLAYER_GetEffectInfoList})
    if (!std::ranges::count(sent, request)) askFor(request);
}

}  // namespace

void LoginFlow::loginRestored(const Ref<Table>& role) {
  flow.road = Road::Free;
  SocketConnect::setConnectStatus(GlobalDefine::ConnectStatus::CONNECTED);
  NetGlobalData.m_bReConnect = false;
  askFor(Define::ACCOUNT_SetToken, table({{"sToken", GlobalData.m_tDeviceInfo.sTokenId}}));
  askFor(Define::TASK_GetTaskList, table({{"nPlayerId", role->get("nPlayerId")}}));
  MapProcess::sendPlayerMove(MapProcess::Act::move);  // the server has taken him out of the town
  followGuild(*role);
  tellLost();
  sendWaiting(Waiting::Orders);
  ProtocolProcessorCommon::refreshScreen();     // the orders change what it shows, and so does a new day
  refreshState(sendWaiting(Waiting::LookUps));  // what he waits to see may belong to a list on the screen
  MapProcess::reconnectChkNewestPointData(*role);
  GlobalFunc::setPauseAfterConnect(true);
}

void NetGlobalDataTable::setConnAllTheTime(bool allTheTime) {
  m_bConnAllTheTime = allTheTime;
  const bool isLost = SocketConnect::_getConnectStatus() == GlobalDefine::ConnectStatus::DISCONNECT;
  const bool hasEnded = flow.stage == Stage::Idle;  // the login, and he has been told why
  if (!allTheTime || !isLost || hasEnded) return;
  m_bReConnect = true;
  LoginProcess::restoreConnection();
}
