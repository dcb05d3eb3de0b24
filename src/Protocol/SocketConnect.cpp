/*
 * Keeps one connection to the game server going as a small state machine over a shared socket.
 * connectSocket closes what was there and runs startSocket after a short delay; onConnected,
 * onFailed and onLost then set the status and either try again or pass an Outcome to the stored
 * callback. One timer gives the socket its turns, another checks each second whether a heartbeat
 * is due. The reconnect flags and the retry counter live in NetGlobalData and decide which path
 * the handlers take.
 */
#include "Protocol/SocketConnect.h"

#include "Global/Config/Config.h"
#include "Global/Net/NetGlobalData.h"
#include "Global/Scene/SceneSwitch.h"
#include "Global/State/GlobalData.h"
#include "Global/State/GlobalDefine.h"
#include "Global/Text/LangMgr.h"
#include "Global/View/Tips.h"
#include "Protocol/Login/SceneReturn.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "SDK/juxStatistic.h"
#include "core/error.h"
#include "platform/device/clock.h"
#include "platform/net/gamesocket.h"
#include "platform/ui/scheduler.h"

using SocketConnect::Outcome;

namespace {

constexpr double startDelay = 0.1;
constexpr int secondsOfSilenceAfterReconnect = 15;
constexpr const char* pageOfStatistics = "Sockect连接";

int status = GlobalDefine::ConnectStatus::DISCONNECT;
int64_t nextHandshakeTime = 0;
Callback outcomeCallback;

/// A timer that runs once at most.
class Timer {
 public:
  void start(Callback work, double interval) {
    stop();
    handle_ = Scheduler::schedule(std::move(work), interval);
  }
  // The handle goes back to 0 before unscheduling, so that a second stop can't hit the same handle
  // again.
  void stop() { Scheduler::unschedule(std::exchange(handle_, 0)); }

 private:
  int handle_ = 0;
} startTimer, pumpTimer, heartbeatTimer;

KScpMutiRegSocket& gameSocket() { return KScpMutiRegSocket::getInstance(); }

void pump() { gameSocket().breath(); }

void runTimers(double pumpInterval) {
  pumpTimer.start(callback<&pump>(), pumpInterval);
  heartbeatTimer.start(callback<&SocketConnect::doHandshake>(), 1);
}

void startSocket();

void tell(Outcome outcome) {
  // Works on a copy, because the callee may call connectSocket, which replaces outcomeCallback
  // while it is still running.
  const Callback call = outcomeCallback;
  call(outcome);
}

/// A guild boss battle asks to hear of the next loss itself.
bool isLossOfBossBattle() { return std::exchange(GlobalData.m_bSpeciDealDisConnext, false); }

void attemptEnded() {
  Tips::hideLoading();
  juxStatistic::endLogPageView(pageOfStatistics);
}

void onConnected() {
  Tips::hideLoading();
  NetGlobalData.m_nReConnectTimes = 0;
  ProtocolProcessorCommon::m_bReConnectSend = false;
  if (NetGlobalData.m_bReConnect) {
    // Heartbeats need CONNECTED, so after a reconnection none goes out until setConnectStatus
    // raises the status.
    status = GlobalDefine::ConnectStatus::RECONNECTING;
    gameSocket().setTimeoutSecond(secondsOfSilenceAfterReconnect);
  } else {
    status = GlobalDefine::ConnectStatus::CONNECTED;
  }
  tell(Outcome::Success);
}

void onFailed() {
  attemptEnded();
  status = GlobalDefine::ConnectStatus::DISCONNECT;
  if (isLossOfBossBattle()) return tell(Outcome::FailSpecil);
  if (NetGlobalData.m_bReConnect) return tell(Outcome::Fail);
  // Here the attempt ends without any outcome being told.
  if (NetGlobalData.m_bNoReConnect) return;
  if (GlobalFunc::isSceneRunning("SceneLogin")) return tell(Outcome::Fail);
  NetGlobalData.m_bReConnect = true;
  if (NetGlobalData.m_nReConnectTimes >= Config::get("m_RetryConnectTime").integer())
    return tell(Outcome::Fail);
  // With a limit of 3 and a count of 0, the count becomes 1 and a new attempt starts at once,
  // without telling the caller.
  ++NetGlobalData.m_nReConnectTimes;
  startSocket();
}

void onLost() {
  attemptEnded();
  NetGlobalData.m_nReConnectTimes = 0;
  if (NetGlobalData.m_bNoReConnect) return;  // still as if connected, so that no request logs in again
  status = GlobalDefine::ConnectStatus::DISCONNECT;
  if (isLossOfBossBattle()) return tell(Outcome::FailSpecil);
  NetGlobalData.m_bReConnect = true;
  // While retries are allowed the loss itself isn't told: the caller hears the outcome of the new
  // attempt instead. FailTimeOut is left for a limit of 0 or less.
  if (Config::get("m_RetryConnectTime").integer() > 0) return startSocket();
  tell(Outcome::FailTimeOut);
}

void startSocket() {
  // The delayed start must end its own timer, which would otherwise connect again at each
  // interval.
  startTimer.stop();
  check(bool(NetGlobalData.m_tLastLoginInfo), "no server is chosen");
  const Table& server = *NetGlobalData.m_tLastLoginInfo;
  const std::string address(server["address"].text());
  const int port = server["port"].toNumber().integer();

  if (NetGlobalData.m_bReConnect) GlobalFunc::setPauseAfterConnect(false);
  Tips::showLoading();
  Tips::setLoadingRemark(LangMgr::get("TEXT_LOADINGNOTICE_CREATESOCK"));
  gameSocket().setReceiver(ProtocolProcessorCommon::wantedFormat, ProtocolProcessorCommon::dispatch);
  gameSocket().connect(address, port, callback<&onConnected>(), callback<&onFailed>(), callback<&onLost>());
  gameSocket().breath();
  runTimers(0);
  juxStatistic::beginLogPageView(pageOfStatistics);
}

}  // namespace

void SocketConnect::connectSocket(Callback outcome) {
  _closeConnect();
  outcomeCallback = std::move(outcome);
  startTimer.start(callback<&startSocket>(), startDelay);
}

void SocketConnect::_closeConnect() {
  startTimer.stop();
  gameSocket().closeSocket();
  killAlive();
  status = GlobalDefine::ConnectStatus::DISCONNECT;
}

int SocketConnect::_getConnectStatus() { return status; }
void SocketConnect::setConnectStatus(int newStatus) { status = newStatus; }

void SocketConnect::keepAlive(double interval) {
  runTimers(interval);
  Tips::hideLoading();
}

void SocketConnect::killAlive() {
  pumpTimer.stop();
  heartbeatTimer.stop();
}

void SocketConnect::doHandshake() {
  const int64_t now = Clock::seconds();
  const int64_t next = now + Config::get("m_nHandshakeInterval").integer();
  // With an interval of 30 and the clock at 1000, a stored time of 1010 waits and one of 999
  // sends, then stores 1030. If the clock is set back to 500, 1030 lies beyond 530, so a heartbeat
  // goes out at once instead of after a long silence.
  const bool clockWentBack = nextHandshakeTime > next;
  if (status != GlobalDefine::ConnectStatus::CONNECTED || (nextHandshakeTime >= now && !clockWentBack))
    return;
  setNextHandshakeTime(next);
  ProtocolProcessorCommon::send_ProtocolProcessor(ProtocolDefine::SYSTEM_ShakeHands, table({{"nCode", 0}}),
                                                  false, true);
}

void SocketConnect::setNextHandshakeTime(int64_t second) { nextHandshakeTime = second; }
