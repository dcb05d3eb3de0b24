/*
 * Sets up the scene around a battle: it picks the controller by battle mode, finds the scene file,
 * adds the battle screen and reports the start and end of the visit to the statistics. The play
 * itself belongs to the controller, which is reached through battle(). The methods at the end let
 * testers settle a battle at once or look into its state.
 */
#include "Battle/Scene/GameSceneBattle.h"

#include "Battle/BattleDesign.h"
#include "Battle/Effects/ShaderManager.h"
#include "Battle/Modes/BattleReport.h"
#include "Battle/Modes/GameControllBattleBase.h"
#include "SDK/PostPlayerEvent.h"
#include "SDK/juxStatistic.h"
#include "UI/BattleHud/CellBattleScreen.h"
#include "UI/Common/WndShowLog.h"
#include "UI/Common/WndShowTip.h"
#include "UI/TownHud/CellSystemBroadcastMsg.h"
#include "platform/io/files.h"
#include "platform/io/json.h"
#include "platform/ui/screeneffects.h"

SCP_METHODS(GameSceneBattle, onQuickSucc, onQuickSuccLater, onQuickFail, onShowDebugMsg, onCloseTeach)

namespace {
ON_LOAD(Factory<Bindable>::add("GameSceneBattle", []() -> Ref<Bindable> { return make<GameSceneBattle>(); });)

constexpr std::string_view page = "GameSceneBattle";
}  // namespace

GameSceneBattle::GameSceneBattle() : GameSceneBase(nextBattle()) {}
GameSceneBattle::~GameSceneBattle() = default;

Ref<GameControllBase> GameSceneBattle::newController() {
  // The mode's number, written as text, is the key: mode 3 asks the factory for "3". A new mode
  // therefore needs a controller registered under its number.
  return Factory<GameControllBattleBase>::create(std::to_string(m_nBattleMode));
}

BattleHud* GameSceneBattle::battleHud() { return m_screen.get(); }
GameControllBattleBase& GameSceneBattle::battle() const {
  return objectAs<GameControllBattleBase>(*m_tGameCtrl);
}
std::string_view GameSceneBattle::backgroundMusic() const {
  return BattleDesign::of(m_nBattleMode).BgMusicName;
}

/// The first battle's map and those of developers come with the game.
Value GameSceneBattle::readSceneFile() const {
  // A truthy bNotDebug selects the local file and wins over the mode: even the first battle is
  // then read from BattleNormal and not from New.
  const bool isLocal = m_tBattleData->get("bNotDebug").truthy();
  if (!isLocal && m_nBattleMode != BT_MODE_NEW) return Super::readSceneFile();
  const auto text = HXFileUtil::getFileContent(
      (isLocal ? "BattleSceneData/BattleNormal/" : "BattleSceneData/New/") + m_sFileName);
  // A file that can't be read gives nil, so the caller has to expect a scene without data.
  return text ? tryParseJson(*text) : nil;
}

void GameSceneBattle::onOpen() {
  auto screen = CellBattleScreen::createElement();
  GlobalFunc::getControlParentNode().addChild(screen.element);
  // Set before the base class opens the scene, because battleHud() gives null until then.
  m_screen = screen.view;
  GameSceneBase::onOpen();
  if (m_nBattleMode == BT_MODE_NEW)
    PostPlayerEvent::postEvent(PostPlayerEvent::event_loadingToNewBattleStart);
  // The default name comes first, so that a mode without a label isn't counted under a name set
  // earlier.
  juxStatistic::setDefaultBattleModeName();
  if (const auto label = BattleReport::pageOf(m_nBattleMode); !label.empty())
    juxStatistic::setBattleModeName(label);
  juxStatistic::beginLogPageView(page);
  juxStatistic::startLevel(m_sFileName);
  if (m_nBattleMode == BT_MODE_NEW) PostPlayerEvent::postEvent(PostPlayerEvent::event_NewBattleStart);
}

void GameSceneBattle::initUI() {
  if (m_nBattleMode != BT_MODE_NEW) root().addChild(CellSystemBroadcastMsg::createElement().element, 100);
  show("conTestMenu", isTester());
}

void GameSceneBattle::onPlay() {
  ShaderManager::initShader(child<HXUIShaderContainer>("con_BattleBombShader"));
  battle().showRoleAni();
}

void GameSceneBattle::onClosed() {
  // Ends the page view that onOpen began; both must use the same page name.
  juxStatistic::endLogPageView(page);
  GameSceneBase::onClosed();
}

// ---- for testers

void GameSceneBattle::askToSettle(std::string_view question, bool cleared, bool late) {
  if (!isTester()) return;
  WndShowTip::openWnd(Tips::YesOrNo, question, callback(this, [this, cleared, late](int answer) {
                        // The answer comes later than the question, so whether the battle has been
                        // set up is checked only now. A confirmation that comes too early does
                        // nothing.
                        if (answer == GlobalDefine::MsgBoxRet::RET_CONFIRM && m_bInitGameFinish)
                          battle().settleAtOnce(cleared, late);
                      }));
}

void GameSceneBattle::onShowDebugMsg() {
  const GameControllBattleBase& running = battle();
  std::string text;
  // Gives one line such as "groupID=3 main finished;  alive=2 left=5", with one part for each
  // group called so far.
  for (const auto& [group, entry] : running.m_tCallEnemyList)
    text += "groupID=" + std::to_string(group) + (entry.bMainConjure ? " main" : "") +
            (running.hasFinished(group) ? " finished" : "") + ";  ";
  WndShowLog::openWnd(list({text + "alive=" + std::to_string(running.m_nEnemyNum) +
                            " left=" + std::to_string(running.m_nAllEnemyCount)}));
}

void GameSceneBattle::onCloseTeach() { WndShowLog::openLastErrors(); }
