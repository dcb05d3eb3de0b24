/*
 * Takes a visit from loading to play and out again as a chain in which one step starts the next.
 * The root's schedule serves the waiting steps in turn: doChkPreLoad, waitForEndLoading,
 * waitForRole and at last scheduleUpdate, which drives the controller. Between the second and the
 * third the loading window has the say, since its callback is showBattleBeginAni. If there is no
 * controller or map, or the world can't be built, giveUp ends the chain with a way back.
 */
#include "Scenes/GameSceneBase.h"

#include "Battle/World/BattleProfile.h"
#include "Battle/World/GameControllBase.h"
#include "Battle/World/SpriteManage.h"
#include "Battle/World/World.h"
#include "Global/Config/Config.h"
#include "Global/Debug/DebugUnit.h"
#include "Global/Device/AudioMgr.h"
#include "Global/State/GlobalData.h"
#include "Global/Text/LangMgr.h"
#include "Protocol/Login/LoginProcess.h"
#include "Protocol/Login/SceneReturn.h"
#include "Protocol/SocketConnect.h"
#include "Protocol/Stages/MapCache.h"
#include "Scenes/PlayerController.h"
#include "UI/BattleHud/CellCompass.h"
#include "UI/Common/WndShowLog.h"
#include "UI/Common/WndShowTip.h"
#include "UI/Debug/SceneTest.h"
#include "UI/Loading/WndLoading.h"
#include "UI/Talk/WndTalking.h"
#include "UI/Teach/CellSkipForceUI.h"
#include "UI/Teach/CellTeach.h"
#include "UI/WindowKeys.h"
#include "core/registry.h"
#include "platform/device/bridges.h"
#include "platform/device/clock.h"
#include "platform/device/heap.h"
#include "platform/net/gamesocket.h"
#include "platform/ui/containers.h"
#include "platform/ui/images.h"
#include "platform/ui/touch.h"

SCP_METHODS(GameSceneBase, onIntoTest, onIntoSceneBattle, onCloseTeach, doChkPreLoad, waitForEndLoading,
            waitForRole, scheduleUpdate, onKeyboardClicked)

namespace {
/// A connection that stays silent for so many seconds is lost. Loading takes its time.
constexpr int patienceLoading = 45, patiencePlaying = 15;
constexpr double socketInterval = 0.1;

/// Logs the heap's size and its growth since the last scene.
void showScpMemery() {
  static int64_t before = 0;
  // While printing is off, before isn't renewed, so the next change logged covers the scenes in
  // between as well.
  if (!DebugUnit::isPrinted(DebugUnit::Kind::general)) return;
  const int64_t now = heapKilobytes();
  tlog("heap in KB:", now, "change:", now - before);
  before = now;
}

OFFER(GameSceneBase, setSceneInf, setSceneSeverData)
}  // namespace

GameSceneBase* GameSceneBase::current() {
  return dynamic_cast<GameSceneBase*>(SpriteManage::getCurGameScene());
}

// ---- loading

void GameSceneBase::onOpen() {
  showScpMemery();
  KScpMutiRegSocket::getInstance().setTimeoutSecond(patienceLoading);
  m_tGameCtrl = newController();
  m_sceneFile = readSceneFile().tableOrNull();
  // giveUp is put off, so that onOpen and what a derived class does after it are done first. The
  // loading window isn't open yet, which is why giveUp checks for it.
  if (!m_tGameCtrl || !m_sceneFile) return after(0, [this] { giveUp(); });
  m_tGameCtrl->m_tGameScene = this;
  m_tGameCtrl->start(*this, battleHud());
  m_tWndLoading = WndLoading::onOpenWnd(root(), callback<&GameSceneBase::showBattleBeginAni>(this));
  setProgressTo(20);
  after(0, [this] { addPreLoadData(); });
}

void GameSceneBase::setProgressTo(double percent) {
  if (m_tWndLoading) m_tWndLoading->setProgressPercentage(percent);
}

/// The map's own pictures come first.
void GameSceneBase::addPreLoadData() {
  std::vector<std::string> ofMap;
  const Table* pictures = m_sceneFile->get("sceneData").tableOrNull();
  if (pictures)
    for (const Value& picture : pictures->items()) {
      // An entry that isn't text becomes "" and joins the later pictures, like a path without
      // image/gameScene in it.
      std::string file = picture.textOr("");
      (file.find("image/gameScene") == file.npos ? m_tDelayPreAddImg : ofMap).push_back(file);
    }
  ImagePreLoader::addAllImageFile("scene", ofMap);
  root().enableSchedule("doChkPreLoad");
}

/// Layouts load beside the game from the login on.
void GameSceneBase::doChkPreLoad() {
  auto [finished, loaded] = ImagePreLoader::getIsAllImageLoadFinish();
  // The map's pictures bring the bar up to 70: loaded 0.5 shows 35.
  if (!finished) return setProgressTo(70 * loaded);
  // The schedule is still on here, so the flag is asked for again next time; initUI doesn't run
  // before it is set.
  if (!(m_bIsTown ? LoginProcess::m_bLoadXmlScpUIEnd : LoginProcess::m_bLoadXmlScpBattleEnd)) return;
  root().disableSchedule();
  ImagePreLoader::addAllImageFile("scene", m_tDelayPreAddImg);
  onLoading();
}

void GameSceneBase::onLoading() {
  initUI();
  CellSkipForceUI::addTo(root());
  setProgressTo(70);
  after(0, [this] { buildWorld(); });
}

void GameSceneBase::buildWorld() {
  // A failure leaves m_bInitGameFinish false, and the testers' commands of a battle stay without
  // effect.
  if (!guarded([&] { m_tGameCtrl->initData(*m_sceneFile, child("mapContainer")); })) return giveUp();
  m_bInitGameFinish = true;
  root().enableSchedule("waitForEndLoading");
}

/// Without a map that is any good the player can only go back.
void GameSceneBase::giveUp() {
  xlog("the scene can't be built:", m_sFileName, m_nBattleMode);
  if (m_bIsTown) MapProcess::forgetTownMap(m_nSceneId);
  if (m_tWndLoading) m_tWndLoading->root().removeFromParentAndCleanup();
  WndShowTip::openWnd(Tips::YesHightNoCloseOut, LangMgr::get("POINT_MAP_LOST"),
                      callback([isTown = m_bIsTown || m_bIsFirstIntoGame] {
                        // isTown was copied, so the answer needs nothing of the scene. A town that
                        // can't be built leads to the login, since returning to the town would ask
                        // for it again.
                        isTown ? GlobalFunc::returnSceneLogin() : GlobalFunc::returnCurSceneTown();
                      }));
}

void GameSceneBase::waitForEndLoading() {
  if (!ImagePreLoader::getIsAllImageLoadFinish().finished) return;
  // Goes before the 100: the full bar makes the loading window call showBattleBeginAni, which puts
  // waitForRole on the same schedule. Switched off afterwards, the scene could wait for good.
  root().disableSchedule();
  setProgressTo(100);
}

// ---- play

void GameSceneBase::showBattleBeginAni() {
  AudioMgr::playBackGroudMusic(backgroundMusic(), true);
  onStartOfPlay();
  root().enableSchedule("waitForRole");
}

void GameSceneBase::waitForRole() {
  if (!SpriteManage::getRole()) return;
  root().enableSchedule("scheduleUpdate");
  if (auto* frame = HXUIFrame::scpTo(&root())) frame->setEnableKeyboardHook(true);
  KScpMutiRegSocket::getInstance().setTimeoutSecond(patiencePlaying);
  SocketConnect::killAlive();
  SocketConnect::keepAlive(socketInterval);
  onPlay();
}

void GameSceneBase::scheduleUpdate(HXUIElement&, double seconds) {
  // m_nTimeStamp stands still in a pause; updateStill gets the seconds passed, not the clock.
  if (m_tGameCtrl->isPaused()) return m_tGameCtrl->updateStill(seconds);
  m_nTimeStamp += seconds;
  const int64_t began = Clock::ticks();
  m_tGameCtrl->update(m_nTimeStamp);
  // A tick counts as a microsecond: 45000 ticks make 45 milliseconds, which is logged as slow, and
  // 0.045 seconds for the profile.
  const double milliseconds = static_cast<double>(Clock::ticks() - began) / 1000;
  if (World* running = World::current()) running->updateCost = milliseconds;
  constexpr double slow = 30;
  if (milliseconds > slow) zlog("slow frame, milliseconds", milliseconds);
  if constexpr (GOLBLE_SWITCH::DEBUG_OPEN_ANALYSE) {
    battleProfile.addRecord(BattleProfile::totalUpt, milliseconds / 1000);
    battleProfile.calculateRecord(m_nTimeStamp);
  }
}

// ---- keyboard

void GameSceneBase::onKeyboardClicked(HXUIElement&, int message, int key) {
  constexpr std::string_view walking = "AWDS";  // in the order of the arrows' codes
  constexpr int firstArrow = 37;
  if (message == Keyboard::character) return;
  // Code 38 becomes walking[1], 'W', so an arrow and its letter count as one key from here on.
  if (key >= firstArrow && key < firstArrow + 4) key = static_cast<unsigned char>(walking[key - firstArrow]);
  const bool isDown = message == Keyboard::keyDown;
  if (isDown ? !m_heldKeys.insert(key).second : !m_heldKeys.erase(key)) return;  // it repeats, or was unheard
  // A talk lies below all windows. Who holds Space on when it is over fires.
  if (isDown && (WindowKeys::take(key) || (WndTalking::takeKey(key) && key != ' '))) return;
  if (walking.find(char(key)) == walking.npos)
    PlayerController::responseOnKey(key, isDown);
  else
    steerByKeys();
}

void GameSceneBase::steerByKeys() const {
  const auto held = [this](int letter) -> double { return m_heldKeys.contains(letter); };
  const bool isAnyHeld = held('A') + held('W') + held('D') + held('S') > 0;
  // W and D give (1, 1), A and D cancel out to (0, 0). That still counts as steering; std::nullopt
  // comes when none of the four is held.
  CellCompass::steer(isAnyHeld ? std::optional(Point{held('D') - held('A'), held('W') - held('S')})
                               : std::nullopt);
}

// ---- leaving

void GameSceneBase::onClosed() {
  CellTeach::closeTeach();
  KScpMutiRegSocket::getInstance().setTimeoutSecond(patienceLoading);
  Bridge::call("ScreenSwticherInterface", "screenAlwaysOn", false);
  AudioMgr::stopBackgroundMusic();
  GlobalData.m_tNPCTalkInfo.reset();
  // Left standing, this flag would make the next town call showTalk in its first frame.
  GlobalData.m_bNPCTalkChg = false;
  GlobalFunc::resetCloseCount();
  // The member is empty before leaveScene runs, so a second onClosed would skip it; the returned
  // reference keeps the controller alive until the call is over.
  if (m_tGameCtrl) std::exchange(m_tGameCtrl, nullptr)->leaveScene();
}

// ---- for testers

bool GameSceneBase::isTester() { return Config::getIsDebugMode() || GlobalFunc::chkCanShowSkipUIForce(); }

void GameSceneBase::onIntoTest() { SceneTest::enter(); }
void GameSceneBase::onIntoSceneBattle() { SceneTest::startFirstStage(); }
void GameSceneBase::onCloseTeach() { WndShowLog::openLastErrors(); }
