/*
 * Gives the common scene what a battle needs: a controller and music chosen by the mode, a map
 * handed over or read from the game's own files, and the battle screen. It reports the visit to
 * the statistics, from the opening to the closing. Testers can settle the battle at once or look
 * at the enemies' state, and debug mode adds a running line with the soldier's attack.
 */
#include "Scenes/GameSceneBattle.h"

#include "Battle/BattleDesign.h"
#include "Battle/Effects/ShaderManager.h"
#include "Battle/Modes/BattleReport.h"
#include "Battle/Modes/GameControllBattleBase.h"
#include "Battle/Monsters/CallEnemy.h"
#include "Battle/Sprite/Actor.h"
#include "Battle/World/BattleProfile.h"
#include "Battle/World/World.h"
#include "Global/Config/Config.h"
#include "Global/State/BattleMode.h"
#include "Global/Text/LangMgr.h"
#include "Global/Text/Text.h"
#include "SDK/PostPlayerEvent.h"
#include "SDK/juxStatistic.h"
#include "UI/BattleHud/CellBattleScreen.h"
#include "UI/Common/WndShowLog.h"
#include "UI/Common/WndShowTip.h"
#include "UI/TownHud/CellSystemBroadcastMsg.h"
#include "platform/io/files.h"
#include "platform/io/json.h"
#include "platform/ui/screeneffects.h"

SCP_METHODS(GameSceneBattle, onQuickSucc, onQuickSuccLater, onQuickFail, onShowDebugMsg)

namespace {
ON_LOAD(Factory<Bindable>::add("GameSceneBattle", []() -> Ref<Bindable> { return make<GameSceneBattle>(); });)

constexpr std::string_view page = "GameSceneBattle";
}  // namespace

GameSceneBattle::GameSceneBattle() = default;
GameSceneBattle::~GameSceneBattle() = default;

Ref<GameControllBase> GameSceneBattle::newController() {
  // Controllers are looked up under the mode's number as text, so mode 3 asks for "3". Without one
  // the base class gives up the scene.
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
  // A truthy bNotDebug means a map from BattleNormal, whatever the name suggests, and it goes
  // before the mode: even BT_MODE_NEW reads there then.
  const bool isLocal = m_tBattleData->get("bNotDebug").truthy();
  if (!isLocal && m_nBattleMode != BT_MODE_NEW) return Super::readSceneFile();
  const auto text = HXFileUtil::getFileContent(
      (isLocal ? "BattleSceneData/BattleNormal/" : "BattleSceneData/New/") + m_sFileName);
  // The nil for a file that can't be read ends in the base's giveUp, since it is no table.
  return text ? tryParseJson(*text) : nil;
}

void GameSceneBattle::onOpen() {
  auto screen = CellBattleScreen::createElement();
  GlobalFunc::getControlParentNode().addChild(screen.element);
  m_screen = screen.view;
  // The screen has to exist by now: the base class asks battleHud for it when it starts the
  // controller.
  GameSceneBase::onOpen();
  if (m_nBattleMode == BT_MODE_NEW)
    PostPlayerEvent::postEvent(PostPlayerEvent::event_loadingToNewBattleStart);
  // The label outlives the scene. Without this line a mode that has no label would keep the last
  // battle's.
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
  if (Config::getIsDebugMode()) showRoleBattleInf();
}

void GameSceneBattle::onClosed() {
  juxStatistic::endLogPageView(page);
  GameSceneBase::onClosed();
}

// ---- for testers

void GameSceneBattle::askToSettle(std::string_view question, bool cleared, bool late) {
  if (!isTester()) return;
  WndShowTip::openWnd(Tips::YesOrNo, LangMgr::get(question),
                      callback(this, [this, cleared, late](int answer) {
                        // The map is checked for when the answer comes, since until it is built
                        // there is nothing to settle.
                        if (answer != GlobalDefine::MsgBoxRet::RET_CONFIRM || !m_bInitGameFinish) return;
                        // With the analysis switched on, failing stops its record and the battle
                        // goes on.
                        if (GOLBLE_SWITCH::DEBUG_OPEN_ANALYSE && !cleared)
                          battleProfile.stopRecord();
                        else
                          battle().settleAtOnce(cleared, late);
                      }));
}

void GameSceneBattle::onShowDebugMsg() {
  if (!m_bInitGameFinish) return;
  WndShowLog::openWnd(list({CallEnemy::describeAll() + "alive=" + std::to_string(battle().m_nEnemyNum) +
                            " left=" + std::to_string(battle().m_nAllEnemyCount)}));
}

void GameSceneBattle::showRoleBattleInf() {
  constexpr double interval = 0.2;
  setText("freeTextBox_CombatPress",
          "<T C=\"255,255,255\" S=\"20\">Attack:" +
              Util::dealNumFormat(std::floor(world().role->getPro(PRO_ATT)), 0, 0) + "  </T>");
  // Renews itself every 0.2 seconds, so one call from onPlay is enough; a second would start
  // another round beside it.
  after(interval, [this] { showRoleBattleInf(); });
}
