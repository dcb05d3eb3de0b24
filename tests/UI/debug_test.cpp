// The developers' ways into the town and into battles.
#include "Battle/Rules/PassPointStatistics.h"
#include "Battle/Sprite/Actor.h"
#include "Battle/World/World.h"
#include "UI/Common/WndShowLog.h"
#include "UI/Debug/DebugEnterBattleWnd.h"
#include "UI/Debug/SceneTest.h"
#include "platform/io/files.h"
#include "platform/io/json.h"
#include "server/DataFiles.h"
#include "server/LevelPlan.h"
#include "tests/support/fight.h"
#include "tests/support/files.h"
#include "tests/support/finger.h"
#include "tests/support/windows.h"

namespace {
using namespace ProtocolDefine;

ON_LOAD(addWindows({{"DebugEnterBattleWnd", [] { DebugEnterBattleWnd::open(); }}});)

TEST(LocalMaps, AreListedByTheirNamesAndPlayedWithoutTheServer) {
  Fight play;
  // Expands the plan for level 1 with two kinds of monsters and keeps it as JSON, the form in
  // which the map files are stored.
  const std::string map = toJson(LevelPlan::expand(*DataFiles::read("levels/mine_cave.json"),
                                                   *table({{"level", 1}, {"monsters", list({1001, 1002})}})));
  for (auto folder : {"BattleSceneData", "BattleSceneData/BattleNormal"})
    HXFileUtil::makeDirectory(KEngine::getWritablePath() + folder);
  // The order is what counts: map100_2000 is written last and plain text order would end with
  // map1_1001, yet the last row has to be map03_1025.
  for (std::string name : {"map03_1025", "map02_1026", "map1_1001", "map100_2000"})
    ASSERT_TRUE(HXFileUtil::writeStringToFile("BattleSceneData/BattleNormal/" + name, map, false));
  // However a local battle ends, it leads back to the town and not to a result window.
  for (End how : {End::Won, End::Dead, End::TimeOut}) {
    DebugEnterBattleWnd::open();
    // After two taps nothing is chosen and the button must not start a battle, so the next pass
    // still finds the town. After one tap it does.
    for (int taps : {2, 1}) {  // the second tap takes the choice back
      play.run(1);
      ASSERT_TRUE(play.isInTown());
      while (taps--) ASSERT_TRUE(Driver::tap("DebugEnterBattleByLocal"));  // the last row
      Driver::tap("btnBegin_DebugEnterBattleWnd");
    }
    ASSERT_TRUE(play.awaitBattle());
    EXPECT_EQ(world().inf.m_sFileName, "map03_1025");
    play.end(how);
    ASSERT_EQ(play.awaitResult(), "town");
  }
  // Asked after all three endings, so neither the start nor any outcome may have been reported.
  for (MessageId request : {POINTS_BeginPoints, POINTS_PassPoints, POINTS_FailPoints})
    EXPECT_TRUE(play.server.received(request).empty());
}

TEST(LocalMaps, OneComesWithTheGameAndCanBeWon) {
  Fight play(10);
  DebugEnterBattleWnd::open();
  play.run(1);
  ASSERT_TRUE(Driver::tap("DebugEnterBattleByLocal"));
  Driver::tap("btnBegin_DebugEnterBattleWnd");
  ASSERT_TRUE(play.awaitBattle());
  play.fight(120);
  EXPECT_EQ(world().statistics.m_nKillMonsterNum, 12);
}

TEST(TestMenu, TheTownsEntriesLeadWhereTheySay) {
  Fight play;
  // Looks up the running frame at each press, since an entry may have replaced it.
  const auto press = [](std::string_view entry) { getRunningFrame()->getScpObjectIndex()->call(entry); };
  press("showErrorLog");
  ASSERT_TRUE(WndShowLog::isExist());
  // The way leads from the town into the town, so isInTown alone would be true at once. The weak
  // reference turns empty only when the first frame is destroyed.
  const Weak<HXUIElement> firstVisit = getRunningFrame();
  press("onIntoSceneTown");
  ASSERT_TRUE(play.runUntil([&] { return !firstVisit && play.isInTown(); }, 20));
  press("onIntoSceneBattle");
  ASSERT_TRUE(play.awaitBattle());
  EXPECT_EQ(world().battleData()["nPointsId"], 1001);
  press("onShowDebugMsg");
  EXPECT_TRUE(WndShowLog::isExist());
}

TEST(TestMenu, TheBattlesShowsTheSoldiersAttackInDebugMode) {
  std::string build = *HXFileUtil::getFileContent("project.conf");
  // Replaces the single character before the closing tag. The file has to be written before the
  // player is created, so that the game starts with it.
  build[build.find("</Debug>") - 1] = '1';
  putFile("project.conf", build);
  Finger player;
  player.picture("test_menu_town");
  SceneTest::startFirstStage();
  ASSERT_TRUE(player.awaitBattle());
  // Shown as 123: the fraction is cut off, not rounded up to 124.
  world().role->setPro(PRO_ATT, 123.9);
  player.run(0.5);
  player.picture("test_menu_battle");
  EXPECT_NE(Finger::textOf("freeTextBox_CombatPress_SceneBattle").find(">Attack:123 "), std::string::npos);
}

TEST(TestScene, LeadsIntoTheTownAndIntoTheFirstStage) {
  Fight play;
  SceneTest::enter();
  play.run(1);
  ASSERT_TRUE(Driver::tap("btnTown_SceneTest"));
  ASSERT_TRUE(play.runUntil([&] { return play.isInTown(); }, 20));
  SceneTest::enter();
  play.run(1);
  EXPECT_FALSE(Driver::tap("btnBattle_SceneTest"));  // only where it stands in for the town
  // The entry itself still works when called by name, though its button isn't there.
  getRunningFrame()->getScpObjectIndex()->call("onIntoSceneBattle");
  ASSERT_TRUE(play.awaitBattle());
  EXPECT_EQ(world().battleData()["nPointsId"], 1001);
}
}  // namespace
