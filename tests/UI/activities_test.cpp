/*
 * Plays the activities panel with a finger on the screen and a practice server behind it. A test
 * prepares the role on the server, turns to a tab, taps, and then compares the requests sent, the
 * texts and red dots shown, and what the role owns. Many tests log in again before they look at
 * the result, so that it is the server's state that counts and not a guess of the client. Time is
 * moved by hand, both for the hours of the day and for replies that come late.
 */
#include <gtest/gtest.h>

#include "Protocol/Activity/ActivityDots.h"
#include "Protocol/Activity/ActivityRequests.h"
#include "UI/Activities/ActivityRecords.h"
#include "UI/Activities/WndActivity.h"
#include "UI/Activities/WndActivityVip.h"
#include "UI/Item/WndChangeEquip.h"
#include "UI/Player/WndPlayerInformation.h"
#include "platform/device/bridges.h"
#include "platform/device/clock.h"
#include "platform/io/json.h"
#include "server/Deeds.h"
#include "server/LocalTime.h"
#include "server/handlers/MonthCards.h"
#include "tests/support/answers.h"
#include "tests/support/finger.h"
#include "tests/support/scene.h"
#include "tests/support/windows.h"

namespace {
using namespace ProtocolDefine;
using namespace GlobalDefine::ActivityType;

/// The server's activities; their tabs stand in this order.
enum Activity { meal = 1, stages, growth, recharge, rebate, fortune, card, share, news, contact };

// Adds both windows to a shared list, each with the way to open it. WndActivity has a further
// step, because it shows its content after the reply with the list, and that needs a moment to
// arrive.
ON_LOAD(addWindows({
    {"WndActivity", [] { WndActivity::onOpenWnd(); },
     [] {
       answerAsServer(ACTIVITIES_GetActivitiesList);
       runFor(0.6);
     }},
    {"WndActivityVip", [] { WndActivityVip::openWnd(601, 1); }},
});)

class Activities : public testing::Test, public Finger {
 protected:
  Activities() : Finger(16) {}

  // The panel must be open, as the pointer is followed without a check.
  static WndActivity& panel() { return *WndActivity::instance(); }
  /// Opens the panel from the menu if it is closed, and taps a tab.
  void turnTo(Activity activity) {
    if (!WndActivity::isExist()) tapMenu("Activity");
    // The tab is scrolled into view first, since a cell outside the view cannot be tapped. Rows
    // count from 1 here and cells from 0, so growth, the third activity, is row 3 and cell 2.
    panel().child<HXUITableContainer>("conTableBtnList").setContentOffsetByRowIndex(activity - meal + 1);
    run(0.5);
    tap("CellTabConActivityBtn", activity - meal);
  }
  // The role is changed on the server, and the new login brings the change to the client.
  void changeRole(std::string_view field, const Value& value) {
    role().set(field, value);
    logInAgain();
  }
  // Moves to that hour of the next day, so the date never goes back. At 10:00, setHour(15) shifts
  // by 39 hours less 10, which is 29 hours, and arrives at 15:00 tomorrow.
  void setHour(int hour) { Clock::shiftDate((24 + hour) * 3600.0 - secondOfDay()); }
  int has(std::string_view field) { return role()[field].integer(); }
  size_t asked(MessageId request) { return server.received(request).size(); }
  static std::string title(size_t row) { return textOf("txtName_CellTabConActivity", row); }
  static std::string markOf(Activity activity) {
    return ActivityRecords::find(activity)->get("Ico").toText();
  }
  // Reads the dot that is drawn on the tab, whereas ActivityDots::isSet gives the state behind it.
  static bool hasTabDot(Activity activity) {
    return shown("CellTabConActivityBtn")[activity - meal]
        ->getChildElement("actionTip_CellTabConActivityBtn")
        ->getVisible();
  }
  static bool hasMenuDot() { return GlobalData.m_tIsNew->get("bNewActivitiesAll").truthy(); }
};

TEST_F(Activities, ThePanelOpensByItselfAndTheSignInWaitsForIt) {
  GlobalFunc::returnSceneLogin();
  run(1);
  ASSERT_TRUE(runUntil([&] { return isInTown() && WndActivity::isExist(); }, 30)) << state();
  run(1);
  // Both windows want to open on arrival; the reward for signing in must stay back until the panel
  // is closed.
  EXPECT_FALSE(shows("WndLoginReward"));
  tap("conCloseBtn");
  EXPECT_TRUE(shows("WndLoginReward"));
}

TEST_F(Activities, TheMealIsServedOnceInEachOfItsHours) {
  // No meal is served at 15:00, so the tap must not even send a request. Three hours later it is
  // 18:00 and one is due.
  setHour(15);
  turnTo(meal);
  tap("btnEat_WndActivity");
  EXPECT_EQ(asked(ACTIVITIES_ReceiveItem), 0u);
  EXPECT_FALSE(hasTabDot(meal));
  Clock::shiftDate(3 * 3600);
  ask();
  run(1);
  EXPECT_TRUE(hasTabDot(meal));
  picture("activity_meal");
  const int stamina = Roles::mobility(role())->get("nMobility").integer();
  tap("btnEat_WndActivity");
  // The second tap comes after the meal has been taken and must not send another request.
  tap("btnEat_WndActivity");
  EXPECT_EQ(asked(ACTIVITIES_ReceiveItem), 1u);
  logInAgain();
  EXPECT_EQ(has("nMobility"), stamina + 60);
  EXPECT_FALSE(ActivityDots::isSet(meal));

  role().set("nPlayerVipLevel", 3);
  turnTo(meal);
  // Two taps, but one more meal: the total is 60 for the meal eaten before and 60 for the one
  // missed.
  tap("btnEat_WndActivity");
  tap("btnEat_WndActivity");
  EXPECT_EQ(has("nMobility"), stamina + 120) << "a high VIP may have the one that he missed";
}

TEST_F(Activities, AVipsSecondMealKeepsTheRedDot) {
  // At this hour a player without VIP gets nothing, while level 3 may have both meals. The dot
  // therefore goes out after the second and not after the first.
  setHour(15);
  changeRole("nPlayerVipLevel", 3);
  turnTo(meal);
  tap("btnEat_WndActivity");
  EXPECT_TRUE(ActivityDots::isSet(meal));
  tap("btnEat_WndActivity");
  EXPECT_FALSE(ActivityDots::isSet(meal));
}

TEST(ServerTime, DaysAndHoursAreThoseOfTheTimeZone) {
  const auto moveTo = [](const char* zone) {
    setenv("TZ", zone, 1);
    // The C library reads TZ again when tzset is called, so setting the variable alone is not
    // enough.
    tzset();
  };
  moveTo("UTC");
  // Goes to midnight and 20 hours on, which is 20:00 UTC.
  Clock::shiftDate(secondsUntilNextDay() + 20 * 3600);
  const int day = Roles::day();
  // In this notation a minus means east of Greenwich, so the zone is eight hours ahead. 20:00 UTC
  // is then 4:00 on the following day, and the day's number must grow by one.
  moveTo("EAST-8");
  EXPECT_EQ(secondOfDay() / 3600, 4);
  EXPECT_EQ(Roles::day(), day + 1);
  // The zone belongs to the whole process and would otherwise change the hours of the tests that
  // follow.
  unsetenv("TZ");
  tzset();
}

TEST_F(Activities, VictoriesFillTheRowsAndEachPaysOnce) {
  turnTo(stages);
  EXPECT_EQ(textOf("txtCount_CellTabConActivity"), "0/3");
  tap("btnObtain_CellTabConActivity");
  EXPECT_EQ(asked(ACTIVITIES_ReceiveItem), 0u);
  // Another tab is open when the victories are noted, so the rows have to be renewed without being
  // looked at.
  turnTo(meal);
  Deeds::noteVictory(role(), "stage", 1001, 10);
  ask();
  turnTo(stages);  // the push has made the panel ask anew
  EXPECT_TRUE(ActivityDots::isSet(stages));

  const int gold = has("nPlayerGold");
  tap("btnObtain_CellTabConActivity");
  ASSERT_TRUE(WndChangeEquip::isExist());
  // The window with the reward covers the panel and has to go before the next tap.
  WndChangeEquip::instance()->remove();
  picture("activity_stages");
  // One row is paid and another can still be claimed, so the dot stays.
  EXPECT_TRUE(shows("conGotten_CellTabActivity") && ActivityDots::isSet(stages));
  logInAgain();
  turnTo(stages);
  EXPECT_EQ(title(0), "累计通关10次") << "what can be claimed comes first";
  EXPECT_TRUE(shows("imgDoubleReward_CellTabConActivity"));
  EXPECT_EQ(textOf("txtCount_CellEquipment"), "x5000");
  picture("activity_doubled");
  tap("btnObtain_CellTabConActivity");
  EXPECT_TRUE(textOf("tabItems_WndChangeEquip").starts_with("x10000"));
  // The first row pays 2000. The second is a double reward, shown as x5000 in its row and paid as
  // x10000.
  EXPECT_EQ(has("nPlayerGold"), gold + 2000 + 2 * 5000);
  EXPECT_FALSE(ActivityDots::isSet(stages));
}

TEST_F(Activities, TheRebatesTimeRunsOnBehindOtherTabs) {
  const auto left = [] { return textOf("ttfLeftTime_CellTabConActivity"); };
  turnTo(rebate);
  const std::string before = left();
  run(100);
  turnTo(meal);
  turnTo(rebate);
  EXPECT_LT(left(), before);
}

TEST_F(Activities, TheServerPaysNothingThatIsNotDue) {
  setHour(15);
  const int gold = has("nPlayerGold");
  int paid = 0;
  // The first ten are not due, because of the hour, the role's progress or an id that does not fit
  // its type. The last two are due and pay 5000 and 3000.
  const std::pair<int, int> claims[] = {{MONTH, 1},      {MONTH, -4},      {CHICKEN, meal},
                                        {SHARE, 601},    {TIMELIMIT, 201}, {TIMELIMIT, 301},
                                        {RETURNED, 501}, {RETURNED, 301},  {DAILYSHARE, meal},
                                        {TEXT, news},    {SHARE, 600},     {DAILYSHARE, share}};
  // The second round repeats all of them: 24 requests are sent, and what was paid in the first is
  // refused now.
  for (int round = 0; round < 2; ++round) {
    for (auto [type, id] : claims) ActivityRequests::claim(type, id, [&](Table&) { ++paid; });
    run(2);
  }
  EXPECT_EQ(asked(ACTIVITIES_ReceiveItem), 2 * std::size(claims)) << "a refusal holds up nothing";
  EXPECT_EQ(paid, 2) << "the last two, once";
  EXPECT_EQ(has("nPlayerGold"), gold + 5000 + 3000);
}

TEST_F(Activities, AMilestoneIsSharedAndThenClaimed) {
  turnTo(growth);
  const int gold = has("nPlayerGold");
  // A milestone has to be shared before it can be claimed. The second row is shared here, and
  // after the new login it has moved to the top as level 15.
  tap("btnShare_CellTabConActivity", 1);
  picture("activity_growth");
  logInAgain();
  turnTo(growth);
  EXPECT_EQ(title(0) + title(1) + title(2), "达到15级达到5级达到30级");
  // The top row can be claimed already, so the first share button left is that of level 5.
  tap("btnShare_CellTabConActivity");
  EXPECT_TRUE(ActivityDots::isSet(growth)) << "its claim waits";
  tap("btnObtain_CellTabConActivity");
  EXPECT_EQ(has("nPlayerGold"), gold + 8000);
  EXPECT_EQ(ActivityRecords::findRow(growth, 302)->get("ReceiveNum"), ActivityRecords::claimed);
  WndChangeEquip::instance()->remove();
  EXPECT_TRUE(ActivityDots::isSet(growth)) << "the other claim still waits";
}

TEST_F(Activities, LateRepliesReachWhatWasAskedFor) {
  Roles::spendTickets(role(), 300);
  turnTo(rebate);
  EXPECT_EQ(textOf("ttfCurDia_CellTabConActivity"), "300");
  picture("activity_rebate");
  // From here on replies take three seconds, long enough to tap again and to change tabs in
  // between.
  server.setDelay(3);
  for (int id : {501, 501}) {
    panel().root().getChildElement("btnObtain_CellTabConActivity")->tap();
    // The row still counts as open while the reply is on its way; the second tap must be held back
    // by the pending request and not by this number.
    EXPECT_EQ(ActivityRecords::findRow(rebate, id)->get("ReceiveNum"), 1);
    run(0.3);
  }
  // Two more lists are asked for before the first reply is here. Each must fill its own records,
  // whichever tab is open by then.
  for (Activity activity : {stages, growth}) {
    panel().setCellSel(activity - meal);
    run(0.6);
  }
  run(12);
  EXPECT_EQ(asked(ACTIVITIES_ReceiveItem), 1u);
  // The claim's reply arrives while growth is shown, and it must change row 501 of the rebate and
  // leave 502 alone.
  EXPECT_EQ(ActivityRecords::findRow(rebate, 501)->get("ReceiveNum"), 0);
  EXPECT_EQ(ActivityRecords::findRow(rebate, 502)->get("ReceiveNum"), 1);
  EXPECT_TRUE(ActivityRecords::findRow(stages, 201));
  // The panel shows the tab chosen last and not the list of the one before it.
  EXPECT_EQ(title(0), "达到5级");

  server.setDelay(0);
  passDays(1);
  ask();
  run(1);
  EXPECT_FALSE(ActivityDots::isSet(rebate)) << "the rebate begins anew each day";
}

TEST_F(Activities, ARequestWhoseReplyIsLostHoldsUpNothingForLong) {
  int paid = 0;
  server.setSilent(true);
  ActivityRequests::claim(DAILYSHARE, share, [&](Table&) { ++paid; });
  run(1);
  server.setSilent(false);
  // A claim without a reply blocks further ones for a while. After this time it has been given up,
  // so the second claim goes out and is the one that pays.
  run(15);
  ActivityRequests::claim(DAILYSHARE, share, [&](Table&) { ++paid; });
  run(1);
  EXPECT_EQ(paid, 1);
}

TEST_F(Activities, TheSharedFortunePaysVipsForEachOtherVip) {
  turnTo(fortune);
  tap("btnGotten_CellTabConActivity");
  EXPECT_EQ(asked(ACTIVITIES_ReceiveItem), 0u) << "he is no VIP";
  changeRole("nPlayerVipLevel", 1);
  turnTo(fortune);
  picture("activity_fortune");
  const int gold = has("nPlayerGold");
  EXPECT_EQ(textOf("txtPlayerName1_CellTabConActivity"), "anna");
  for (int i = 0; i < 3; ++i) tap("btnGotten_CellTabConActivity", 1);
  EXPECT_EQ(textOf("txtGottenCount_CellTabConActivity", 1), "可领取0次");
  EXPECT_EQ(textOf("txtGottenCount_CellTabConActivity", 2), "暂时无人达到");
  // The buttons of the first row are used up, so the same index now finds the next one.
  for (int i = 0; i < 3; ++i) tap("btnGotten_CellTabConActivity", 1);  // now that of the server-wide count
  EXPECT_EQ(textOf("txtDescribe_CellTabConActivity", 3), "全服VIP达到8人（当前6人）");
  EXPECT_EQ(ActivityRecords::findRow(fortune, 600)->get("ItemList")[1]["m_sItemName"], "补给箱");
  logInAgain();
  // The first three taps bring 5000 each, and the rows for the whole server add 5000 and 10000.
  // The row for 8 VIPs pays nothing, as there are 6.
  EXPECT_EQ(has("nPlayerGold"), gold + 3 * 5000 + 5000 + 10000);
}

TEST_F(Activities, TheFortuneShowsItsRowsThoughTheServerWideItemsSayNothingMore) {
  server.setReply(ACTIVITIES_GetShareVipListOk, table({{"vbyAllOtherInfo", Value::bytes("")}}));
  turnTo(fortune);
  EXPECT_TRUE(shows("txtPlayerName1_CellTabConActivity"));
}

TEST_F(Activities, ATiersPlayersAreAskedForOnceAndCanBeLookedAt) {
  turnTo(fortune);
  // The window is closed and opened a second time. Its three players must be there again, although
  // a single request was sent: the list is kept.
  for (int opening = 0; opening < 2; ++opening) {
    WndActivityVip::dealOutSide(OutSide::close);
    tap("btnMore_CellTabConActivity", 1);
    EXPECT_EQ(WndActivityVip::instance()->child<HXUITableContainer>("conVipInfo").getCellCount(), 3);
  }
  picture("activity_vips");
  EXPECT_EQ(asked(ACTIVITIES_GetVipPlayerList), 1u);
  tap("CellActivityVip");
  EXPECT_TRUE(WndPlayerInformation::isExist());
}

TEST_F(Activities, TheDailyShareIsClaimedWhenThePlatformReportsIt) {
  turnTo(share);
  picture("activity_share");
  const int gold = has("nPlayerGold");
  // The platform reports a failure, so no claim may follow the share.
  Bridge::answerLater("UmengSocialInterface", "shareData", false);
  tap("btnWeibo_WndActivity");
  EXPECT_EQ(asked(ACTIVITIES_ReceiveItem), 0u);
  EXPECT_EQ(Bridge::lastCall("UmengSocialInterface", "shareData")->args->get(1),
            R"({"socialPlatform":"UMShareToSina","UMShareToSina":"true","screenShot":"false",)"
            R"("shareText":"我正在前线奋战，快来和我并肩作战吧！","shareUrl":""})");
  Bridge::answerLater("UmengSocialInterface", "shareData", true);
  panel().child("btnWechat").tap();
  // The claim hangs on the platform's report and not on the window, so it must go through without
  // a panel.
  panel().remove();  // the report comes when nobody looks any more
  run(1);
  logInAgain();
  EXPECT_EQ(has("nPlayerGold"), gold + 3000);
  EXPECT_FALSE(ActivityDots::isSet(share));
}

TEST_F(Activities, TheMonthCardsPageLeadsToPayingAndThenPaysOnceADay) {
  turnTo(card);
  picture("activity_card");
  EXPECT_FALSE(shows("btnObtain_WndActivity"));
  tap("btnOpenSur_WndActivity");
  // Opening a card is a purchase, so the tap closes the panel and leads to the page for paying.
  EXPECT_TRUE(shows("WndPay") && !WndActivity::isExist());
  closeWindows();
  // The card is given on the server directly, as if it had been paid for.
  MonthCards::extend(role(), 1);
  turnTo(card);
  const int diamonds = has("nPlayerTickets");
  tap("btnObtain_WndActivity");
  tap("btnObtain_WndActivity");
  EXPECT_EQ(asked(ACTIVITIES_ReceiveItem), 1u);
  EXPECT_EQ(has("nPlayerTickets"), diamonds + 100);
  EXPECT_FALSE(GlobalData.m_tIsNew->get("bNewMonth").truthy());
  // The next day makes the daily payment due again, and asking the server brings the dot back.
  passDays(1);
  ask();
  run(0.5);
  EXPECT_TRUE(GlobalData.m_tIsNew->get("bNewMonth").truthy());
}

TEST_F(Activities, ATabIsNewUntilItIsTappedInItsRun) {
  turnTo(news);
  picture("activity_news");
  turnTo(contact);
  picture("activity_contact");
  tap("btnContact_WndActivity");
  EXPECT_TRUE(shows("WndContactUs"));
  logInAgain();
  turnTo(meal);
  // This tab was tapped before the new login and keeps its mark for a running activity, while the
  // share tab has not been touched and is still new.
  EXPECT_TRUE(markOf(news).ends_with("jinxingzhong.png"));
  EXPECT_TRUE(markOf(share).ends_with("xinkaiqi.png"));

  const int unknownType = 42;
  // The same id with another title counts as a new run, so its mark starts again. A type that the
  // client does not know is shown as plain text, with the caret removed.
  server.setReply(ACTIVITIES_GetActivitiesListOk, table({{"vnActivitiesId", list({news})},
                                                         {"vnActivitiesType", list({unknownType})},
                                                         {"vsTitleTime", list({"next week"})},
                                                         {"vsActivitiesContent", list({"a^b<BR>0</BR>c"})}}));
  WndActivity::onOpenWnd();
  run(1);
  EXPECT_TRUE(markOf(news).ends_with("xinkaiqi.png"));
  EXPECT_EQ(textOf("conDescriInfo_WndActivity"), "ab<BR>0</BR>c");
}

TEST_F(Activities, ThePanelOpensAtWhatIsAskedForAndStandsAnEmptyList) {
  tapMenu("RechargeWelfare");
  EXPECT_EQ(panel().selectedId(), recharge);
  // A type without an id finds the first activity of that type. An id that is not in the list
  // falls back to the first tab.
  const std::tuple<Value, Value, Activity> cases[] = {{DAILYSHARE, nil, share}, {DAILYSHARE, 999, meal}};
  for (const auto& [type, id, expected] : cases) {
    WndActivity::onOpenWnd(type, id);
    run(0.5);
    EXPECT_EQ(panel().selectedId(), expected);
  }
  // An empty list leaves no tab to select, and the panel must still open, with a text in its
  // place.
  server.setReply(ACTIVITIES_GetActivitiesListOk, table({{"vnActivitiesId", list()}}));
  WndActivity::onOpenWnd();
  run(1);
  // Emptying the table of new activities does not touch the menu's dot at once; it is worked out
  // anew when the panel closes.
  GlobalData.m_tIsNew->set("tNewActivities", table());
  EXPECT_TRUE(shows("txtNone_WndActivity") && hasMenuDot());
  tap("conCloseBtn");
  EXPECT_FALSE(WndActivity::isExist() || hasMenuDot());
}
}  // namespace
