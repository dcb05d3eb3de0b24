// The testers' dialogs and the map of the path search.
#include "server/Testers.h"

#include "Global/State/ThePlayer.h"
#include "Protocol/Stages/PassType.h"
#include "UI/Debug/QuickGm.h"
#include "UI/Debug/SceneTest.h"
#include "UI/Stages/WndSection.h"
#include "tests/support/finger.h"
#include "tests/support/guest.h"
#include "tests/support/windows.h"

namespace {
using namespace ProtocolDefine;

// These dialogs need arguments to open, so each opener is wrapped with a fixed stage, elite stage
// or achievement, the same ids that the tests below use.
ON_LOAD(addWindows({{"WndDebugQuickGmNormal", [] { WndDebugQuickGmNormal::onOpenWnd(1, 1001, {}); }},
                    {"WndDebugQuickGmElite", [] { WndDebugQuickGmElite::onOpenWnd(50001, {}); }},
                    {"WndDebugQuickGmBadge", [] { WndDebugQuickGmBadge::onOpenWnd(101, {}, {}); }}});)

struct Tester : Finger {
  // A player of level 14 whose role is marked as a tester's.
  Tester()
      : Finger([](Table& role) {
          role.set("nPlayerLevel", 14);
          Testers::mark(role);
        }) {}
  // Options count from 0. The control names end in the name of the dialog, so one method serves
  // all three. The picture is taken before the confirmation, while the choice still shows.
  void choose(const std::string& dialog, int option) {
    tap("chkOption_WndDebugQuickGm" + dialog, option);
    picture("WndDebugQuickGm" + dialog);
    tap("btnOk_WndDebugQuickGm" + dialog);
  }
};

TEST(Testers, SettleAStageWithTheStarsThatTheyChoose) {
  Tester player;
  const int stamina = ThePlayer::stamina();
  player.tapMenu("Section");
  player.tap("con_CellPointList");
  player.tap("btn_BattleNow_WndPointDetail");
  player.choose("Normal", 2);
  player.picture("WndDebugQuickGmNormalResult");
  // The answer names the choice and then the result, which may differ, as the elite test shows.
  EXPECT_EQ(player.agree(), "你选择[2星通关],处理成功,得到结果[2星通关]");
  EXPECT_TRUE(WndDebugQuickGmNormal::isClosed() && WndSection::isClosed());
  EXPECT_FALSE(player.shows("listText_WndShowTip"));
  // A settled stage has the effects of a played one: it costs stamina, opens 1002 after 1001 and
  // stores the chosen stars.
  EXPECT_LT(ThePlayer::stamina(), stamina);
  EXPECT_EQ(playerRecord("MapSectionData").get("MapCurPoint"), 1002);
  EXPECT_EQ(player.role()["stars"]["1001"], 2);
}

TEST(Testers, LoseWinOrPlayAnEliteStage) {
  Tester player;
  // Begins by closing windows, since each round leaves some open that would cover the menu.
  auto start = [&](int option) {
    player.closeWindows();
    player.tapMenu("Elite");
    player.tap("btnControl_CellElite");
    player.tap("btnStarElite_WndElite");
    player.choose("Elite", option);
  };
  start(2);
  EXPECT_EQ(player.agree(), "你选择[战斗失败],处理成功,得到结果[战斗失败]");
  EXPECT_TRUE(player.role()["stars"]["50001"].isNil());
  // Option 0 decides by combat strength, so a strength of 1 has to lose.
  player.role().set("nCombat", 1);
  start(0);
  EXPECT_EQ(player.agree(), "你选择[推荐战斗力智能结算],处理成功,得到结果[战斗失败]");
  start(1);
  EXPECT_EQ(player.agree(), "你选择[成功通关],处理成功,得到结果[成功通关]");
  start(3);
  EXPECT_TRUE(player.awaitBattle());
  // Options 2, 0 and 1 each sent a request. Option 3 starts a real battle and sends none, so the
  // count stays at 3.
  EXPECT_EQ(player.server.received(POINTS_QuickPassPoints).size(), 3u);
}

TEST(Testers, FinishAnAchievementWhichCountsOnceItIsClaimed) {
  Tester player;
  player.tapMenu("Badge");
  player.tap("btnGoto_CellTabConBadgeInfo");
  player.choose("Badge", 0);
  EXPECT_EQ(player.agree(), "你选择[直接完成],处理成功");
  // Finishing only sets the red dot. The progress stays at 0/4 until the reward is claimed.
  EXPECT_TRUE(player.shows("imgRedPoint_CellTabConBadgeInfoChoice"));
  EXPECT_EQ(player.textOf("ttfProcess_CellTabConBadgeInfoChoice"), "0/4");
  player.tap("btnReward_CellTabConBadgeInfo");
  EXPECT_EQ(player.textOf("ttfProcess_CellTabConBadgeInfoChoice"), "1/4");
  // Claiming leaves a window on top, which has to go before the next tap.
  PopUp::top()->remove();
  player.tap("btnGoto_CellTabConBadgeInfo");
  player.choose("Badge", 1);
  EXPECT_TRUE(WndSection::isExist() && WndDebugQuickGmBadge::isClosed());
}

TEST(Testers, OthersAreRefused) {
  Fight play;
  EXPECT_FALSE(GlobalFunc::chkQuickGm());
  // Has the testers' level but not their mark, so the mark alone makes the difference. The
  // requests go straight to the server, which must refuse them without relying on the check in the
  // client.
  Guest guest(play.server, "berta", 14);
  EXPECT_EQ(
      guest.refusalOf(POINTS_QuickPassPoints, {{"nPassType", PassType::threeStars}, {"nPointsId", 1001}}),
      "只有测试人员可以使用");
  EXPECT_EQ(guest.refusalOf(MEDAL_QuickFinalAchievement, {{"nAchievementId", 101}}), "只有测试人员可以使用");
}

TEST(PathSearchMap, ShowsTheCostsAlongTheWayToATap) {
  Finger player;
  SceneTest::enter();
  player.run(1);
  player.tap("btnAStar_SceneTest");
  // Rows and columns count from 1 and a cell is 32 wide, so the tap hits its middle: row 2, column
  // 4 gives x = 3.5 * 32 = 112 and y = 1.5 * 32 = 48.
  auto tapCell = [](int row, int column) {
    const HXUIElement& map = *getRunningFrame()->getChildElement("conMap_SceneAStarMap");
    Driver::tap(map.convertToWorldSpace(Point{column - 0.5, row - 0.5} * 32));
  };
  tapCell(2, 4);
  // Each label shows g, h and their sum f. At the start that is 0 + 4 = 4, at the goal 3.4 + 0 =
  // 3.4.
  EXPECT_EQ(player.textOf("CellAstarDescription", 0), "g0h4f4");
  EXPECT_EQ(player.textOf("CellAstarDescription", 3), "g3.4h0f3.4");
  tapCell(7, 16);
  player.picture("SceneAStarMap");
  player.tap("btnBack_SceneAStarMap");
  EXPECT_TRUE(player.shows("btnTown_SceneTest"));
}
}  // namespace
