// A town that the player has entered, for tests of what happens there.
#pragma once

#include "ClientData/Tables/ServerTables.h"
#include "Global/State/GlobalData.h"
#include "Protocol/Login/LoginProcess.h"
#include "Records/Record.h"
#include "Scenes/GameSceneTown.h"
#include "core/registry.h"
#include "platform/io/files.h"
#include "platform/io/json.h"
#include "platform/ui/director.h"

// Puts a level 12 player into the client's global state and starts the town scene without a login.
// The constructor fills that state once: the replaced window function, the NPC tables and the
// player record. enter() relies on it, describes the next scene, then builds and runs the town.
// run() moves the director on in steps of a thirtieth of a second, and enter() uses it to give the
// town half a second before handing it out.
class Town {
 public:
  Town() {
    NamedFunctions::replace("WndActivity:onOpenWnd", callback([] {}));  // it would cover the first town
    LoginProcess::m_bLoadXmlScpUIEnd = true;
    BattleUtil::readNpcTemplate();
    BattleUtil::readNpcParam();
    GlobalData.m_tPlayerInfo = Record::create("PlayerInfo");
    GlobalData.m_tPlayerInfo->set("PlayerInfoBase", table({{"m_sPlayerName", "小兵"},
                                                           {"m_nPlayerLevel", 12},
                                                           {"m_nPlayerSex", 0},
                                                           {"m_nPlayerCurrentExp", 450},
                                                           {"m_nPlayerNextExp", 1200},
                                                           {"m_nPlayerGold", 128500},
                                                           {"m_nPlayerTickets", 320},
                                                           {"m_nPlayerMobility", 86}}));
    GlobalData.m_tPlayerInfo->set("MapSectionData", table({{"m_sPlayerLastSceneId", "1"}}));
  }
  /// Enters the town as the way back from a battle or the login does, but at once.
  GameSceneTown& enter(std::initializer_list<std::pair<Value, Value>> more = {}) {
    Ref<Table> scene = table(
        {{"nChapterId", 1}, {"nSceneId", 1}, {"sFileName", "scene1"}, {"nBattleMode", 1}, {"bIsTown", true}});
    // Extra pairs are set after the defaults, so a caller's {"nSceneId", 2} replaces the 1 above.
    for (const auto& [key, value] : more) scene->set(key, value);
    nextScene() = {SceneInf::from(table({{"tSceneData", scene}})),
                   &parseJson(*HXFileUtil::getFileContent("scenes/scene1.json")).table()};
    Ref<HXUIElement> root = Director::newScene();
    root->addChild(GameSceneTown::createElement());
    Director::runScene(root);
    run(0.5);
    return *GameSceneTown::getInstance();
  }
  void run(double seconds) {
    constexpr double frame = 1.0 / 30;
    // Half a frame of slack keeps rounding in the sum from adding a step: run(0.5) ends its loop
    // at 0.4833 and so gives 15 frames.
    for (double passed = 0; passed < seconds - frame / 2; passed += frame) Director::frame(frame);
  }
};
