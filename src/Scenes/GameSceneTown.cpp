#include "Scenes/GameSceneTown.h"

#include "Battle/Effects/Effects.h"
#include "Battle/Player/OtherRole.h"
#include "Battle/Player/TownCrowd.h"
#include "Battle/Props/Portal.h"
#include "Battle/World/Soldier.h"
#include "Battle/World/SpriteManage.h"
#include "Battle/World/World.h"
#include "ClientData/Tables/ServerTables.h"
#include "Global/Debug/Switches.h"
#include "Global/Device/PlatformCheck.h"
#include "Global/Scene/ArmatureManager.h"
#include "Global/State/GlobalData.h"
#include "Global/Text/Text.h"
#include "Global/Util/Modules.h"
#include "Global/View/Tips.h"
#include "Protocol/Chat/ChatProcess.h"
#include "Protocol/Login/LoginProcess.h"
#include "Protocol/Login/SceneReturn.h"
#include "Protocol/Pay/PayProcess.h"
#include "Protocol/Stages/TownPresence.h"
#include "Protocol/Task/TaskProcess.h"
#include "Records/Record.h"
#include "SDK/PostPlayerEvent.h"
#include "SDK/juxStatistic.h"
#include "Scenes/GameControllTown.h"
#include "UI/BattleHud/CellCompass.h"
#include "UI/Common/WndShowLog.h"
#include "UI/Debug/DebugEnterBattleWnd.h"
#include "UI/Debug/SceneTest.h"
#include "UI/Player/WndPlayerInformation.h"
#include "UI/Stages/WndSection.h"
#include "UI/Task/TaskGuide.h"
#include "UI/Teach/CellTeach.h"
#include "UI/Teach/CellTownIntroduction.h"
#include "UI/TownHud/CellChatMessage.h"
#include "UI/TownHud/CellGoldCount.h"
#include "UI/TownHud/CellHeadAndTaskBtn.h"
#include "UI/TownHud/CellMainMenu.h"
#include "UI/TownHud/CellPlayerExpProg.h"
#include "UI/TownHud/CellSystemBroadcastMsg.h"
#include "UI/Treasure/WndTreasure.h"
#include "core/registry.h"
#include "platform/device/bridges.h"
#include "platform/io/json.h"
#include "platform/ui/containers.h"
#include "platform/ui/uisystem.h"

SCP_METHODS(GameSceneTown, _OpenPersonalInfo, onDebugMap, onIntoSceneTown, showErrorLog, ssssTEST)

namespace {
constexpr std::string_view texturePack = "mainscreen", packFolder = "plist/mainscreen", page = "主城";
constexpr const char* ads = "GoogleMobileAds";

OFFER(GameSceneTown, setSceneInf, createElement, createMap)
}  // namespace

Ref<HXUIElement> GameSceneTown::createElement() {
  PListManager::loadTexturePackFile(packFolder, texturePack);
  Ref<HXUIElement> frame = HXUISystem::createElement("SceneTown");
  check(bool(frame), "SceneTown: its layout is missing");
  frame->setScpObjectIndex(make<GameSceneTown>());
  return frame;
}

GameSceneTown* GameSceneTown::getInstance() { return dynamic_cast<GameSceneTown*>(GameSceneBase::current()); }

Ref<GameControllBase> GameSceneTown::newController() { return make<GameControllTown>(); }

// ---- coming and going

void GameSceneTown::onOpen() {
  GameSceneBase::onOpen();
  juxStatistic::beginLogPageView(page);
  after(4, [this] { appStoreAdProcess(); });
  if (!m_bIsFirstIntoGame) return;
  constexpr int aboveLoading = 1000001;
  PostPlayerEvent::postEvent(PostPlayerEvent::event_loadingToCity);
  root().addChild(CellTownIntroduction::createElement().element, aboveLoading);
}

/// The publisher's edition of the App Store shows a banner, if the server lets it.
void GameSceneTown::appStoreAdProcess() {
  if (!GlobalData.m_bIsAppstoeSDK || !GlobalData.m_bBrimlowAppstoreShowIAd) return;
  if (!Bridge::call(ads, "getSwitch").truthy()) return;
  if (Bridge::call(ads, "getIAd").isNil())
    Bridge::call(ads, "initIAd", 8, 5);
  else
    isShowIad(true);
}

void GameSceneTown::isShowIad(bool show) { Bridge::call(ads, "setShowIAd", show); }

void GameSceneTown::initUI() {
  HXUIElement& controls = GlobalFunc::getControlParentNode();
  root().addChild(CellPlayerExpProg::createElement().element);
  root().addChild(CellCompass::createElement().element);
  CellMainMenu::createMenu(controls);
  controls.addChild(CellGoldCount::createElement().element, 1);
  root().addChild(CellSystemBroadcastMsg::createElement().element, 100);
  controls.addChild(CellHeadAndTaskBtn::createElement().element);
  controls.addChild(CellChatMessage::createElement().element);
  show("conTestMenu", isTester());

  if (GlobalData.m_bDelayRecordToDo) {
    GlobalData.m_bDelayRecordToDo = false;
    GlobalData.m_tRecordToDo.start();
  }
  GlobalData.m_tPlayerInfo->setIn("MapSectionData", "PlayerLastSceneId", std::to_string(m_nSceneId));
}

void GameSceneTown::onClosed() {
  GlobalData.m_bNotFirstIntoGame = true;
  guarded([] { MapProcess::sendPlayerMove(MapProcess::Act::leave); });
  GameSceneBase::onClosed();
  PListManager::unloadTexturePackFile(packFolder, texturePack);
  juxStatistic::endLogPageView(page);
}

// ---- start of play

namespace {
/// Waits until the window of that class is closed; without an opener that is all it does.
PopupEntry windowEntry(std::string_view window, std::string_view opener = {}) {
  std::string name(window);
  PopupEntry entry{.sName = name + ":" + std::string(opener)};
  if (!opener.empty()) entry.work = callback([full = entry.sName] { Modules::tell(full); });
  entry.fChkFinish = callback([name] { return !Modules::tell(name + ":isExist").truthy(); });
  return entry;
}

bool isNew(std::string_view key) { return GlobalData.m_tIsNew->get(key).truthy(); }

/// Reads what was kept on the device for this role, and sends the orders that are still to be confirmed. An
/// odd file keeps none of the others from being read.
void readKeptFiles() {
  for (void (*step)() : {ChatProcess::readChatFile, PayProcess::readPayFile, PayProcess::sendMsgToServer,
                         PayProcess::readLastPayInfoFile})
    guarded(step);
  if (GlobalFunc::isAndroid())
    Bridge::call("JuxFixedScreenSizeInterface", "getDeviceInfo", "",
                 callback<&LoginProcess::_callbackGetMachineScreenFix>());
}
}  // namespace

void GameSceneTown::onStartOfPlay() {
  if (GOLBLE_SWITCH::DEBUG_FIGHT_NOW && !GlobalData.m_bNotFirstIntoGame) return SceneTest::startFirstStage();
  if (!GlobalData.m_bNotFirstIntoGame) {
    after(0, [] { readKeptFiles(); });
    queueFirstWindows();
  }
  queueTaskHints();
}

/// What waits for the player after a login, one after the other.
void GameSceneTown::queueFirstWindows() {
  using GlobalFuncOrder::insertRecord;
  if (m_bIsFirstIntoGame)
    insertRecord({.sName = "CellTownIntroduction",
                  .fChkFinish = callback([] { return !CellTownIntroduction::isTownTeaching(); })});
  else
    insertRecord(windowEntry("WndActivity", "onOpenWnd"));
  insertRecord(windowEntry("WndPay"));
  if (GlobalData.m_tSysSetUp->get("nCurVipActivities").numberOr(-1) >= 0 && isNew("bNewVipActivities"))
    insertRecord(windowEntry("WndVipRecharge", "openWndCurVip"));
  insertRecord(windowEntry("WndPay"));
  if (isNew("bNewLoginReward")) insertRecord(windowEntry("WndLoginReward", "onOpenWndLoginReward"));
  GlobalFuncOrder::startRecord(false);
}

void GameSceneTown::queueTaskHints() { TaskProcess::queueTaskHints(); }

void GameSceneTown::onPlay() { MapProcess::sendPlayerMove(MapProcess::Act::enter); }

// ---- the player beside him

void GameSceneTown::showNearMarker(const OtherRole* near) {
  if (!m_elementRoleImg) m_elementRoleImg = &child("imgNearPlayer_SceneTown");
  m_elementRoleImg->setVisible(near && near->m_element->getVisible());
  if (!near) return;
  const Point besideHead{near->m_armature->getContentSize().w / 3, double(near->m_row->Height)};
  m_elementRoleImg->setPosition(Effects::convert(*near->m_element, besideHead, root()));
}

void GameSceneTown::_OpenPersonalInfo() {
  if (const TownCrowd* crowd = TownCrowd::current(); crowd && crowd->m_tNear)
    WndPlayerInformation::openOtherPlayInfoWnd(crowd->m_tNear->m_nId, nil, false, nil);
}

// ---- for testers

void GameSceneTown::onDebugMap() { DebugEnterBattleWnd::open(); }
void GameSceneTown::onIntoSceneTown() { GlobalFunc::requestSceneTown(); }
void GameSceneTown::ssssTEST() { WndTreasure::onOpenWnd(); }

/// Shows the state of the soldier.
void GameSceneTown::showErrorLog() {
  if (!m_bInitGameFinish) return;
  const Actor& role = *world().role;
  const Ref<Table> state = table({{"visible", role.m_element->getVisible()},
                                  {"active", role.m_bIsActive},
                                  {"timeStamp", role.m_nTimeStamp},
                                  {"lastTimeStamp", role.m_nLastTimeStamp},
                                  {"state", role.m_nState},
                                  {"x", role.m_position.x},
                                  {"y", role.m_position.y}});
  WndShowLog::openWnd(list({toJson(state)}));
}

// ---- for others

void GameSceneTown::createMap() {
  if (!WndSection::isExist()) WndSection::onOpenWnd();
}

void GameSceneTown::goToNpc(std::string_view key) {
  auto parts = Util::Split(key, "_");
  Value id = parts.size() > 1 ? Value(parts[1]).toNumber() : nil;
  const GameSprite* npc = world().sprites.getNPCSpriteById(id.integerOr(-1));
  if (!npc) return Tips::notice("no find npcid=" + (parts.size() > 1 ? parts[1] : ""));
  const auto* portal = dynamic_cast<const Portal*>(npc);
  // A path ends in the middle of a cell, and the big map opens only for one who has passed its portal.
  const Point beyond{id == Portal::PORTAL_BIGMAP_NPC_ID ? -20.0 : 0, 0};
  SpriteManage::getRole()->walkTo(portal ? portal->entrance() + beyond : npc->m_position);
}

void GameSceneTown::armPortal(bool toOtherTowns) {
  if (Portal* portal = Portal::getInstance(toOtherTowns)) portal->isCanEnterMap = true;
}

void GameSceneTown::placeAtPortal() { GameControllTown::placeAtPortal(); }
void GameSceneTown::showTaskMarks() { GameControllTown::showTaskMarks(); }

void GameSceneTown::shakeScreen(double seconds, double distance) {
  Effects::shake(*getRunningFrame(), seconds, distance);
}
