#include "Global/Config/Config.h"
#include "Global/Net/NetGlobalData.h"
#include "Global/State/ThePlayer.h"
#include "Global/Text/LangMgr.h"
#include "UI/Elite/WndElite.h"
#include "UI/Stages/WndPointDetail.h"
#include "platform/device/clock.h"
#include "server/Bag.h"
#include "server/Battles.h"
#include "server/Campaign.h"
#include "tests/support/finger.h"
#include "tests/support/windows.h"

namespace {
using namespace ProtocolDefine;

ON_LOAD(addWindows({{"WndElite", [] { WndElite::onOpenWndElite(); }}});)

constexpr int scorpion = 50001, butchers = 50002, assassin = 50004, mech = 50005;

/// A player of level 14 before the window. He has won the first stage with one star.
struct Hunter : Finger {
  explicit Hunter(const std::function<void(Table&)>& prepare = [](Table&) {})
      : Finger([&](Table& role) {
          role.set("nPlayerLevel", 14);
          role["stars"].table().set(std::to_string(scorpion), 1);
          prepare(role);
        }) {
    tapMenu("Elite");
  }
  static std::string tries() { return textOf("ttfChallengeCount_WndElite"); }
  int triesOnServer(int eliteId) { return Battles::triesLeft(role(), eliteId, Campaign::triesPerDay); }
};

TEST(Elite, AFingerGoesFromTheTownIntoTheFightAndComesBackToItsStage) {
  Hunter player;
  player.tap("btnControl_CellElite", 1);
  player.picture("WndElite");
  EXPECT_FALSE(player.shows("btnWipeElite_WndElite"));
  player.tap("btnStarElite_WndElite");
  EXPECT_NE(player.decline().find("推荐战斗力"), std::string::npos);  // the left button goes on
  ASSERT_TRUE(player.awaitBattle());
  PopUp::unattended = true;
  player.end(End::Won);
  EXPECT_TRUE(player.textOf("txt_BossName_CellBossHpBar").starts_with("双头屠夫"));
  ASSERT_EQ(player.awaitResult(), Outcomes::stars);
  ASSERT_TRUE(player.backToTown());
  ASSERT_TRUE(player.runUntil([] { return WndElite::isExist(); }, 20));
  player.run(1);
  EXPECT_NE(player.textOf("freeTextEliteName_WndElite").find("双头屠夫"), std::string::npos);
  EXPECT_EQ(player.tries(), "9/10");
  EXPECT_TRUE(player.shows("btnWipeElite_WndElite"));
}

TEST(Elite, AStageAboveThePlayersLevelIsNotBegun) {
  Hunter player;
  player.tap("btnControl_CellElite", 2);
  player.tap("btnStarElite_WndElite");
  EXPECT_NE(player.decline().find("18级"), std::string::npos);
  EXPECT_TRUE(player.server.received(POINTS_BeginPoints).empty());
}

TEST(Elite, AClearedStageIsSweptForATicket) {
  Hunter player;
  player.tap("btnWipeElite_WndElite");
  player.run(2);
  EXPECT_EQ(player.tries(), "9/10");
  player.logInAgain();
  player.tapMenu("Elite");
  EXPECT_EQ(player.tries(), "9/10");
  EXPECT_EQ(player.textOf("txt_WipeKey_WndElite"), "4");
}

TEST(Elite, ItOpensAtTheStageAskedForAndMarksTheOneThatDropsAPet) {
  Hunter player([](Table& role) {
    role.set("nPlayerLevel", 25);
    role["stars"].table().set(std::to_string(assassin), 1);
  });
  WndElite::onOpenWndElite(mech);
  player.run(2);
  EXPECT_NE(player.textOf("freeTextEliteName_WndElite").find("末日机甲"), std::string::npos);
  EXPECT_TRUE(player.shows("conFellow_CellElite"));
  player.picture("WndEliteLate");

  constexpr int petFragment = 12003;
  const int owned = Bag::countOf(player.role(), petFragment);
  WndElite::onOpenWndElite(assassin);
  player.run(2);
  player.tap("btnWipeElite_WndElite");
  EXPECT_EQ(Bag::countOf(player.role(), petFragment), owned + 2);
}

TEST(Elite, AStageOfTheResourcePackageStartsOnceWhenTheUpdateCheckHasAnswered) {
  Hunter player;
  for (const auto& [key, chapter] : *findPlayerList("MapPassSectionList"))
    Record::from(chapter)->set("SectionId", Config::get("m_nIncrementalPackageSectionId"));
  NetGlobalData.m_bExtUpdateRet = true;
  player.tap("btnStarElite_WndElite");
  EXPECT_EQ(player.decline(), LangMgr::get("TEXT_ISDOWNEXTUPDATE_MSG"));

  NetGlobalData.m_bExtUpdateRet.reset();
  for (int tap = 0; tap < 2; ++tap) {
    WndElite::instance()->child("btnStarElite").tap();
    Clock::advance(0.5);  // past the button's guard, before any answer
  }
  ASSERT_TRUE(player.awaitBattle());
  EXPECT_EQ(player.server.received(POINTS_BeginPoints).size(), 1u);
}

TEST(Elite, BoughtTriesAreAddedToOneStageOrToAll) {
  Hunter player([](Table& role) { Battles::addTries(role, scorpion, -Campaign::triesPerDay); });
  player.picture("WndEliteUsedUp");
  player.tap("btnReset_WndElite");
  player.agree();
  EXPECT_EQ(player.tries(), "10/10");
  EXPECT_FALSE(player.shows("btnReset_WndElite"));
  EXPECT_EQ(player.triesOnServer(butchers), 10);

  player.tap("btnAddTimes_WndElite");
  player.agree();
  EXPECT_EQ(player.tries(), "20/10");
  player.tap("btnControl_CellElite", 1);
  EXPECT_EQ(player.tries(), "20/10");
  EXPECT_EQ(ThePlayer::diamonds(), 1000 - 50 - 70);
}

TEST(Elite, AgainAfterTheLastTryOffersADaysTries) {
  Hunter player([](Table& role) { Battles::addTries(role, scorpion, 1 - Campaign::triesPerDay); });
  player.tap("btnStarElite_WndElite");
  ASSERT_TRUE(player.awaitBattle());
  player.end(End::TimeOut);
  ASSERT_EQ(player.awaitResult(), Outcomes::failed);
  player.run(3);
  player.tap("btnAgain_WndBattleFailed");
  EXPECT_NE(player.agree().find("50钻石购买10次"), std::string::npos);
  EXPECT_EQ(player.server.received(POINTS_BeginPoints).size(), 1u);
  player.tap("btnAgain_WndBattleFailed");
  ASSERT_TRUE(player.awaitBattle());
  EXPECT_EQ(player.triesOnServer(scorpion), 9);
}

TEST(StageTries, AResultWindowOffersAsManyAsItGives) {
  constexpr int first = 1001;
  Finger player([](Table& role) { Battles::addTries(role, first, 1 - Campaign::triesPerDay); });
  ASSERT_TRUE(player.enterStage(first));
  player.end(End::TimeOut);
  ASSERT_EQ(player.awaitResult(), Outcomes::failed);
  player.run(3);
  player.tap("btnAgain_WndBattleFailed");
  EXPECT_NE(player.agree().find("20钻石购买10次"), std::string::npos);
}

TEST(StageTries, OfANewDayAreNotSoldToWhoStillSeesNone) {
  constexpr int first = 1001;
  Finger player([](Table& role) { Battles::addTries(role, first, -Campaign::triesPerDay); });
  WndPointDetail::onOpenWnd(1, first);
  player.run(1);
  EXPECT_EQ(player.textOf("ttfChanllengeTimes_WndPointDetail"), "0/10");
  player.passDays(1);
  player.tap("btnAddChanllengeTime_WndPointDetail");
  player.agree();
  EXPECT_EQ(player.agree(), "还有挑战次数，无需购买");
  EXPECT_EQ(player.textOf("ttfChanllengeTimes_WndPointDetail"), "10/10");
  EXPECT_EQ(ThePlayer::diamonds(), 1000);
}

TEST(StageTries, OfANewDayShowOnceALostConnectionIsBack) {
  constexpr int first = 1001;
  Finger player([](Table& role) { Battles::addTries(role, first, -Campaign::triesPerDay); });
  WndPointDetail::onOpenWnd(1, first);
  player.run(1);
  player.server.cut();
  player.passDays(1);
  player.run(1);
  player.ask();
  player.run(5);
  EXPECT_EQ(player.textOf("ttfChanllengeTimes_WndPointDetail"), "10/10");
}

TEST(StageTries, OfANewDayAreKnownToAResultWindow) {
  constexpr int first = 1001;
  Finger player([](Table& role) { Battles::addTries(role, first, 1 - Campaign::triesPerDay); });
  ASSERT_TRUE(player.enterStage(first));
  player.end(End::TimeOut);
  ASSERT_EQ(player.awaitResult(), Outcomes::failed);
  player.passDays(1);
  player.run(11);  // the next heartbeat
  player.tap("btnAgain_WndBattleFailed");
  player.run(5);
  EXPECT_EQ(player.server.received(POINTS_BeginPoints).size(), 2u);
}

TEST(SuggestedPower, IsReachedByDoingWhatTheWarningAdvises) {
  constexpr int commander = 1010;
  const std::tuple<int, std::function<void()>, const char*, std::string> windows[] = {
      {12, [] { WndPointDetail::onOpenWnd(1, commander); }, "btn_BattleNow", "_WndPointDetail"},
      {30, [] { WndElite::onOpenWndElite(assassin); }, "btnStarElite", "_WndElite"}};
  for (const auto& [level, open, start, window] : windows) {
    SCOPED_TRACE(window);
    Finger player([level = level](Table& role) {
      role.set("nPlayerLevel", level);
      role.set("nPlayerGold", 100'000);
      role.set("nCurrPointsId", commander);
      for (const Value& worn : Bag::worn(role).items()) worn.table().set("level", 1);
    });
    open();
    player.run(1);
    player.tap(start + window);
    EXPECT_NE(player.agree().find("您当前的战斗力不足"), std::string::npos);
    player.tap("btnGo_CellUpgradeGuide");
    player.tap("btnSecond");
    player.agree();
    player.tap("conCloseBtn");
    EXPECT_TRUE(player.textOf("freeTextMySuggestCombat" + window)
                    .ends_with(" " + std::to_string(ThePlayer::combat()) + "</T>"));
    player.tap(start + window);
    EXPECT_FALSE(player.shows("WndShowTip"));
  }
}

TEST(Elite, AnEmptyListOffersNothing) {
  Finger player(14);
  player.server.setReply(POINTS_GetEliteListOk, table({{"vnEliteId", list()}}));
  player.tapMenu("Elite");
  EXPECT_TRUE(WndElite::isExist());
  EXPECT_FALSE(player.shows("btnStarElite_WndElite"));
}
}  // namespace
