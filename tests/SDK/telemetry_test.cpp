/*
 * Tests what the game reports about its players: the funnel's events to the server, and pages,
 * levels and milestones to the statistics SDKs. The funnel cases post events directly and route
 * each web request into a practice server in the same process. The later cases play real battles
 * and compare the reports that result. Funnel::events() and the bridge's log are shared by all of
 * these, so a test either starts from a known position in them or resets them.
 */
#include <gtest/gtest.h>

#include "Battle/World/World.h"
#include "SDK/BrimlowAppStoreProcess.h"
#include "SDK/PostPlayerEvent.h"
#include "SDK/juxStatistic.h"
#include "app/beginner.h"
#include "server/Funnel.h"
#include "tests/support/fight.h"
#include "tests/support/player.h"
#include "tests/support/sdk.h"

namespace {
using namespace PostPlayerEvent;
constexpr std::string_view umeng = "UmengStatisticInterface", talkingData = "TalkingDataStatisticInterface";

// Each id is followed by a space, the last one too, so the results of several calls can be joined
// or compared as plain text.
std::string receivedEvents(size_t from = 0) {
  std::string ids;
  for (size_t i = from; i < Funnel::events().size(); ++i)
    ids += Funnel::events()[i]["eventid"].toText() + " ";
  return ids;
}

class FunnelTest : public testing::Test {
 protected:
  FunnelTest() {
    // The script stands in for the network. It notes the address for the tests and hands it to the
    // server at once, without waiting.
    HttpTask::setScript(callback([this](std::string_view address) {
      addresses.emplace_back(address);
      server.get(address);
    }));
  }
  // The script holds a pointer to this fixture, so it must be gone before the server and the
  // addresses are destroyed.
  ~FunnelTest() override { HttpTask::setScript({}); }
  // A second call within a test stands for a new start of the game. The client must know the
  // server before init, as without it nothing is sent.
  void startRun() {
    server.leadClientHere();
    PostPlayerEvent::init();
  }
  /// Posts each twice, and gives what arrives.
  static std::string postTwice(std::initializer_list<Event> events) {
    // The list of events keeps growing, so the place is noted here and what came before is left
    // out.
    const size_t before = Funnel::events().size();
    for (Event event : events)
      for (int twice = 0; twice < 2; ++twice) postEvent(event);
    return receivedEvents(before);
  }
  static Value lastDetails() { return Funnel::events().back()["dict"]; }

  PracticeServer server;
  std::vector<std::string> addresses;
};

TEST_F(FunnelTest, WithoutAServerNothingIsSent) {
  PostPlayerEvent::init();
  postEvent(event_checkUpdate);
  EXPECT_TRUE(addresses.empty());
}

TEST_F(FunnelTest, EachEventFollowsItsRuleAcrossRuns) {
  startRun();
  // Ten posts leave seven events: 1003 goes out once, one of the five is not sent at all, and the
  // other three go out both times.
  EXPECT_EQ(postTwice({event_loadscp, event_downloadFail, event_checkUpdate, event_level2, event_level5}),
            "1003 1038 1038 1040 1040 1030 1030 ");
  // With a service named, the level event is counted for that service and goes out once instead of
  // twice.
  setServiceName(1);
  EXPECT_EQ(postTwice({event_level5}), "1030 ");
  startRun();
  setServiceName(1);
  // Naming nil must not forget service 1. If it did, level 5 would go out twice here; instead it
  // stays silent, as does the loading event, and level 10 alone is new in this second run.
  setServiceName(nil);
  EXPECT_EQ(postTwice({event_loadscp, event_level5, event_level10}), "1031 ");
  // Another service has a count of its own, so level 5 is reported once more.
  setServiceName(2);
  EXPECT_EQ(postTwice({event_level5}), "1030 ");
}

TEST_F(FunnelTest, AnEventNamesDeviceAndPresentPlayer) {
  startRun();
  // Nobody is logged in yet, so the details have no playerId. Booleans arrive as text.
  postEvent(event_checkUpdateFinish, table({{"isSuccess", true}}));
  EXPECT_EQ(toJson(lastDetails()),
            R"({"os":"Linux","device":"x86","channelid":"1001","bundleid":"zorquel","version":"1.0.0",)"
            R"("isSuccess":"true","isJson":"false"})");
  // The player is read for each event and not kept from the first. The details of an earlier event
  // must not linger either, so isSuccess is empty now.
  for (int id : {7, 8}) {
    logIn({{"nPlayerId", id}});
    postEvent(event_checkUpdateFinish);
    EXPECT_EQ(lastDetails()["playerId"], id);
    EXPECT_EQ(lastDetails()["isSuccess"], "");
  }
}

TEST_F(FunnelTest, OnlyTwentyErrorsOfARunReachTheService) {
  startRun();
  // One error more than the limit. The funnel's last is number 20, while the statistics SDK still
  // hears of the 21st.
  for (int error = 1; error <= 21; ++error) juxStatistic::event("scpErr", "scpErr", std::to_string(error));
  EXPECT_EQ(lastDetails()["errorlog"], "20");
  EXPECT_EQ(Bridge::lastCall(umeng, "event")->args->get(2), "21");
}

TEST_F(FunnelTest, OnlyThePublishersEditionReportsToItsPartners) {
  logIn();
  NetGlobalData.m_tThirdAuthorizeInfo = table({{"accountId", "a&b c"}});
  GlobalData.m_sSendJiFenQiangURL = "http://127.0.0.1/offerwall?data=";
  BrimlowAppStoreProcess::sendJiFenQiangToserver();
  BrimlowAppStoreProcess::sendPaySession(table());
  // Everything a report needs is in place, so it is the switch alone that holds both of them back.
  EXPECT_TRUE(addresses.empty() && Bridge::calls().empty());

  BrimlowAppStoreProcess::setSwitch(true);
  BrimlowAppStoreProcess::sendPaySession(table());
  EXPECT_TRUE(Bridge::lastCall("GoogleTracking", "googlePayTracking"));
  // The version decides by its number which id is used: from 7 on it is IDFA. Compared as text,
  // "10.3" would stand before "7.0" and get the wrong one. A version that is no number counts as
  // old.
  for (auto [system, flag] :
       {std::pair("10.3", "IDFA"), {"7.0", "IDFA"}, {"6.1.3", "MAC"}, {"beta", "MAC"}}) {
    Settings::set("deviceSystemVersion", system);
    BrimlowAppStoreProcess::sendJiFenQiangToserver();
    const Value report = parseJson(HttpService::Request::of(addresses.back()).query.at("data"));
    EXPECT_EQ(report["USEFLAG"], flag) << system;
    // A report carries one real id, so the MAC is blanked exactly when IDFA is used.
    EXPECT_EQ(report["MAC"] == "00:00:00:00", report["USEFLAG"] == "IDFA");
    // An ampersand and a space would cut the query short or change it, unless they are escaped in
    // the address.
    EXPECT_EQ(report["Account"], "a&b c");
  }
}

TEST(Statistics, MilestonesGoOutWhereTheChannelAsksForThem) {
  auto reach = [](int level) { juxStatistic::changeLevel(*table({{"level", level}})); };
  // No channel is bound yet, so this level is reported nowhere, and binding does not make up for
  // it.
  reach(40);
  bindChannel({"isNeedAppsFlyer"});
  // Level 20 is a milestone here, and neither 19 nor 30 is.
  for (int level : {19, 20, 30}) reach(level);
  EXPECT_EQ(callsTo("JuxAppsFlyerInterface"),
            R"(onEvent({"event":"af_level_achieved","map":{"af_level":20}}) )");
  EXPECT_EQ(callsTo(umeng, "setUserID"), "");  // nobody has an id
}

TEST(Statistics, TheWayIntoTheGameIsReported) {
  Fight game;
  EXPECT_EQ(receivedEvents(), "1038 1039 1003 1036 1004 1037 1008 1009 1012 ");
  EXPECT_NE(callsTo(talkingData, "setUserID"), "");
}

/// The funnel's events and the statistics' reports in the order in which they go out: "1016 +page -page ".
class Timeline {
 public:
  Timeline() {
    // The sign is copied into a string that the callback owns, and the callback writes straight
    // into this object.
    for (auto [method, sign] : {std::pair("beginLogPageView", "+"), {"endLogPageView", "-"}})
      Bridge::answer(umeng, method, callback([this, sign = std::string(sign)](std::string_view page) {
                       add(sign + std::string(page));
                     }));
    for (const char* method : {"startLevel", "finishLevel", "failLevel", "setUserID"})
      Bridge::answer(talkingData, method, callback([this, method] { add(method); }));
  }
  // The scripted answers point to this object and must not outlive it.
  ~Timeline() { Bridge::reset(); }
  /// What has gone out since the last call.
  std::string take() {
    addEvents();
    return std::exchange(text_, {});
  }

 private:
  // Takes the events from the old position on and moves the position to the present end, so none
  // is taken twice.
  void addEvents() { text_ += receivedEvents(std::exchange(events_, Funnel::events().size())); }
  void add(std::string_view report) {
    // Events that came before this report are written first. Without this step they would appear
    // behind it and the order would be lost.
    addEvents();
    text_.append(report).append(" ");
  }

  std::string text_;
  size_t events_ = 0;
};

TEST(Statistics, ANewPlayerIsFollowedFromTheSplashIntoTheTown) {
  Play game;
  Timeline timeline;
  Settings::set("testAccount", "newcomer");  // a role is made for him
  // The clock of the world starts to run when the first battle does, so the first half of the
  // story ends there.
  ASSERT_TRUE(game.runUntil([] { return World::current() && world().clock > 0; }, 30)) << game.state();
  EXPECT_EQ(timeline.take(),
            "1038 1039 1003 +闪屏时CG 1036 -闪屏时CG 1004 1037 1008 1009 1012 +Sockect连接 1013 1014 1015 "
            "+新手村前CG -新手村前CG "
            "1016 +GameSceneBattle startLevel 1017 +新手教学 ");

  PopUp::unattended = false;
  Beginner beginner;
  // At 30 frames a second this allows 300 seconds of play, so a lesson that hangs ends the loop
  // and shows in the comparison.
  for (int frame = 0; frame < 300 * 30 && !game.isInTown(); ++frame) {
    Director::frame(1.0 / 30);
    // The loop drives the frames itself, so it also has to let the server work in each of them.
    game.server.pump();
    beginner.play();
  }
  EXPECT_EQ(timeline.take(),
            "1018 -新手教学 +新手战斗 1021 1022 1023 1024 1025 1026 -新手战斗 finishLevel 1027 1028 "
            "setUserID -GameSceneBattle +主城 1029 ");
}

TEST(Statistics, AStagesLessonIsReportedOnceWhenItsFirstGroupHasCome) {
  Fight game([](Table& role) {
    role["skills"].table().append(table({{"id", 103}, {"level", 1}, {"slot", 2}}));
  });
  // The guide names the same skill that the role was given above.
  GlobalData.m_tTaskGuideInfo = table({{"nType", 1}, {"nSkillId", 103}});
  GlobalData.m_bTaskGuide = true;
  Timeline timeline;
  ASSERT_TRUE(game.enterStage(1001));
  game.end(End::Won);
  game.awaitResult();
  const std::string reports = timeline.take();
  // The first take also holds the events of the way into the town, so a part is searched for. The
  // lesson must stand directly between the beginning and the end of the stage's page.
  EXPECT_NE(reports.find(" +普通副本 +激光巨炮技能指引 -普通副本 finishLevel "), reports.npos) << reports;
}

TEST(Statistics, EachBattleHasItsPageAndItsEnd) {
  struct Case {
    const char *mode, *page;
    End end;
    const char* report;
  };
  Fight game(30);
  for (const Case& battle :
       {Case{"elite", "精英副本", End::TimeOut, "time over"},
        Case{"endless", "无尽模式战斗", End::Dead, "role die"},
        Case{"bio", "生化基地战斗", End::Dead, "role die"}, Case{"limits", "极限副本", End::Dead, "role die"},
        Case{"mine", "矿洞PvE战斗", End::TimeOut, "time over"},
        Case{"arena", "竞技场战斗", End::Won, "finishLevel"}}) {
    // Clears the log of the battle before, so the reports found below belong to this one.
    Bridge::reset();
    ASSERT_TRUE(game.enter(battle.mode)) << battle.mode;
    game.end(battle.end);
    game.awaitResult();
    const std::string view = std::string("LogPageView(") + battle.page + ") ";
    // The battle's page must be the last one begun and the last one ended. This is checked before
    // the return, since the town begins a page of its own.
    EXPECT_TRUE(callsTo(umeng, "beginLogPageView").ends_with(view)) << callsTo(umeng);
    EXPECT_TRUE(callsTo(umeng, "endLogPageView").ends_with(view)) << callsTo(umeng);
    EXPECT_NE(callsTo(talkingData).find(battle.report), std::string::npos) << callsTo(talkingData);
    ASSERT_TRUE(game.backToTown());
  }
}
}  // namespace
