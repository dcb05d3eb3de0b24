// The guild's windows and the star battle, reached with fingers from the town.
#include "Battle/World/World.h"
#include "Global/State/ThePlayer.h"
#include "Global/Util/Modules.h"
#include "Protocol/Guild/OwnGuild.h"
#include "UI/Consortia/WndConsortia.h"
#include "UI/Consortia/WndConsortiaBoss.h"
#include "UI/Consortia/WndConsortiaList.h"
#include "UI/Consortia/WndConsortiasFlightPanel.h"
#include "UI/Talk/WndTalking.h"
#include "UI/Treasure/WndStarBattle.h"
#include "platform/ui/widgets.h"
#include "server/Battles.h"
#include "tests/support/finger.h"
#include "tests/support/guest.h"
#include "tests/support/windows.h"

namespace {
using namespace ProtocolDefine;

// Guests and the fingers' player share this level, so neither meets a limit by level that the
// other does not.
constexpr int level = 30;

/// Brings what the server answers to these requests of a member of the passers-by's guild.
std::function<void()> answered(std::vector<MessageId> requests) {
  // The list is captured by copy because the function runs long after the call that made it. A
  // fresh server on each run keeps the answers free of what other windows' tests have changed.
  return [requests] {
    PracticeServer server;
    Guest member(server, "阿飞", level);
    const Guest::Fields fields = {{"nConsortiaId", 1}, {"nBossId", 1}, {"sContent", ""}};
    // Joins before the requests are asked, so that the answers are those given to a member. The
    // same fields go with each request, whether or not it reads them all.
    member.ask(CONSORTIA_ApplyJoinConsortia, fields);
    // The handlers must be registered before the first dispatch, and they are taken off again
    // after the last. The loop between hands each answer straight to the client under the id of
    // its reply, with no connection involved.
    Modules::call("ProtocolProcessorCONSORTIA:regAll");
    for (MessageId request : requests)
      ProtocolProcessorCommon::dispatch(*Replies::replyTo(request), &member.ask(request, fields).table());
    Modules::call("ProtocolProcessorCONSORTIA:unregAll");
  };
}

// Loading the program merely builds these functions. The server and its guest come to life when
// one of them is run.
ON_LOAD(addWindows({{"WndConsortiaList", [] { WndConsortiaList::open(); },
                     answered({CONSORTIA_GetConsortiaList})},
                    {"WndConsortia", [] { WndConsortia::open(); }, answered({CONSORTIA_GetConsortiaInfo})},
                    {"WndConsortiaBoss", [] { WndConsortiaBoss::open(); },
                     answered({CONSORTIA_GetConsortiaBossList})},
                    {"WndConsortiasFlightPanel", WndConsortiasFlightPanel::openWnd,
                     answered({WARBOSS_GetWarInfo, WARBOSS_GetBossInfo})},
                    {"WndStarBattle", WndStarBattle::openWnd,
                     answered({TREASURE_GetMyStarInfo, TREASURE_SearchOtherStar})}});)

struct Player : Finger {
  // The tests count from these sums: a gift of gold leaves 48,000 of the 50,000, and a summons
  // leaves 470 of the 500 tickets.
  Player()
      : Finger([](Table& role) {
          role.set("nPlayerLevel", level);
          role.set("nPlayerGold", 50'000);
          role.set("nPlayerTickets", 500);
        }) {}

  // Takes the first guild in the list. A failed ASSERT leaves just this helper and not the test
  // that called it, so the steps after it still run.
  void joinPassersBy() {
    tapMenu("Consortia");
    tap("btnApply_CellConsortia");
    ASSERT_TRUE(WndConsortia::isExist());
  }
  /// Lets the battle that a tap has begun end so, and goes back to the town.
  void fightUntil(
      End how, const std::function<void()>& meanwhile = [] {}) {
    // Holds just until the battle has begun. It is off again before the work in between and before
    // the boxes of the result, which are answered here by hand.
    PopUp::unattended = true;
    if (WndTalking* talk = WndTalking::instance()) talk->dismiss(GlobalDefine::MsgBoxRet::RET_CONFIRM);
    ASSERT_TRUE(awaitBattle()) << state();
    PopUp::unattended = false;
    // Runs while the battle is on and before its end is forced, which is the time to look at the
    // world's battle data.
    meanwhile();
    end(how);
    ASSERT_NE(awaitResult(), "");
    run(2);
    // Not each battle brings this box. Its text has to be read before it is dismissed, and without
    // a box the award keeps what an earlier battle left in it.
    if (shows("WndPlunderAward")) {
      picture("plunder_award");
      award = textOf("WndPlunderAward");
      PopUp::top()->dismiss(GlobalDefine::MsgBoxRet::RET_CONFIRM);
    }
    // Read while the result still stands, since the next step leaves it for the town.
    title = textOf("txtTitle_WndBattleResultCharType");
    ASSERT_TRUE(backToTown()) << state();
    run(3);
  }
  std::string award, title;  // of the last result
};

bool has(const std::string& text, const char* part) { return text.find(part) != std::string::npos; }

// One player goes through a whole membership, and each part needs the one before: the gifts earn
// the contribution that the study spends, and the study raises the combat value that leaving takes
// back.
TEST(GuildWindows, APlayerJoinsDonatesStudiesAndLeaves) {
  Player player;
  player.tapMenu("Consortia");
  player.picture("guild_list");
  player.tap("btnApply_CellConsortia");
  EXPECT_EQ(player.textOf("txtName_WndConsortia"), "先锋营");
  player.picture("guild_information");

  player.tap("checkDonation_WndConsortia");
  player.tap("btnDonateGold_WndConsortia");
  player.tap("btnDonateDiamonds_WndConsortia");
  player.picture("guild_donation");
  // 50,000 less a gift of 2,000. The 130 of contribution come from both gifts together, that of
  // gold and that of diamonds.
  EXPECT_EQ(ThePlayer::gold(), 48'000);
  EXPECT_EQ(OwnGuild::contribution(), 130);

  // Kept from before the study, to be compared twice: it must have grown after the next login, and
  // be exactly this again once he has left the guild.
  const int combat = ThePlayer::combat();
  player.tap("checkTechnologies_WndConsortia");
  player.tap("btnStudy_CellConsortiaTechnology");
  player.picture("guild_technologies");
  // The study has cost 30 of the 130.
  EXPECT_EQ(player.textOf("txtContribution_WndConsortia"), "我的贡献：100");

  // A new login takes the combat value afresh from the server, which shows that the study was kept
  // there and not just drawn in the window.
  player.logInAgain();
  EXPECT_GT(ThePlayer::combat(), combat);
  EXPECT_EQ(GlobalData.m_tIsNew->get("bNewConsortia"), true);
  player.tapMenu("Consortia");
  player.tap("checkMembers_WndConsortia");
  player.picture("guild_members");
  EXPECT_TRUE(has(player.textOf("tabMembers_WndConsortia"), "anna"));

  player.tap("checkInformation_WndConsortia");
  player.tap("btnLeave_WndConsortia");
  player.agree();
  EXPECT_FALSE(WndConsortia::isExist());
  EXPECT_EQ(GlobalData.m_tIsNew->get("bNewConsortia"), false);
  EXPECT_EQ(ThePlayer::combat(), combat);
  // Without a guild the same menu entry leads to the list again, which now tells him to wait
  // before he joins another.
  player.tapMenu("Consortia");
  EXPECT_TRUE(player.shows("txtWait_WndConsortiaList"));
  player.picture("guild_list_waiting");
}

TEST(GuildWindows, WhoLeavesOverALostConnectionSeesWhetherHeHasLeft) {
  Player player;
  player.joinPassersBy();
  // The order matters: in the first round the request is lost and he stays a member, which the
  // second round needs in order to leave once more.
  for (const bool reachesTheServer : {false, true}) {
    player.tap("btnLeave_WndConsortia");
    // With the delay the server hears the request but its answer is still held back when the line
    // is cut. A silent server leaves him in the guild. He sees the same in both cases until he
    // reconnects.
    reachesTheServer ? player.server.setDelay(5) : player.server.setSilent(true);
    player.agree();
    player.server.cut();
    // Both are set back before he reconnects, or the new connection would wait for its answers
    // too.
    player.server.setDelay(0);
    player.server.setSilent(false);
    player.run(1);
    player.agree();  // to reconnect
    player.run(3);
    // Compares the server's role with what the client believes and with the window. In the first
    // round all three must say member, in the second none.
    EXPECT_EQ(player.role()["nConsortiaId"] == 0, reachesTheServer);
    EXPECT_EQ(OwnGuild::isMember(), !reachesTheServer);
    EXPECT_EQ(WndConsortia::isExist(), !reachesTheServer);
  }
}

TEST(GuildWindows, FollowAMembershipThatOthersBeginAndEndAndTheNewDay) {
  Player player;
  // Lets the server change the membership without a request from this client. The handler is
  // called directly for his visitor, and what it has queued as news is taken out of the queue and
  // sent, so the client learns of the change by news alone.
  const auto change = [&](MessageId request, Ref<Table> fields) {
    Visitor& visitor = *player.server.visitorOf(player.role());
    answeringOf(request).handler(visitor, *fields);
    for (const auto& [message, news] : std::exchange(visitor.ahead, {}))
      player.server.send(visitor, message, news);
    player.run(1);
  };
  player.tapMenu("Consortia");
  change(CONSORTIA_ApplyJoinConsortia, table({{"nConsortiaId", 1}}));
  EXPECT_FALSE(WndConsortiaList::isExist());
  EXPECT_TRUE(GlobalData.m_tIsNew->get("bNewConsortia").truthy());
  player.tap("btnWar_WndConsortia");
  // The day changes while the war's window is open, and its countdown has to go on to a new time
  // instead of stopping at zero.
  player.passDays(1);
  player.run(3);
  EXPECT_FALSE(has(player.textOf("txtState_WndConsortiasFlightPanel"), "00:00"));
  change(CONSORTIA_ExitConsortia, table({{"nPlayerId", ThePlayer::id()}}));
  // The end of the membership must close both windows, that of the war and that of the guild it
  // was opened from.
  EXPECT_FALSE(WndConsortia::isExist() || WndConsortiasFlightPanel::isExist());
  EXPECT_FALSE(GlobalData.m_tIsNew->get("bNewConsortia").truthy());
}

TEST(GuildWindows, AMemberWithoutTriesKnowsItBeforeHePaysForASummons) {
  Player player;
  player.joinPassersBy();
  constexpr int perDay = 5;
  // Uses up all five tries on the server before the window is opened, so that the window shows 0
  // left from the start.
  Battles::spendTry(player.role(), "guild", perDay, 0, perDay);
  player.tap("btnBoss_WndConsortia");
  EXPECT_EQ(player.textOf("txtHookRemark_WndConsortiaBoss"), "今日剩余挑战次数：0");
  player.tap("btnSummon_CellConsortiaBoss");
  // The warning stands in the box that asks for the price, so he reads it before he pays. Agreeing
  // still buys the summons: 500 less 30 leaves 470.
  EXPECT_TRUE(has(player.agree(), "挑战次数已用完"));
  EXPECT_EQ(ThePlayer::diamonds(), 470) << "he may still do it for the others";
}

TEST(GuildWindows, TwoPlayersMeetInAGuildAndWoundTheSameBoss) {
  Player player;
  player.role().set("nPlayerVipLevel", 4);  // so that he may fight automatically
  player.tapMenu("Consortia");
  WndConsortiaList::instance()->child<HXUITextField>("fieldName").setText("夜行者");
  player.tap("btnCreate_WndConsortiaList");
  player.agree();
  player.tap("btnBoss_WndConsortia");
  EXPECT_FALSE(WndConsortiaBoss::isExist()) << "the guild is too young";

  Guest bert(player.server, "bert", level);
  bert.role().set("nPlayerTickets", 100);
  // The tables of the server count from 1, so this is the first guild found. A part of its name is
  // enough to find it.
  const Value guild = bert.ask(CONSORTIA_GetConsortiaList, {{"sContent", "夜行"}})["vnConsortiaId"][1];
  bert.ask(CONSORTIA_ApplyJoinConsortia, {{"nConsortiaId", guild}});
  // These two gifts let the guild grow: the button of the bosses did nothing before them, and
  // afterwards its red dot shows and the third technology is open.
  for (int i = 0; i < 2; ++i) bert.ask(CONSORTIA_Donate, {{"nGold", 0}, {"nAmount", 20}});
  player.tap("checkMembers_WndConsortia");
  EXPECT_EQ(player.textOf("txtName_CellConsortiaMember", 1), "bert");
  EXPECT_TRUE(GlobalData.m_tIsNew->get("bNewConsortiaBoss").truthy()) << "the guild is old enough now";
  player.tap("checkTechnologies_WndConsortia");
  EXPECT_EQ(player.textOf("txtClosed_CellConsortiaTechnology", 2), "") << "it opens with the second level";

  player.tap("checkInformation_WndConsortia");
  player.tap("btnBoss_WndConsortia");
  player.picture("guild_bosses");
  const Value diamonds = player.role()["nPlayerTickets"];
  EXPECT_EQ(player.textOf("txtDamage_CellConsortiaBoss").find("第"), std::string::npos)
      << "no place without damage";
  player.tap("btnSummon_CellConsortiaBoss");
  // Comes between the player's tap and his consent, while the box with the price is still open.
  // His summons is then refused by a second box and costs him nothing.
  bert.ask(CONSORTIA_CallConsortiaBoss, {{"nConsortiaBossId", 2}});
  player.agree();
  EXPECT_EQ(player.agree(), "首领已被召唤");
  EXPECT_EQ(player.role()["nPlayerTickets"], diamonds) << "bert was faster";
  EXPECT_TRUE(player.shows("btnFight_CellConsortiaBoss"));
  // Asked before anyone has wounded the boss, so this is its full strength. With bert's 1000 taken
  // off, the player's own battle must begin at full less 1000.
  const double full =
      bert.ask(CONSORTIA_BeginConsortiaBoss, {{"nConsortiaBossId", 2}, {"sUpdateTime", ""}})["nHp"].number();
  bert.ask(CONSORTIA_SubmitBossHurt, {{"nConsortiaBossId", 2}, {"nSubmitType", 2}, {"nTotalHurt", 1000}});

  // This is what makes the next battle an automatic one, as is checked while it runs.
  player.tap("checkHook_WndConsortiaBoss");
  player.tap("btnFight_CellConsortiaBoss", 1);
  player.fightUntil(End::Won, [&] {
    EXPECT_EQ(world().battleData()["nRemainderHp"], full - 1000);
    EXPECT_EQ(world().battleData()["bIsAutoBattle"], true);
  });
  EXPECT_EQ(player.textOf("txtState_CellConsortiaBoss", 1), "已被击杀");
  player.picture("guild_bosses_after");
  // The finger counts cells from 0 and the server's tables from 1, so cell 1 and entry 2 are the
  // same boss. Bert's 1000 are less than the rest that the player dealt, which makes him second.
  EXPECT_EQ(bert.ask(CONSORTIA_GetConsortiaBossList)["vnHurtRank"][2], 2);
  WndConsortiaBoss::instance()->onClose();
  player.run(1);
  EXPECT_TRUE(player.shows("txtName_WndConsortia"));
}

// After each of the three battles, for a free place, for a held one and with a boss, the checks
// read the war's window without opening it again.
TEST(GuildWindows, TheWarsThreeBattlesLeadBackToItsWindow) {
  Player player;
  player.joinPassersBy();
  player.tap("btnWar_WndConsortia");
  player.picture("war");
  player.tap("btnOccupy_CellWarPosition");
  player.fightUntil(End::Won);
  EXPECT_EQ(player.textOf("txtHolder_CellWarPosition"), "先锋营 · anna");

  // Taking a place that is held asks for consent first, unlike the free one above.
  player.tap("btnSeize_CellWarPosition");
  player.agree();
  player.fightUntil(End::Won);
  EXPECT_EQ(player.textOf("txtBonuses_WndConsortiasFlightPanel"), "本军团加成：攻击+10%");

  player.tap("checkBoss_CellWarBoss", 1);
  // Remembers the name of the second boss, as index 1 counts from 0. After the battle the window
  // must come back with this boss chosen and not with the first.
  const std::string boss = player.textOf("txtBoss_WndConsortiasFlightPanel");
  player.picture("war_second");
  player.tap("btnFight_WndConsortiasFlightPanel");
  player.fightUntil(End::Won);
  EXPECT_EQ(player.textOf("txtBoss_WndConsortiasFlightPanel"), boss);
  EXPECT_EQ(player.textOf("txtState_WndConsortiasFlightPanel"), "已被击杀");
  EXPECT_FALSE(GlobalData.m_tIsNew->get("bNewConsortiaWarBoss").truthy()) << "he has fought one today";
}

TEST(StarBattle, ALostPlunderCoolsDownAndAWonOneTellsItsGoods) {
  Player player;
  player.tapMenu("Treasure");
  player.picture("mines");
  player.tap("btnStars_WndTreasure");
  player.picture("stars_nothing");
  player.tap("btnSearch_WndStarBattle");
  player.picture("stars");
  player.tap("btnPlunder_WndStarBattle");
  player.fightUntil(End::Dead);
  EXPECT_TRUE(player.shows("txtCoolDown_WndStarBattle"));
  // The button returns when the cool-down is over. An ASSERT, because the second plunder can't
  // begin without it.
  ASSERT_TRUE(player.runUntil([&] { return player.shows("btnPlunder_WndStarBattle"); }, 30));

  player.tap("btnPlunder_WndStarBattle");
  player.fightUntil(End::Won);
  EXPECT_EQ(player.title, "掠夺成功");
  EXPECT_TRUE(has(player.award, "积分")) << player.award;
  // What is left after one search and two battles. The plundered planet is gone, so there is
  // nothing to attack until he searches again.
  EXPECT_EQ(player.textOf("txtEnergy_WndStarBattle"), "能量 7 / 10");
  EXPECT_TRUE(player.shows("conNothing_WndStarBattle"));
}

TEST(StarBattle, AFoundPlanetOutlastsADuelThatIsGivenUpAndALogin) {
  Player player;
  player.tapMenu("Treasure");
  player.tap("btnStars_WndTreasure");
  player.tap("btnSearch_WndStarBattle");
  // The holder's name stands for the planet: it must be the same after a battle given up and after
  // a login, and vanish with the won one.
  const std::string holder = player.textOf("txtHolder_WndStarBattle");
  player.tap("btnPlunder_WndStarBattle");
  player.fightUntil(End::Quit);
  EXPECT_EQ(player.textOf("txtHolder_WndStarBattle"), holder);
  player.logInAgain();
  player.tapMenu("Treasure");
  player.tap("btnStars_WndTreasure");
  ASSERT_EQ(player.textOf("txtHolder_WndStarBattle"), holder);
  player.tap("btnPlunder_WndStarBattle");
  player.fightUntil(End::Won);
  EXPECT_TRUE(player.shows("conNothing_WndStarBattle"));
}

TEST(Mines, ThePlayerHoldsWhatHeTakesAndGetsItsYieldByMail) {
  Player player;
  // Set before the window is opened, as the second mine is looked at below.
  player.role().set("mines", table({{"101", true}, {"102", true}}));
  player.tapMenu("Treasure");
  player.tap("btnLook_CellMine", 1);
  EXPECT_TRUE(has(player.textOf("listHolding_WndTreasurePop"), "击败他即可夺取"));
  player.tap("btnFight_WndTreasurePop");
  player.fightUntil(End::Won);
  EXPECT_TRUE(has(player.textOf("WndTreasure"), "占领者：anna"));
  player.tap("btnLook_CellMine", 1);
  // The text holds the times that run down, so reading it again after two seconds must give
  // another one. That he can't fight for a mine he holds himself is checked with it.
  const std::string holding = player.textOf("listHolding_WndTreasurePop");
  EXPECT_TRUE(has(holding, "保护时间还剩"));
  player.run(2);
  EXPECT_NE(player.textOf("listHolding_WndTreasurePop"), holding) << "its times stand still";
  EXPECT_FALSE(player.shows("btnFight_WndTreasurePop"));
  player.closeWindows();
  // Half a day ends the holding, and the run after it leaves time for the mail about it to arrive
  // before he looks.
  player.passDays(0.5);
  player.run(25);
  player.tapMenu("Mail");
  player.tap("CellMail");
  EXPECT_TRUE(has(player.textOf("WndMailbox"), "占领已经结束"));
}
}  // namespace
