/*
 * Pushes status messages from the practice server to a running client and checks which red dots
 * and windows follow. A Finger plays the part of the player: it owns the server, taps the buttons
 * and passes the time. A push shows its effect after some frames have run, so a short run stands
 * between a push and its checks. Dots are read from GlobalData.m_tIsNew, while windows are asked
 * whether they exist.
 */
#include <gtest/gtest.h>

#include "Global/Scene/PopupQueue.h"
#include "Protocol/Activity/ActivityDots.h"
#include "UI/Announce/WndOpenFunction.h"
#include "UI/Award/WndLoginReward.h"
#include "server/handlers/MonthCards.h"
#include "tests/support/finger.h"

namespace {
using namespace ProtocolDefine;

bool isNew(std::string_view dot) { return GlobalData.m_tIsNew->get(dot).truthy(); }

TEST(StatusPushes, TheListOfActivitiesReplacesTheirDots) {
  Finger player;
  // The two lists belong together by position: flag i tells whether activity i has something to
  // collect.
  auto tell = [&](const Ref<Table>& ids, const Ref<Table>& flags) {
    player.server.push(ACTIVITIES_GetActivitiesStatusOk,
                       table({{"vnActivitiesId", ids}, {"vbIsReceive", flags}}));
    player.run(0.2);
  };
  // One activity with a flag is enough to light the dot of the whole menu.
  tell(list({55, 77}), list({false, true}));
  EXPECT_TRUE(!ActivityDots::isSet(55) && ActivityDots::isSet(77) && isNew("bNewActivitiesAll"));
  tell(list(), list());
  EXPECT_TRUE(!ActivityDots::isSet(77) && isNew("bNewActivitiesAll"))
      << "an empty list leaves the menu alone";
  // Now the menu's dot does go out, because the list names an activity and none of those named has
  // a flag.
  tell(list({55}), list({false}));
  EXPECT_FALSE(isNew("bNewActivitiesAll"));
  // This message carries an id and no flag; its arrival alone lights the dots of the activity, the
  // menu and the awards.
  player.server.push(ACTIVITIES_ActivitiesStatusChanged, table({{"nActivitiesId", 55}}));
  player.run(0.2);
  EXPECT_TRUE(ActivityDots::isSet(55) && isNew("bNewActivitiesAll") && isNew("bNewAward"));
}

TEST(StatusPushes, AMedalIsAnnouncedOnceAndLeadsToItsBadge) {
  Finger player;
  Value opened;
  // The badge window is replaced by a recorder, so the test sees the argument it would be opened
  // with.
  NamedFunctions::replace("WndBadgeInfo:onOpenWnd", callback([&](const Value& index) { opened = index; }));
  NamedFunctions::replace("WndBadgeInfo:isExist", callback([] { return false; }));
  player.server.push(MEDAL_OpenNewMedal, table({{"nMedalId", 3}, {"sMedalIcon", "icon/ico_medal3.png"}}));
  player.run(0.5);
  // MEDAL_OpenNewMedal by itself lights no dot; the status change pushed next does.
  EXPECT_FALSE(isNew("bNewBadgesAll"));
  player.server.push(MEDAL_AchievementStatusChange, table({{"nMedalId", 5}}));
  player.run(0.5);
  EXPECT_TRUE(isNew("bNewBadgesAll") && GlobalData.m_tIsNew->get("tNewBadgeList")[5].truthy());
  player.tap("btnFirst_WndOpenFunction");
  // The argument isn't a medal id: after pushes about medals 3 and 5, the badge window is asked
  // for 2.
  EXPECT_EQ(opened, 2);
  EXPECT_FALSE(WndOpenFunction::isExist());
}

TEST(StatusPushes, InABattleThePopUpsWaitForTheTown) {
  Finger player;
  ASSERT_TRUE(player.enterStage(1001));
  player.server.push(MEDAL_AchievementStatusChange, table({{"nMedalId", 1}}));
  player.server.push(ACTIVITIES_GetSignAwardStatusOk);
  player.run(0.5);
  EXPECT_FALSE(WndOpenFunction::isExist() || WndLoginReward::isExist());
  // The calls aren't lost: they are recorded under these names while both windows stay closed.
  EXPECT_TRUE(GlobalFuncOrder::chkIsExistRecord("WndOpenFunction.onOpenFunctionWnd"));
  EXPECT_TRUE(GlobalFuncOrder::chkIsExistRecord("WndLoginReward.onOpenWndLoginReward"));
}

TEST(StatusPushes, ANewDayBringsBackTheDotsOfItsTries) {
  constexpr const char* dots[] = {"bNewArena", "bNewTD", "bNewConsortiaWarBoss"};
  Finger player([](Table& role) {
    // The level and the consortia are set along with the tries, so that used-up tries are what
    // keeps the dots off. They are noted under today, and 99 per mode no longer count once a day
    // has passed.
    role.set("nPlayerLevel", 45);
    role.set("nConsortiaId", 1);
    for (const char* mode : {"arena", "endless", "dodge", "limits", "war"})
      Roles::today(role).set(Roles::triesKey(mode), 99);
  });
  for (const char* dot : dots) EXPECT_FALSE(isNew(dot)) << dot;
  player.passDays(1);
  player.run(2);
  for (const char* dot : dots) EXPECT_TRUE(isNew(dot)) << dot;
}

TEST(StatusPushes, TheSignInHasItsDotAtTheLoginAndComesBackWithTheNextDay) {
  Finger player([](Table& role) {
    role.set("nPlayerLevel", 5);
    MonthCards::extend(role, 1);  // whose dot comes back, too
  });
  EXPECT_TRUE(isNew("bNewLoginReward"));
  player.tapMenu("MonthCard");
  player.tap("butBlueGet_CellMonthCard");
  player.closeWindows();
  player.tapMenu("LoginReward");
  player.tap("btnTake_CellSignDay");
  // Today's reward has been taken, so a fresh login must find no reason for the dot.
  player.logInAgain();
  EXPECT_FALSE(isNew("bNewLoginReward"));
  player.passDays(1);
  player.ask();
  player.run(1);
  EXPECT_TRUE(isNew("bNewLoginReward") && WndLoginReward::isExist());
  player.closeWindows();
  // Asking again on the same day must not open the window a second time.
  player.ask();
  player.run(1);
  EXPECT_FALSE(WndLoginReward::isExist()) << "he is reminded once";

  player.tapMenu("LoginReward");
  player.tap("btnTake_CellSignDay");
  int reminders = 0;
  const Callback count = callback([&] { ++reminders; });
  // Registered before the day passes and the login runs, so that a reminder arriving during the
  // login is counted too.
  ProtocolProcessorCommon::regOne(ProtocolDefine::ACTIVITIES_GetSignAwardStatusOk, count);
  player.passDays(1);
  player.logInAgain();
  EXPECT_TRUE(isNew("bNewLoginReward"));
  EXPECT_EQ(reminders, 0) << "the dot opens the window at the login";
}
}  // namespace
