// What comes before a connection: the update check, the server list, and waiting while the servers are
// closed.
#include "Global/Config/Config.h"
#include "Global/Config/VersionFiles.h"
#include "Global/Debug/DebugUnit.h"
#include "Global/Device/PlatformCheck.h"
#include "Global/Net/HttpConnect.h"
#include "Global/Net/NetGlobalData.h"
#include "Global/State/GlobalData.h"
#include "Global/Text/LangMgr.h"
#include "Global/Util/Modules.h"
#include "Global/View/Tips.h"
#include "Protocol/Login/LoginFlow.h"
#include "Protocol/SocketConnect.h"
#include "SDK/PostPlayerEvent.h"
#include "core/registry.h"
#include "platform/device/clock.h"
#include "platform/io/json.h"

using LoginFlow::flow, LoginFlow::Road;

// ---- update check

namespace {

/// Takes the screen when the whole game must be updated and can be. Otherwise it goes on as it is.
bool openUpdate(const Value& answer) {
  if (!answer["updateRet"].truthy() || GlobalFunc::isWin32()) return false;
  return Modules::tell("SceneAutoUpPanel:openSceneAutoUpPanel").truthy();
}

void onUpdateAnswer(bool failed, std::string_view text, const Callback& done) {
  Value answer = failed ? nil : tryParseJson(text);
  PostPlayerEvent::postEvent(PostPlayerEvent::event_checkUpdateFinish,
                             table({{"isSuccess", !failed}, {"isJson", answer.isTable()}}));
  if (!answer.isTable()) {
    LoginFlow::showTip(Tips::YesHightNoCloseOut, LangMgr::get("TEXT_RECONNECT_UPDATE"),
                       [done] { LoginProcess::chkIsNeedUpdate(done); });
    return;
  }
  NetGlobalData.m_bExtUpdateRet = answer["extUpdateRet"].truthy();
  if (!openUpdate(answer)) done();
}

}  // namespace

void LoginProcess::chkIsNeedUpdate(Callback done) {
  if (!NetGlobalData.m_tThirdAuthorizeInfo) NetGlobalData.setGlobalA();
  PostPlayerEvent::postEvent(PostPlayerEvent::event_checkUpdate);
  const auto extra = InstallVersionInfo::getExtVersions();
  HttpConnect::connectHttp(
      {.kind = HttpConnect::Kind::UPDATE,
       .addresses = Config::getUpdateServList(),
       .retries = Config::get("m_UpdateRetryTime").integer(),
       .parameters = table({{"installVersion", InstallVersionInfo::getInstallVersion()},
                            {"updateVersion", InstallVersionInfo::getUpdateXmlUpdateVersion()},
                            {"extInstallVersion", extra.install},
                            {"extUpdateVersion", extra.update}})},
      callback([done](bool failed, std::string_view text) { onUpdateAnswer(failed, text, done); }));
}

// ---- server directory

namespace {

/// What the servers are asked for.
struct Goal {
  std::function<void()> reach;
  bool worksWhenClosed;  // a player may look at closed servers, but not play there
};

void askDirectoryFor(const Goal& goal);

/// The servers are closed. While their return is known to be near, the directory is asked again and again.
void onMaintenance(const std::string& notice, const Goal& goal) {
  const double left = GlobalData.m_nServRepairReConnect.value_or(0) - static_cast<double>(Clock::seconds());
  if (left > 0) {
    flow.road = Road::Maintenance;
    Tips::showLoading(left);
    Tips::setLoadingRemark(LangMgr::format("TEXT_LOADINGNOTICE_MAINTENANCE", left));
    LoginFlow::after(2, [goal] { askDirectoryFor(goal); });
  } else if (NetGlobalData.m_bReConnect) {
    LoginFlow::askToRetry(notice, LoginFlow::askDirectory);
  } else {
    // On the splash the notice waits for the login scene.
    GlobalDoOrderRecord::insertRecord(
        {.sName = "maintenance",
         .work = callback([notice] { LoginFlow::showTip(Tips::YesHight, notice); }),
         .fChkFinish = callback([] { return !Tips::isBoxShown(); }),
         .nIndex = 99});
    LoginFlow::showLoginCover(false);
    if (goal.worksWhenClosed) goal.reach();
  }
}

void onDirectory(const Value& answer, const Goal& goal) {
  const auto merged = NetGlobalData.setGlobalC(answer);
  if (auto notice = NetGlobalData._checkIsAllServerRepairing()) return onMaintenance(*notice, goal);
  if (std::exchange(NetGlobalData.m_bChgServer, false)) return;
  if (!NetGlobalData.setGlobalB(merged))
    return LoginFlow::showTip(Tips::YesHight, LangMgr::get("TEXT_RECONNECT_NOSERV"), LoginFlow::askDirectory);
  if (auto notice = NetGlobalData.noticeOfClosedServer()) return onMaintenance(*notice, goal);
  goal.reach();
}

/// [servers, other information]
bool isDirectory(const Value& answer) {
  return answer.isTable() && answer[1].isTable() && answer[2].isTable();
}

void askDirectoryFor(const Goal& goal) {
  flow.road = Road::Directory;
  PostPlayerEvent::postEvent(PostPlayerEvent::event_startIpdConnect);
  auto onAnswer = [run = flow.run, goal](bool failed, std::string_view text) {
    PostPlayerEvent::postEvent(PostPlayerEvent::event_finishIpdConnect, table({{"isSuccess", !failed}}));
    if (run != flow.run) return;
    flow.road = Road::Free;
    Value answer = failed ? nil : tryParseJson(text);
    if (isDirectory(answer)) return onDirectory(answer, goal);
    LoginFlow::retryIfMissed([goal] { askDirectoryFor(goal); });
  };
  HttpConnect::connectHttp({.kind = HttpConnect::Kind::IPD,
                            .addresses = Config::getIpdServList(),
                            .retries = Config::get("m_IpdRetryTime").integer()},
                           callback(onAnswer));
}

}  // namespace

void LoginProcess::connectIpd(Callback done) {
  askDirectoryFor({[done] { done(); }, true});
}
void LoginFlow::askDirectory() {
  if (isConnected()) return;  // the player answers an old question
  askDirectoryFor({connectServer, false});
}
