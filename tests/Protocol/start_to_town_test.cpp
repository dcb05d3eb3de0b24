// The way from the start of the program into the town, with its real scenes and the practice server.
#include <gtest/gtest.h>

#include <thread>

#include "Battle/World/SpriteManage.h"
#include "Global/Save/SaveFile.h"
#include "Global/State/GlobalData.h"
#include "Protocol/Login/SceneReturn.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/Stages/MapProcess.h"
#include "Records/Record.h"
#include "Scenes/GameSceneTown.h"
#include "UI/Login/SceneSplash.h"
#include "UI/PopUp.h"
#include "app/beginner.h"
#include "platform/ui/director.h"
#include "server/PracticeServer.h"

namespace {
using namespace ProtocolDefine;

// Client and practice server share this thread. In each round the client advances one frame, the
// server handles what has arrived, and the beginner then acts on what he sees.
struct RoadTest : testing::Test {
  RoadTest() {
    server.leadClientHere();
    PopUp::unattended = true;
  }
  /// False when the player doesn't walk in the town within three minutes.
  bool reachTown() {
    // 180 * 30 = 5400 frames of 1/30 second make three minutes of game time, however long they
    // really take.
    for (int frames = 180 * 30; frames > 0; --frames) {
      Director::frame(1.0 / 30);
      server.pump();
      beginner.play();
      if (!SpriteManage::getRole())
        std::this_thread::sleep_for(std::chrono::milliseconds(1));  // HTTP takes its own time
      // The scene alone isn't enough, since the role may still be missing from it.
      if (GameSceneTown::getInstance() && SpriteManage::getRole()) return true;
    }
    return false;
  }
  PracticeServer server;
  Beginner beginner;
};
}  // namespace

TEST_F(RoadTest, NewAndReturningPlayersReachTheTown) {
  SceneSplash::start();
  ASSERT_TRUE(reachTown());
  EXPECT_TRUE(GameSceneTown::getInstance()->m_bIsFirstIntoGame);
  EXPECT_EQ(server.received(POINTS_SendNewTeaching).size(), 1u) << "the first battle is behind him";
  const Record& map = playerRecord("MapSectionData");
  EXPECT_TRUE(MapProcess::getPoint(map.get("MapCurSection"), map.get("MapCurPoint")));

  // What the first visit saved must be on the device before the second begins; the last check,
  // that no chapters are requested, rests on it.
  GlobalFunc::writeWaitingFiles();
  // Otherwise the requests of the first visit would still be counted and the checks for empty
  // lists would fail.
  server.forgetReceived();
  GlobalFunc::returnSceneLogin();
  // Gives the change of scene a frame of its own, because a town and role left from the first
  // visit would count as arrival.
  Director::frame(1.0 / 30);
  ASSERT_TRUE(reachTown());
  EXPECT_FALSE(GameSceneTown::getInstance()->m_bIsFirstIntoGame);
  EXPECT_TRUE(server.received(ACCOUNT_CreateRoleActor).empty());
  EXPECT_TRUE(server.received(POINTS_SendNewTeaching).empty());
  EXPECT_TRUE(server.received(POINTS_GetPointsList).empty()) << "the device has kept the chapters";
}
