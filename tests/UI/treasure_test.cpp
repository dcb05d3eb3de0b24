/*
 * Follows a mine from the list into a battle and back, first by calling the windows directly and
 * then through a finger that logs in, taps its way there and returns to town. On load it also
 * gives addWindows both windows, each with a way to open it and the answer that fills it.
 */
#include <gtest/gtest.h>

#include "Global/Util/Modules.h"
#include "UI/Treasure/WndTreasure.h"
#include "UI/Treasure/WndTreasurePop.h"
#include "platform/ui/driver.h"
#include "platform/ui/widgets.h"
#include "tests/support/answers.h"
#include "tests/support/finger.h"
#include "tests/support/login.h"
#include "tests/support/windows.h"

namespace {
using namespace ProtocolDefine;

// Level 13 and the mine "101" fit both answers: the pop-up is opened with 101, and its reply names
// the same point.
void answerMiner(MessageId request, const Ref<Table>& fields) {
  AnsweredPlayer player;
  player.role().set("nPlayerLevel", 13);
  player.role().set("mines", table({{"101", true}}));
  player.answer(request, fields);
  runFor(0.5);
}

ON_LOAD(addWindows({
    {"WndTreasure", [] { Modules::call("WndTreasure:onOpenWnd"); },
     [] {
       answerMiner(TREASURE_GetMineList, table({{"nMineLevel", 0}}));
     }},
    {"WndTreasurePop", [] { WndTreasurePop::openWnd(101, WndTreasurePop::Own); },
     [] {
       answerMiner(TREASURE_GetMyMineInfo, table({{"nPointsId", 101}}));
     }},
});)

class TreasureTest : public LoginFixture {};

TEST_F(TreasureTest, AMineIsFoughtAndFoughtAgain) {
  enterGame("anna");
  server.memory().roleByName("anna", 1)->set("nPlayerLevel", 18);
  WndTreasure::onOpenWnd();
  run(1);
  WndTreasure::instance()->root().getChildElement("btnLook_CellMine")->tap();
  run(1);
  Driver::tap("btnFight_WndTreasurePop");
  run(1);
  EXPECT_TRUE(GlobalFunc::isSceneRunning("SceneBattle"));
  EXPECT_TRUE(GlobalFuncOrder::chkIsExistRecord("WndTreasure:onOpenWnd"));

  showScene("SceneTown");
  // No mine is passed here, and the scene has changed since the first fight, yet the request must
  // name 101 again.
  WndTreasurePop::onStartChallenge();
  run(1);
  EXPECT_TRUE(GlobalFunc::isSceneRunning("SceneBattle"));
  const auto fought = server.received(TREASURE_BeginMine);
  // Ends the test if a request is absent, because the next line reads the second one.
  ASSERT_EQ(fought.size(), 2u);
  EXPECT_EQ(fought[1]->get("nPointsId"), 101);
}

TEST(Treasure, AFingerReachesAMineAndComesBackToTheWindow) {
  Finger player(20);
  player.logInAgain();
  player.tapMenu("Treasure");
  player.picture("WndTreasure");
  player.tap("btnLook_CellMine");
  player.tap("btnFight_WndTreasurePop");
  ASSERT_TRUE(player.awaitBattle());
  player.end(End::Won);
  ASSERT_NE(player.awaitResult(), "");
  ASSERT_TRUE(player.backToTown());
  player.run(2);
  EXPECT_TRUE(player.shows("WndTreasure"));
}
}  // namespace
