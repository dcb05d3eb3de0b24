#include "Protocol/Login/SceneReturn.h"

#include <gtest/gtest.h>

#include "Global/Net/NetGlobalData.h"
#include "Global/Scene/SceneInf.h"
#include "Global/State/BattleMode.h"
#include "Global/State/GlobalData.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "Protocol/Stages/MapCache.h"
#include "Records/Record.h"
#include "core/registry.h"
#include "tests/support/player.h"
#include "tests/support/scene.h"
#include "tests/support/server.h"

namespace {
void scene(const std::string& name) {
  NamedFunctions::replace(name + ":createElement", callback([name] {
                            auto frame = HXUIFrame::create();
                            frame->setName(name);
                            return frame;
                          }));
}
}  // namespace

class SceneReturnTest : public testing::Test {
 protected:
  SceneReturnTest() {
    showScene("SceneBattle");
    HXUISystem::loadLayouts(R"(<Layouts><Frame name="SceneLoading"/></Layouts>)");
    for (auto name : {"GameSceneTown", "SceneLogin", "SceneTest"}) scene(name);
    logIn();
    GlobalData.m_tPlayerInfo->set("MapSectionData", table({{"m_sPlayerLastSceneId", "12"}}));
    const auto town = serverRecord(ProtocolDefine::POINTS_GetChapterInfoOk,
                                   {{"bHasData", true}, {"vbyChapterData", table({{"sceneData", "kept"}})}});
    MapProcess::mapOfReply(*town, "vbyChapterData", "Section12", 12, BattleMode::BT_MODE_NORMAL);
    runFor(0.5);
  }
  std::string frameAfter(double seconds) {
    runFor(seconds);
    return getRunningFrame()->getName();
  }
};

TEST_F(SceneReturnTest, TownFetchedBeforeComesFromTheCache) {
  GlobalData.m_tSceneList[12] = true;
  GlobalFunc::returnSceneTown();
  EXPECT_EQ(nextScene().inf.m_sFileName, "scene12");
  EXPECT_EQ(nextScene().map->get("sceneData"), "kept");
  EXPECT_EQ(frameAfter(0.1), "GameSceneTown");
}

TEST_F(SceneReturnTest, ThePopUpsOfTheTownBringThePlayerBackFromABattle) {
  GlobalData.m_tSceneList[12] = true;
  GlobalFuncOrder::startRecord(false);
  EXPECT_EQ(frameAfter(0.1), "SceneBattle");
  GlobalFuncOrder::startRecord(true);
  EXPECT_EQ(frameAfter(0.1), "GameSceneTown");
}

TEST_F(SceneReturnTest, TownNotFetchedSinceTheLoginIsAskedFor) {
  // The request waits for a connection; the switch comes with its reply.
  GlobalFunc::returnSceneTown();
  EXPECT_EQ(frameAfter(0.1), "SceneBattle");
}

TEST_F(SceneReturnTest, ReturnToLoginClearsTheStateHalfASecondLater) {
  NetGlobalData.m_bReConnect = true;
  GlobalFunc::returnSceneLogin();
  EXPECT_FALSE(NetGlobalData.m_bReConnect);
  EXPECT_TRUE(GlobalData.m_tPlayerInfo);
  EXPECT_EQ(frameAfter(0.1), "SceneLogin");
  EXPECT_TRUE(GlobalData.m_tPlayerInfo);
  runFor(0.5);
  EXPECT_FALSE(GlobalData.m_tPlayerInfo);
}

TEST_F(SceneReturnTest, NothingIsTornDownWhileTheLoginShows) {
  showScene("SceneLogin");
  GlobalFunc::returnSceneLogin();
  runFor(1);
  EXPECT_TRUE(GlobalData.m_tPlayerInfo);
}

TEST_F(SceneReturnTest, RegistersEveryProcessorThatWasAdded) {
  int heard = 0;
  ProtocolProcessorCommon::addProcessor(
      "Unheard", {{ProtocolDefine::RULE_GetDirectionsInfoOk, callback([&] { ++heard; })}});
  GlobalFunc::regCommonAll();
  ProtocolProcessorCommon::dispatch(ProtocolDefine::RULE_GetDirectionsInfoOk, table());
  EXPECT_EQ(heard, 1);
}

TEST_F(SceneReturnTest, WithoutAVideoPlayerTheGameGoesOnAtOnce) {
  int ended = 0;
  GlobalFunc::seeCGAnimation(GlobalFunc::IntroVideo::BeforeLogin, callback([&] { ++ended; }));
  EXPECT_EQ(ended, 1);
}
