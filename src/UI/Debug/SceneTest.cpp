/*
 * Provides a developers' scene with the town's head-up elements and buttons into other scenes.
 * Entering loads the texture pack, builds the layout and replaces the running scene; closing
 * unloads the pack again.
 */
#include "UI/Debug/SceneTest.h"

#include "Global/Config/Config.h"
#include "Global/Scene/ArmatureManager.h"
#include "Protocol/Login/SceneReturn.h"
#include "Protocol/Stages/StageStart.h"
#include "UI/Common/WndShowLog.h"
#include "UI/Debug/SceneAStarMap.h"
#include "UI/Stages/WndPointDetail.h"
#include "UI/TownHud/CellChatMessage.h"
#include "UI/TownHud/CellGoldCount.h"
#include "UI/TownHud/CellMainMenu.h"
#include "UI/TownHud/CellPlayerExpProg.h"
#include "core/registry.h"

SCP_METHODS(SceneTest, onIntoTest, onIntoSceneTown, onIntoSceneBattle, onIntoAStarMap, onCloseTeach)
OFFER(SceneTest, createElement)

namespace {
constexpr std::string_view texturePack = "mainscreen", packFolder = "plist/mainscreen";
}

Ref<HXUIElement> SceneTest::createElement() {
  // The pack is loaded before the layout is built, so that its images are there when the elements
  // are created. onClosed is the counterpart and must name the same pack and folder.
  PListManager::loadTexturePackFile(packFolder, texturePack);
  return make<SceneTest>()->buildLayout();
}

void SceneTest::enter() { GlobalFunc::replaceScene(createElement()); }

void SceneTest::onOpen() {
  show("conTestScene", Config::getTestSceneMode());
  // The menu and the chat go into the shared control node, while the experience bar and the gold
  // count are added to this scene's own root.
  HXUIElement& controls = GlobalFunc::getControlParentNode();
  root().addChild(CellPlayerExpProg::createElement().element);
  CellMainMenu::createMenu(controls);
  root().addChild(CellGoldCount::createElement().element);
  controls.addChild(CellChatMessage::createElement().element);
}

void SceneTest::onClosed() { PListManager::unloadTexturePackFile(packFolder, texturePack); }

void SceneTest::onIntoSceneTown() { GlobalFunc::requestSceneTown(); }

void SceneTest::startFirstStage() {
  // The stage is first written into the shared record of the last chosen stage, and the request
  // then reads it from there, so both name chapter 1 and stage 1001.
  WndPointDetail::last().m_nSectionId = 1;
  WndPointDetail::last().m_nPointsId = 1001;
  StageStart::request(WndPointDetail::last().m_nSectionId, WndPointDetail::last().m_nPointsId);
}

void SceneTest::onIntoAStarMap() { SceneAStarMap::enter(); }

void SceneTest::onCloseTeach() { WndShowLog::openLastErrors(); }
