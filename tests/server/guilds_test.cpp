// The practice server's guilds, their bosses, the war and the star battle.
#include <gtest/gtest.h>

#include <cmath>

#include "Protocol/ProtocolDefine.h"
#include "platform/device/clock.h"
#include "server/Bag.h"
#include "server/Bosses.h"
#include "tests/support/guest.h"

namespace {
using namespace ProtocolDefine;

// Clock::shiftDate is given seconds, hence the hour. The next two are values of nSubmitType, the
// last two are the nBossStatus that comes back.
constexpr int hour = 60 * 60, during = 1, atEnd = 2, goesOn = 1, settled = 2;

// A guest with gold and tickets written straight into its role, who then joins guild 1. Pass guild
// 0 for one who founds a guild or stays without. ask throws a Refusal when the server declines,
// while refusalOf returns the text, empty when the request was accepted.
struct Member : Guest {
  Member(PracticeServer& server, const std::string& name, int guild = 1, int serviceId = 1)
      : Guest(server, name, 30, serviceId) {
    role().set("nPlayerGold", 100'000);
    role().set("nPlayerTickets", 1000);
    if (guild) ask(CONSORTIA_ApplyJoinConsortia, {{"nConsortiaId", guild}});
  }
  int gold() { return role()["nPlayerGold"].integer(); }
  Value id() { return role()["nPlayerId"]; }
  // The new guild's id is read from the role, not from the reply.
  Value found(const char* name) {
    ask(CONSORTIA_CreateConsortia, {{"sConsortiaName", name}});
    return role()["nConsortiaId"];
  }
  void leave() { ask(CONSORTIA_ExitConsortia, {{"nPlayerId", id()}}); }
  /// Takes the goods of all mails, and gives the gold that was among them.
  int takeMails() {
    // The gold is measured as a difference, so whatever the role held before does not matter.
    const int before = gold();
    // refusalOf rather than ask, so a refusal does not throw and the result is simply 0.
    refusalOf(MAIL_ReceiveMailItem, {{"vnMailId", ask(MAIL_GetMailList)["vnMailId"]}});
    return gold() - before;
  }
  Value beginBoss(int boss = 1) {
    return ask(CONSORTIA_BeginConsortiaBoss, {{"nConsortiaBossId", boss}, {"sUpdateTime", ""}});
  }
  // The same number goes out as the hit and as the battle's total. With atEnd, callers pass the
  // damage of the whole battle.
  Value submit(int type, double hurt, int boss = 1) {
    return ask(CONSORTIA_SubmitBossHurt,
               {{"nConsortiaBossId", boss}, {"nSubmitType", type}, {"nHurt", hurt}, {"nTotalHurt", hurt}});
  }
  Value beginWarBoss() { return ask(WARBOSS_BeginWarBoss, {{"nBossId", 1}, {"sUpdateTime", ""}}); }
  void beginGuard(int position) {
    ask(WARBOSS_BeginWarBossSub, {{"nBossSubId", position}, {"sUpdateTime", ""}});
  }
  // Reports a victory, and the tests call beginGuard for the same position first.
  Value beatGuard(int position) {
    return ask(WARBOSS_FinishWarBossSub, {{"nBossSubId", position}, {"bResult", true}});
  }
  // Positions count from 1, and a holder of 0 means that nobody holds it.
  Value holderOf(int position) { return ask(WARBOSS_GetBossInfo, {{"nBossId", 1}})["vnHolderId"][position]; }
};

class Guild : public testing::Test {
 protected:
  // Each test gets a fresh server and a clock that moves only by shiftDate. The server member is
  // constructed before this body runs, the guests after it.
  Guild() { Clock::setManual(1'700'000'000); }
  PracticeServer server;
};

TEST_F(Guild, IsFoundedJoinedHandedOnAndEndsWithItsLastMember) {
  Member anna(server, "anna", 0), abroad(server, "abroad", 0, 2);
  // Among the refused names are an empty one, markup, a line break, a byte that UTF-8 never
  // contains and a name of nine characters.
  for (const char* name : {"", "先锋营", "<T>x</T>", "a\nb", "\xff", "一二三四五六七八九"})
    EXPECT_NE(anna.refusalOf(CONSORTIA_CreateConsortia, {{"sConsortiaName", name}}), "") << name;
  // Refused attempts cost nothing; the successful founding then takes 100 tickets.
  EXPECT_EQ(anna.role()["nPlayerTickets"], 1000);
  const Value id = anna.found("夜行者");
  EXPECT_EQ(anna.role()["nPlayerTickets"], 900);
  // The guest with service id 2 does not find a guild founded under service id 1.
  EXPECT_EQ(abroad.refusalOf(CONSORTIA_ApplyJoinConsortia, {{"nConsortiaId", id}}), "没有这个军团");

  Member bert(server, "bert", id.integer());
  EXPECT_EQ(bert.refusalOf(CONSORTIA_ApplyJoinConsortia, {{"nConsortiaId", 1}}), "您已经有军团了");
  // A plain member cannot use the exit request to remove somebody else.
  EXPECT_NE(bert.refusalOf(CONSORTIA_ExitConsortia, {{"nPlayerId", anna.id()}}), "");
  anna.leave();
  // When the founder goes, the member who remains takes position 1.
  EXPECT_EQ(bert.ask(CONSORTIA_GetMemberList, {{"nConsortiaId", id}})["nMyPosition"], 1);
  bert.leave();
  EXPECT_TRUE(bert.ask(CONSORTIA_GetConsortiaList, {{"sContent", "夜"}})["vnConsortiaId"].table().empty());

  // The clock has not moved since anna left, so the whole wait of 43200 seconds is still ahead.
  EXPECT_EQ(anna.ask(CONSORTIA_GetConsortiaList, {{"sContent", ""}})["nPlayerLeaveTime"], 12 * hour);
  EXPECT_NE(anna.refusalOf(CONSORTIA_ApplyJoinConsortia, {{"nConsortiaId", 1}}), "");
  Clock::shiftDate(12 * hour);
  // The wait is over, so this refusal comes from guild 2 itself, and it does not stop her from
  // joining guild 1 next.
  EXPECT_EQ(anna.refusalOf(CONSORTIA_ApplyJoinConsortia, {{"nConsortiaId", 2}}), "该军团不招收成员");
  EXPECT_EQ(anna.refusalOf(CONSORTIA_ApplyJoinConsortia, {{"nConsortiaId", 1}}), "");
}

TEST_F(Guild, DonationsRaiseItAndPayForTechnologiesThatCountWhileOneIsAMember) {
  Member anna(server, "anna", 0);
  // Taken before the guild exists, as the value that leaving must restore.
  const int attack = anna.role()["nAttack"].integer();
  anna.found("夜行者");
  const auto study = [&](int type) {
    return anna.refusalOf(CONSORTIA_UpgradeTechnology, {{"nTechnologyBonusesType", type}});
  };
  EXPECT_EQ(study(1), "贡献不足");
  EXPECT_EQ(anna.refusalOf(CONSORTIA_GetConsortiaBossList), "需要军团达到2级");
  // The request says 0 gold, yet each donation is charged 20 tickets, leaving 840 of the 900 that
  // founding left.
  for (int i = 0; i < 3; ++i) anna.ask(CONSORTIA_Donate, {{"nGold", 0}, {"nAmount", 1}});
  EXPECT_EQ(anna.role()["nPlayerTickets"], 900 - 3 * 20) << "the server says what a donation costs";
  // Twenty at once exceed the daily limit although three single donations were accepted.
  EXPECT_EQ(anna.refusalOf(CONSORTIA_Donate, {{"nGold", 0}, {"nAmount", 20}}), "今日捐献次数已用完");
  EXPECT_NE(anna.refusalOf(CONSORTIA_Donate, {{"nGold", -5}, {"nAmount", 0}}), "");
  const Value info = anna.ask(CONSORTIA_GetDonateInfo);
  EXPECT_EQ(info["nConsortiaLevel"], 2);
  EXPECT_EQ(info["nConsortiaExp"], 100);

  // The donations lifted the guild to level 2, which is still too low for type 4 but enough for
  // type 1.
  EXPECT_EQ(study(4), "军团等级不足");
  EXPECT_EQ(study(1), "");
  // What is left of her contribution once the study has been paid for.
  EXPECT_EQ(anna.role()["nDonate"], 270);
  EXPECT_GT(anna.role()["nAttack"].integer(), attack);
  anna.leave();
  // The bonus belongs to membership: it goes when she leaves.
  EXPECT_EQ(anna.role()["nAttack"], attack);
}

TEST_F(Guild, ItsBattlesNeedItAndCostTheirTries) {
  Member loner(server, "loner", 0), anna(server, "anna");
  // One set of fields holds the ids of all three requests, so the loop can send it unchanged.
  const Guest::Fields fields = {
      {"nConsortiaBossId", 1}, {"nBossId", 1}, {"nBossSubId", 1}, {"sUpdateTime", ""}};
  for (auto [request, tries] : {std::pair{CONSORTIA_BeginConsortiaBoss, 5},
                                {WARBOSS_BeginWarBoss, 5},
                                {WARBOSS_BeginWarBossSub, 10}}) {
    EXPECT_EQ(loner.refusalOf(request, fields), "您还没有加入军团");
    // Beginning alone uses up a try; no battle here is ever finished.
    for (int i = 0; i < tries; ++i) anna.ask(request, fields);
    EXPECT_EQ(anna.refusalOf(request, fields), "今日挑战次数不足");
  }
  EXPECT_EQ(anna.ask(CONSORTIA_CheckConsortiaBoss)["bIsNewConsortiaBoss"], false);
}

TEST_F(Guild, ABossIsSummonedOnceAndFleesAtTheDaysEnd) {
  Member anna(server, "anna");
  // Reads boss 2's state, which goes from 0 before the summons to 3 while it is there and 2 once
  // it has fled.
  const auto state = [&] { return anna.ask(CONSORTIA_GetConsortiaBossList)["vnBossType"][2]; };
  EXPECT_EQ(state(), 0);
  // Boss 2 has to be summoned first, whereas boss 1 is begun without that in the other tests.
  EXPECT_THROW(anna.beginBoss(2), Refusal);
  anna.ask(CONSORTIA_CallConsortiaBoss, {{"nConsortiaBossId", 2}});
  EXPECT_NE(anna.refusalOf(CONSORTIA_CallConsortiaBoss, {{"nConsortiaBossId", 2}}), "");
  // One summons costs 30 tickets, and the refused second one costs nothing.
  EXPECT_EQ(anna.role()["nPlayerTickets"], 970);
  EXPECT_EQ(state(), 3);
  Clock::shiftDate(24 * hour);
  EXPECT_EQ(state(), 2);
}

TEST_F(Guild, NegativeDamageNeitherRevivesABossNorPaysAgain) {
  Member anna(server, "anna");
  const double full = anna.beginBoss()["nHp"].number();
  anna.submit(during, 100);
  // The negative report changes nothing, so the life stays at full - 100 rather than returning to
  // full.
  EXPECT_EQ(anna.submit(during, -100)["nHp"], full - 100);
  EXPECT_EQ(anna.submit(during, full)["nBossStatus"], settled);
  // Read after the kill, so the last line proves that no later report paid again.
  const int gold = anna.gold();
  EXPECT_EQ(anna.submit(during, -full)["nHp"], 0);
  // nGold repeats what the battle has earned in total, 6000 for the whole life; it is not a new
  // payment.
  EXPECT_EQ(anna.submit(during, full)["nGold"], 6000);
  anna.submit(atEnd, full);
  // The end report closed the battle, so further hits are refused.
  EXPECT_THROW(anna.submit(during, full), Refusal);
  EXPECT_EQ(anna.gold(), gold);
}

TEST_F(Guild, MembersWhoFightAtOnceShareTheBossesLifeButNotTheNextOnes) {
  Member anna(server, "anna"), bert(server, "bert");
  const double full = anna.beginBoss()["nHp"].number();
  bert.beginBoss();
  EXPECT_EQ(anna.submit(during, 1000)["nBossStatus"], goesOn);
  // A hit counts only up to the life that is left, and anna had already taken 1000.
  EXPECT_EQ(bert.submit(during, full)["nHurt"], full - 1000);
  for (Member* member : {&anna, &bert})
    EXPECT_EQ(member->takeMails(), 2000) << "all who wounded him are mailed the reward for the kill";
  // Boss 1 is summoned anew while anna's battle against the dead one is still open.
  bert.ask(CONSORTIA_CallConsortiaBoss, {{"nConsortiaBossId", 1}});
  const Value late = anna.submit(during, 500);
  EXPECT_EQ(late["nBossStatus"], settled);
  // Her late 500 is not added to her 1000, nor taken from the new boss, who still has his full
  // life below.
  EXPECT_EQ(late["nHurt"], 1000);
  EXPECT_EQ(bert.beginBoss()["nRemainderHp"], full);
}

TEST_F(Guild, ABattleThatIsLeftWithoutAnEndIsPaidByMailAndALateReportBringsTheRest) {
  Member anna(server, "anna");
  // A tenth of the boss's life earns 600 gold, which gives the sums below.
  const double tenth = anna.beginBoss()["nHp"].number() / 10;
  anna.submit(during, tenth);
  anna.submit(during, tenth);
  // Two tenths make 1200; the second round finds them already paid.
  for (int paid : {1200, 0}) {
    Boss::payAbandoned(anna.role());
    EXPECT_EQ(anna.takeMails(), paid);
  }
  const int gold = anna.gold();
  EXPECT_EQ(anna.submit(atEnd, 3 * tenth)["nGold"], 1800) << "the whole battle's";
  // Three tenths earn 1800, of which 1200 came by mail, so only 600 are added now.
  EXPECT_EQ(anna.gold(), gold + 600);

  anna.beginBoss();
  anna.submit(during, tenth);
  // Beginning a battle of another kind also settles the abandoned one by mail.
  anna.beginWarBoss();
  EXPECT_EQ(anna.takeMails(), 600);
}

TEST_F(Guild, EachMemberMeetsTheBossAtHisOwnLevelWithTheSameShareOfLife) {
  Member anna(server, "anna"), bert(server, "bert");
  bert.role().set("nPlayerLevel", 20);
  const Value high = anna.beginBoss();
  // Takes 60 percent of the life as anna sees it, so bert must find 40 percent of his own smaller
  // figure, give or take rounding.
  anna.submit(atEnd, std::floor(high["nHp"].number() * 0.6));
  const Value low = bert.beginBoss();
  EXPECT_LT(low["nAttack"].number(), high["nAttack"].number());
  EXPECT_LT(low["nHp"].number(), high["nHp"].number());
  EXPECT_NEAR(low["nRemainderHp"].number(), low["nHp"].number() * 0.4, 2);
  bert.submit(atEnd, low["nRemainderHp"].number());
  const Value after = anna.ask(CONSORTIA_GetConsortiaBossList);
  // Bert's smaller number finished the boss for anna as well. She ranks first with 60 percent
  // against his 40.
  EXPECT_EQ(after["vnRemainderHp"][1], 0);
  EXPECT_EQ(after["vnHurtRank"][1], 1);
}

TEST_F(Guild, APositionGoesToTheFirstWinnerAndServesHisGuild) {
  Member anna(server, "anna"), bert(server, "bert");
  // The war boss's values while the guild holds no position, as the baseline for less.
  const Value alone = bert.beginWarBoss();
  anna.beginGuard(1);
  // Both begin before either wins; that makes bert's victory a late one, which earns parts instead
  // of the position.
  bert.beginGuard(1);
  EXPECT_EQ(anna.beatGuard(1)["bHoldFlag"], true);
  const Value late = bert.beatGuard(1);
  EXPECT_EQ(late["bHoldFlag"], false);
  EXPECT_EQ(late["sHolderMsg"], "anna抢先占领了据点，您获得改装零件×5");
  EXPECT_EQ(bert.holderOf(1), anna.id());
  constexpr double bonus = 0.05;
  // How far a value has dropped below the baseline. Each call begins a war boss and so uses one of
  // the day's five tries.
  const auto less = [&](const char* value) {
    return alone[value].number() - bert.beginWarBoss()[value].number();
  };
  // Position 1 lowers the boss's defense by 5 percent of bert's attack, although anna is the
  // holder. Position 3 does the same to its attack, by bert's defense.
  EXPECT_NEAR(less("nDefense"), bonus * bert.role()["nAttack"].number(), 1);
  EXPECT_EQ(bert.refusalOf(WARBOSS_FightHold, {{"nBossSubId", 1}, {"nPlayerId", anna.id()}}),
            "不能攻打本军团的据点");
  // The request names the holder it expects, and is refused when that is no longer the one.
  EXPECT_EQ(bert.refusalOf(WARBOSS_FightHold, {{"nBossSubId", 2}, {"nPlayerId", 900006}}), "据点已经易主");

  anna.beginGuard(3);
  anna.beatGuard(3);
  EXPECT_EQ(bert.holderOf(1), 0) << "nobody holds two";
  EXPECT_NEAR(less("nAttack"), bonus * bert.role()["nDefense"].number(), 1);
  // Leaving the guild gives up the position too.
  anna.leave();
  EXPECT_EQ(bert.holderOf(3), 0);
}

TEST_F(Guild, APlunderNeedsAFoundPlanetEnergyAndTheEndOfTheCoolDown) {
  Member anna(server, "anna", 0);
  const Value star = anna.ask(TREASURE_SearchOtherStar);
  const auto begin = [&](const Value& holder) {
    return anna.refusalOf(TREASURE_BeginPlunderStar,
                          {{"nPlayerId", holder}, {"nPointsId", star["nPointsId"]}, {"sUpdateTime", ""}});
  };
  // Naming the star's holder as winner is a defeat for anna, naming her own id a victory.
  const auto end = [&](const Value& winner) {
    return anna.ask(TREASURE_PlunderStarOver,
                    {{"vbyWinnerId", winner.toText()}, {"nPointsId", star["nPointsId"]}});
  };
  EXPECT_EQ(begin(900001), "请先搜索星球");
  EXPECT_EQ(begin(star["nPlayerId"]), "");
  // After this defeat the star stays found, but the cool-down must pass before the next attempt.
  const int coolDown = end(star["nPlayerId"])["nCoolTime"].integer();
  EXPECT_EQ(begin(star["nPlayerId"]), "掠夺冷却中");
  Clock::shiftDate(coolDown);
  const int owned = Bag::countOf(anna.role(), star["nStarItemId"]);
  EXPECT_EQ(begin(star["nPlayerId"]), "");
  EXPECT_EQ(end(anna.id())["nEnergy"], 7);
  EXPECT_EQ(Bag::countOf(anna.role(), star["nStarItemId"]), owned + star["nStarItemCount"].integer());
  // The victory used up the found star, so a new search is needed.
  EXPECT_EQ(begin(star["nPlayerId"]), "请先搜索星球");

  // Seven searches empty the 7 energy that were left, one each; an hour then brings back 2.
  for (int i = 0; i < 7; ++i) anna.ask(TREASURE_SearchOtherStar);
  EXPECT_EQ(anna.refusalOf(TREASURE_SearchOtherStar), "能量不足");
  Clock::shiftDate(hour);
  EXPECT_EQ(anna.ask(TREASURE_GetMyStarInfo)["nMyEnergy"], 2);
}

TEST_F(Guild, AHeldMineCanBeAskedForAsAnOwnOne) {
  Member anna(server, "anna", 0);
  // Anna is new and has taken no mine, yet the request for one's own answers for mine 202, which
  // has a holder.
  EXPECT_EQ(anna.ask(TREASURE_GetMyMineInfo, {{"nPointsId", 202}})["nPointsId"], 202);
  EXPECT_NE(anna.ask(TREASURE_GetOpenMineInfo, {{"nPointsId", 202}})["nHolderId"], 0);
}

TEST_F(Guild, AVipFightsBossesAutomaticallyAndGetsMoreForTheirKill) {
  Member anna(server, "anna"), vip(server, "vip");
  vip.role().set("nPlayerVipLevel", 5);
  const Guest::Fields automatic = {{"nConsortiaBossId", 1}, {"nBeginType", 1}, {"sUpdateTime", ""}};
  EXPECT_EQ(anna.refusalOf(CONSORTIA_BeginConsortiaBoss, automatic), "VIP等级不足");
  EXPECT_EQ(vip.ask(CONSORTIA_BeginConsortiaBoss, automatic)["nBeginType"], 1);
  const Value usual = anna.ask(CONSORTIA_GetConsortiaBossList)["vnKillReward"][1];
  // The list shows each player his own reward, doubled for the VIP.
  EXPECT_EQ(vip.ask(CONSORTIA_GetConsortiaBossList)["vnKillReward"][1], 2 * usual.integer());
  // One report far above the boss's life kills him at once, and the mail must hold the doubled
  // count.
  vip.submit(atEnd, 1e9);
  EXPECT_EQ(vip.role()["mailbox"]["mails"][1]["items"][1]["count"], 2 * usual.integer());
}
}  // namespace
