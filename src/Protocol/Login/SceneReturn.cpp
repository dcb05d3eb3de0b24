/*
 * Picks a town's map from the local cache or the server and enters the town with it, and runs the
 * steps that precede a return to the login. A town request is asynchronous: its reply goes through
 * MapProcess::mapOfReply, which gives either the new map or the kept one, and then into
 * enterScene. GlobalData.m_tSceneList links the two paths, as a town noted there by a reply is
 * read from the cache on later visits. Other scenes are built by name through Modules.
 */
#include "Protocol/Login/SceneReturn.h"

#include "Global/Config/Config.h"
#include "Global/Device/PlatformCheck.h"
#include "Global/Scene/Playing.h"
#include "Global/Scene/SceneInf.h"
#include "Global/Scene/SceneNames.h"
#include "Global/Scene/SceneSwitch.h"
#include "Global/State/BattleMode.h"
#include "Global/State/GlobalData.h"
#include "Global/Util/Modules.h"
#include "Protocol/Chat/ChatProcess.h"
#include "Protocol/Login/LoginProcess.h"
#include "Protocol/Player/PlayTimeLimits.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "Protocol/Stages/MapCache.h"
#include "Records/Record.h"
#include "SDK/ThridSwitch.h"
#include "SDK/juxStatistic.h"
#include "core/error.h"
#include "core/registry.h"
#include "platform/device/bridges.h"

namespace {
OFFER(GlobalFunc, returnSceneLogin)

/// The caches of level data are named by battle modes; this one holds the towns.
constexpr int townMaps = BattleMode::BT_MODE_NORMAL;

/// Scenes build their root frames themselves.
Ref<HXUIElement> buildScene(const std::string& scene) {
  // "SceneLogin" becomes a call of "SceneLogin:createElement", so the name must be that of a
  // module which offers this function.
  return &objectAs<HXUIElement>(Modules::call(scene + ":createElement").object());
}

int lastTown() {
  const Record* sections = findPlayerRecord("MapSectionData");
  check(sections, "returnSceneTown: the player's maps are not known yet");
  return sections->get("PlayerLastSceneId").toNumber().integer();
}

SceneInf townInf(int town, bool fromBattle, bool firstIntoGame) {
  return {.m_nChapterId = town,
          .m_nSceneId = town,
          .m_sFileName = BattleUtil::getBattleFileName(BT_MODE_NORMAL, town),
          .m_nBattleMode = BT_MODE_NORMAL,
          .m_bIsTown = true,
          .m_bFromBattle = fromBattle,
          .m_bIsFirstIntoGame = firstIntoGame};
}

/// Asks for a town's map and enters it. `known` is the time of the map that is here, `isLost` says that there
/// is none although the server thinks so.
void requestTown(const SceneInf& inf, const Value& known, bool isLost = false) {
  const int town = inf.m_nSceneId;
  // The reply comes after this function has returned, so the lambda holds copies of what it uses.
  const auto enter = [=](const Table& reply) {
    const Value map =
        MapProcess::mapOfReply(reply, "vbyChapterData", "Section" + std::to_string(town), town, townMaps);
    // Nil means that the server sent no data and the file that should hold the map gives none
    // either.
    if (!map.isNil()) {
      GlobalData.m_tSceneList[town] = true;
      return enterScene(inf, map);
    }
    // The second request passes isLost, so a second reply without a map stops here instead of
    // asking for ever.
    check(!isLost, "the server has no map of the town " + std::to_string(town));
    requestTown(inf, MapProcess::_getCurTime(), true);  // no old map has that time, so it sends one
  };
  ProtocolProcessorCommon::ask(ProtocolDefine::POINTS_GetChapterInfo,
                               table({{"nChapterId", town}, {"sUpdateTime", known}}), callback(enter));
}

void requestTown(const SceneInf& inf) {
  requestTown(inf, MapProcess::knownUpdateTime(inf.m_nSceneId, townMaps));
}
}  // namespace

void GlobalFunc::returnSceneTown(std::optional<int> sceneId, bool fromBattle, bool firstIntoGame) {
  if (Config::getTestSceneMode()) return replaceScene(buildScene("SceneTest"));
  const int town = sceneId ? *sceneId : lastTown();
  const SceneInf inf = townInf(town, fromBattle, firstIntoGame);
  // The first entry into the game tries the file without looking for the town in the list.
  // Otherwise a town that the list lacks goes to the server even if a file exists, which lets the
  // server compare times.
  bool fetched = firstIntoGame || GlobalData.m_tSceneList.contains(town);
  Value map = fetched ? MapProcess::_readGeneralPointInfo("Section" + std::to_string(town), townMaps) : nil;
  // A map that the cache can't give is nil and so falls back to the server.
  map.isNil() ? requestTown(inf) : enterScene(inf, map);
}

void GlobalFunc::requestSceneTown() { requestTown(townInf(lastTown(), false, false)); }

void GlobalFunc::returnCurSceneTown() { returnSceneTown(); }
OFFER(GlobalFunc, returnCurSceneTown)

// ---- login

void GlobalFunc::returnSceneLogin() {
  if (isSceneRunning("SceneLogin")) return;
  if (chkNeedIndulge360()) PlayerProcess::doIndulgeLoginOut();
  // Has to come before the switch, because it does nothing once SceneLogin is running.
  beforReturnSceneLogin();
  replaceSceneOf("SceneLogin");
}

void GlobalFunc::replaceSceneOf(std::string_view sceneClass) {
  replaceScene(buildScene(std::string(sceneClass)));
}

void GlobalFunc::beforReturnSceneLogin() {
  for (auto scene : {"SceneSplash", "SceneAutoUpPanel", "SceneLogin"})
    if (isSceneRunning(scene)) return;
  ChatProcess::writeChatFile();
  if (ChatProcess::isAutoDownLoading()) ChatProcess::closeAutoDownLoadChatAudio();
  LoginProcess::leaveGame();
  GlobalData.m_tNPCTalkInfo.reset();
}

// ---- around them

void GlobalFunc::regCommonAll() { ProtocolProcessorCommon::regAllProcessors(); }

void GlobalFunc::seeCGAnimation(IntroVideo when, Callback done) {
  // The statistics get these names as they stand; they mean roughly "CG at the splash" and "CG
  // before the beginners' village".
  const char* page = when == IntroVideo::BeforeLogin ? "闪屏时CG" : "新手村前CG";
  juxStatistic::beginLogPageView(page);
  if (!isWin32() && ThridSwitch::getSwitch("JuxMediaPlayerInterface"))
    Bridge::call("JuxMediaPlayerInterface", "playLocalVideo", "video/video.mp4", true, false, done);
  else
    done();
  juxStatistic::endLogPageView(page);
}

void GlobalFunc::setPauseAfterConnect(bool connected) {
  if (SceneController* running = Playing::controller()) running->connectStatusCallBack(connected);
}
