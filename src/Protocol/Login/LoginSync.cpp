// From the role login into the game: the start-up requests, the wait for what the game can't do without, and
// the way into the town, for a new player by way of the first battle.
#include <algorithm>
#include <string>
#include <vector>

#include "Global/Config/Config.h"
#include "Global/Debug/DebugUnit.h"
#include "Global/Device/AudioMgr.h"
#include "Global/Device/PlatformCheck.h"
#include "Global/Net/NetGlobalData.h"
#include "Global/Scene/SceneInf.h"
#include "Global/Scene/SceneNames.h"
#include "Global/Scene/SceneSwitch.h"
#include "Global/State/BattleMode.h"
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
#include "Protocol/Player/PlayTimeLimits.h"
#include "Protocol/Player/PlayerDress.h"
#include "Protocol/Player/PlayerProcess.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "Protocol/SocketConnect.h"
#include "Protocol/Stages/MapProcess.h"
#include "Records/Record.h"
#include "SDK/PostPlayerEvent.h"
#include "SDK/SDKManager.h"
#include "SDK/juxStatistic.h"
#include "core/registry.h"
#include "platform/device/bridges.h"
#include "platform/io/json.h"
#include "platform/ui/uisystem.h"

using LoginFlow::flow, LoginFlow::Road, LoginFlow::Stage;
namespace Define = ProtocolDefine;

namespace {

/// The running way into the game.
struct Sync {
  bool newPlayer = false;  // goes into the first battle
  int chapter = 0;         // where the player was last
  ptrdiff_t arrived = 0;   // how much of what is awaited
  double lastProgress = 0;
} syncing;

void sendQuietly(MessageId message, const Ref<Table>& fields = make<Table>()) {
  ProtocolProcessorCommon::send_ProtocolProcessor(message, fields, false);
}

const Record& playerBase() { return playerRecord("PlayerInfoBase"); }

const Value& chosenServer(std::string_view field) { return NetGlobalData.m_tLastLoginInfo->get(field); }

// ---- start-up requests

void doWhatBeforeNewTeach() {
  LoginFlow::regAll({"SYSTEM"});
  sendQuietly(Define::SYSTEM_GetIslandState);
  LoginFlow::regAll({"SKILL", "PET", "ERROR", "POINTS"});
  SocketConnect::doHandshake();
}

/// Voice chat of the world and of the guild.
void enterChatRooms() {
  const Table& kept = Config::get("m_tRecordChat").table();
  auto rooms = table({{"UserId", ChatProcess::getPlayerKey()},
                      {"WorldRoomId", GlobalData.m_sWorldRoomId},
                      {"GroupRoomId", GlobalData.m_sGroupRoomId},
                      {"GroupId", ChatProcess::getConsortiaKey()},
                      {"WorldMessageCount", kept["WorldChat"].toText()},
                      {"GroupMessageCount", kept["GuildChat"].toText()},
                      {"PrivateMessageCount", kept["PrivateChat"].toText()}});
  Bridge::call("JuxQinJiaIMInterface", "login", toJson(rooms));
  Bridge::call("JuxQinJiaIMInterface", "clearCache");
}

void doWhatBeforeTown() {
  GlobalFunc::regCommonAll();
  sendQuietly(Define::ACCOUNT_GetAllStatus);
  sendQuietly(Define::VIP_GetVipStatusData);
  enterChatRooms();
  sendQuietly(Define::TASK_GetTaskList, table({{"nPlayerId", playerBase().get("PlayerId")}}));
  MapProcess::_requestGetSectionList();
  Modules::tell("CellTeach:parseXMLData");
  SocketConnect::doHandshake();
}

// ---- what the device and outside services learn

/// Pushes go to the players of a level, VIP level or channel.
void setPushTags() {
  auto setTag = [](const char* name, const Value& value) {
    Bridge::call("XGPushInterface", "setTag", std::string(name) + value.toText());
  };
  setTag("VipLevel_", playerBase().get("PlayerVipLevel"));
  setTag("PlayerLevel_", playerBase().get("PlayerLevel"));
  setTag("ChannelId_", Config::getServerData("channel"));
}

void tellChannelSDK() {
  auto base = [](std::string_view member) { return playerBase().get(member).toText(); };
  const std::string serverId = chosenServer("serviceId").toText();
  const std::string serverName = chosenServer("serviceName").textOr("");
  auto player = table({{"roleId", base("PlayerId")},
                       {"roleName", base("PlayerName")},
                       {"roleLevel", base("PlayerLevel")},
                       {"vipLevel", base("PlayerVipLevel")},
                       {"zoneId", serverId},
                       {"zoneName", serverName},
                       {"serverId", serverId},
                       {"serverName", serverName},
                       {"isNew", syncing.newPlayer ? "1" : "0"}});
  SDKManager::CollectUserData(toJson(table({{"funcode", "playerInfo"}, {"player", player}})));
  if (!syncing.newPlayer) SDKManager::checkMissOrder(GlobalFunc::makeJson({{"funcode", "checkMissOrder"}}));
}

void connectGamepad() {
  if (!ProjectCfg::isOn("UseExternalHandle")) return;
  auto handler = [](const char* name) {
    return NamedFunctions::find("PlayerController:" + std::string(name));
  };
  Bridge::call("JuxHandleInterface", "initCallbackFunction", handler("responseOnButtonDown"),
               handler("responseOnButtonUp"), handler("responseOnButtonPressure"),
               handler("responseLeftStick"), handler("responseRightStick"));
}

// ---- into the game

void enterFirstBattle() {
  flow.stage = Stage::FirstBattle;
  enterScene({.m_nChapterId = 1,
              .m_nSceneId = 1,
              .m_sFileName = BattleUtil::getBattleFileName(BT_MODE_NEW, 1, 1),
              .m_nBattleMode = BT_MODE_NEW,
              .m_bIsFirstIntoGame = true});
}

void enterTown() {
  const bool firstIntoGame = flow.stage == Stage::LeavingFirstBattle;
  flow.stage = Stage::InGame;
  LoginFlow::expectAnswer([] {  // the town's map
    return GlobalFunc::isSceneRunning("SceneLogin") || GlobalFunc::isSceneRunning("SceneCreateRole");
  });
  GlobalFunc::returnSceneTown({}, false, firstIntoGame);
}

/// The later chapters stand in a resource package of their own.
void offerExtraPackage() {
  const bool isNeeded = syncing.chapter >= Config::get("m_nIncrementalPackageSectionId").integer();
  if (!isNeeded || !NetGlobalData.m_bExtUpdateRet.value_or(false)) return enterTown();
  auto onAnswer = [run = flow.run](int answer) {
    if (run != flow.run) return;
    const bool downloads =
        answer == GlobalDefine::MsgBoxRet::RET_CONFIRM &&
        Modules::tell("SceneAutoUpPanel:openSceneAutoUpPanel", "DOWNLOADFLAG_EXTENDUPDATEQUICK").truthy();
    if (!downloads) enterTown();
  };
  Tips::openBox(Tips::YesOrNo, LangMgr::get("TEXT_ISDOWNEXTUPDATE_MSG"), callback(onAnswer));
}

void enterGame() {
  PostPlayerEvent::setServiceName(chosenServer("serviceId"));
  connectGamepad();
  if (syncing.newPlayer) {
    auto afterVideo = [run = flow.run] {
      if (run == flow.run) enterFirstBattle();
    };
    return GlobalFunc::seeCGAnimation(GlobalFunc::IntroVideo::BeforeFirstTown, callback(afterVideo));
  }
  juxStatistic::setPlayerInfo(*PlayerProcess::statisticsOfPlayer());
  PlayerProcess::preLoadBattleLook();
  offerExtraPackage();
}

// ---- the wait

/// What the game needs at once; the town also the status with its red dots.
std::vector<TableSync::Flag> awaited() {
  using namespace TableSync;
  std::vector flags = {bSYSTEM_GetIslandState,    bSKILL_GetSkillAttribute, bPET_GetSkillAttribute,
                       bPLAYER_GetEffectInfoList, bSYSTEM_GetGunFeature,    bSYSTEM_GetBulletGroup,
                       bSYSTEM_GetBullet,         bSYSTEM_GetNpcProperty,   bSYSTEM_GetNpcTemplate,
                       bSYSTEM_GetNpcParam,       bSKILL_GetSkillList,      bSKILL_GetBuffList};
  if (!syncing.newPlayer) flags.push_back(bACCOUNT_GetAllStatus);
  return flags;
}

/// Minors who have played for long are sent to rest.
bool isAllowedToPlay() {
  const bool isReturning = flow.stage == Stage::Sync && !syncing.newPlayer;
  if (!isReturning || !TableSync::isReady(TableSync::bSYSTEM_GetIslandState)) return true;
  return !GlobalFunc::chkNeedIndulge() || PlayerProcess::doIndulgeChkLogin();
}

/// True when the wait is over, one way or the other.
bool doChkFinish(int run) {
  if (run != flow.run) return true;
  if (!isAllowedToPlay()) {
    LoginProcess::endLogin();
    LoginFlow::showLoginCover(false);
    return true;
  }
  const auto flags = awaited();
  const auto arrived = std::count_if(flags.begin(), flags.end(), TableSync::isReady);
  const double now = Util::getClockTime();
  if (arrived > syncing.arrived || flow.road != Road::Free) syncing.lastProgress = now;
  syncing.arrived = arrived;
  if (arrived == std::ssize(flags)) {
    enterGame();
    return true;
  }
  if (now - syncing.lastProgress < LoginFlow::secondsWithoutProgress) return false;
  LoginProcess::noticeReLogin(LangMgr::get("TEXT_BACKLOGIN"));
  return true;
}

void waitUntilReady() {
  syncing.arrived = 0;
  syncing.lastProgress = Util::getClockTime();
  GlobalChkRecordScheduler::insertRecordScheduler("doChkFinish", callback<&doChkFinish>(), flow.run, 0);
  GlobalChkRecordScheduler::startRecordScheduler(true);
}

}  // namespace

void LoginFlow::startSync(const Ref<Table>& role) {
  flow.stage = Stage::Sync;
  syncing = {.newPlayer = role->get("bIsNew").truthy() && !GOLBLE_SWITCH::DEBUG_CLOSE_NEWTEACHING,
             .chapter = role->get("sMapId").toNumber().integerOr(1)};
  if (isPublisherEdition())
    Bridge::call("AppCpaInterface", "onLogin", NetGlobalData.m_tThirdAuthorizeInfo->get("accountId"));
  TableSync::start(syncing.newPlayer);
  doWhatBeforeNewTeach();
  if (!syncing.newPlayer) doWhatBeforeTown();
  GlobalFunc::readPlayerSysConf();
  setPushTags();
  tellChannelSDK();
  waitUntilReady();
  ++flow.question;
}

void LoginProcess::goTownFromNewTeach() {
  if (flow.stage != Stage::FirstBattle) return;  // several ends of the battle may call at once
  flow.stage = Stage::LeavingFirstBattle;
  syncing.newPlayer = false;
  TableSync::fetchOutdated();
  doWhatBeforeTown();
  waitUntilReady();
}
