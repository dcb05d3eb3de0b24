// What a new level brings is announced in the town, whether it was reached there or in a battle.
#include "Global/State/ThePlayer.h"
#include "UI/Announce/WndGradeUpPanel.h"
#include "UI/Announce/WndOpenFunction.h"
#include "UI/Arena/WndArenaMain.h"
#include "UI/Stages/WndPointDetail.h"
#include "tests/support/finger.h"

namespace {
bool has(const std::string& text, const char* part) { return text.find(part) != text.npos; }

TEST(Announcements, ALevelReachedInTheTownShowsAtOnceAndLeadsToWhatItOpens) {
  Finger player(6);
  ASSERT_FALSE(GlobalData.isOpen("Arena"));
  Visitor& visitor = *player.server.visitorOf(player.role());
  // Level 6 gets the experience of a whole level and becomes 7, which opens the arena and promises
  // what comes at 8.
  Roles::reward(visitor, 0, Roles::experienceFor(6));
  // The reward only queues its messages with the visitor, so they are sent by hand. Swapping the
  // queue for an empty one keeps them from going out twice.
  for (const auto& [message, fields] : std::exchange(visitor.pushed, {}))
    player.server.send(visitor, message, fields);
  player.run(1);
  EXPECT_TRUE(has(player.textOf("WndGradeUpPanel"), "8级将开放：宠物、扫荡"));
  player.picture("level_up");
  player.tap("btnSure_WndGradeUpPanel");
  EXPECT_TRUE(has(player.textOf("WndOpenFunction"), "竞技场"));
  player.picture("new_feature");
  player.tap("btnFirst_WndOpenFunction");
  EXPECT_TRUE(WndArenaMain::isExist());
  EXPECT_TRUE(GlobalData.m_tIsNew->get("bNewArena").truthy()) << "tries wait there";
}

TEST(Announcements, ALevelReachedInABattleIsAnnouncedAfterIt) {
  Finger player([](Table& role) {
    role.set("nPlayerLevel", 7);
    // One point short of level 8, so the victory's experience tips it over.
    role.set("nCurrentExp", Roles::experienceFor(7) - 1);
  });
  PopUp::unattended = true;
  ASSERT_TRUE(player.enterStage(1001));
  player.end(End::Won);
  player.awaitResult();
  player.run(6);
  PopUp::unattended = false;
  // The level is reached by now, but the announcement must wait until the town is back.
  EXPECT_FALSE(WndOpenFunction::isExist());
  ASSERT_TRUE(player.backToTown());
  ASSERT_EQ(ThePlayer::level(), 8);
  ASSERT_TRUE(player.runUntil([] { return WndOpenFunction::isExist(); }, 5));
  EXPECT_TRUE(has(player.textOf("WndOpenFunction"), "宠物"));
  player.closeWindows();

  // Opens the details of a stage and tells whether the hint at sweeping shows. The default, 1001,
  // is the stage won above.
  const auto hintsAtSweeps = [&](int stage = 1001) {
    WndPointDetail::onOpenWnd(1, stage);
    player.run(2);
    return player.shows("conWipeTip_WndPointDetail");
  };
  EXPECT_FALSE(hintsAtSweeps(1002)) << "which he has yet to win";
  player.tap("btn_Jump_WndPointDetail");
  EXPECT_TRUE(hintsAtSweeps()) << "which have opened, too";
  player.logInAgain();
  EXPECT_TRUE(hintsAtSweeps()) << "until he has swept";
  // Using the button on the won stage ends the hint. The new login proves that this is remembered
  // beyond the session.
  player.tap("btn_Jump_WndPointDetail");
  player.run(2);
  player.logInAgain();
  EXPECT_FALSE(hintsAtSweeps());
}
}  // namespace
