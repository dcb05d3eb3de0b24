/*
 * Tests the devils from both ends: a simulated player taps through the client's windows while the
 * test reads and changes the server's record of him. Hunter joins the two, as it drives the client
 * and can also call the server's handlers directly, which shows that the server refuses what the
 * client doesn't offer. Much depends on time, such as cool-downs, flights and the payment at the
 * day's end, so the tests set time stamps and let seconds pass between their steps. A catalogue of
 * the windows, with answers for a separate player, comes first.
 */
#include <gtest/gtest.h>

#include "Global/Util/Modules.h"
#include "Records/Record.h"
#include "UI/Devil/WndDevilFound.h"
#include "UI/Devil/WndDevilJY.h"
#include "UI/Devil/WndDevilRank.h"
#include "UI/Item/CellExchangeReward.h"
#include "UI/Item/WndGetReward.h"
#include "UI/Stages/WndPointDetail.h"
#include "platform/device/clock.h"
#include "platform/ui/containers.h"
#include "server/Bag.h"
#include "server/Deeds.h"
#include "tests/support/answers.h"
#include "tests/support/finger.h"
#include "tests/support/guest.h"
#include "tests/support/login.h"
#include "tests/support/mail.h"
#include "tests/support/windows.h"

namespace {
using namespace ProtocolDefine;

// Answers for a player made just for this, at level 20. The first half second lets the window open
// before the answer comes, the second lets it show the result.
void answerHunter(MessageId request, const Ref<Table>& fields = table()) {
  runFor(0.5);
  AnsweredPlayer player;
  player.role().set("nPlayerLevel", 20);
  player.answer(request, fields);
  runFor(0.5);
}

ON_LOAD(addWindows({
    {"WndDevilPanel", [] { Modules::call("WndDevilList:openDevilList"); },
     [] { answerHunter(DEVIL_GetDevilList); }},
    {"WndDevilFound", [] { WndDevilFound::onOpenWnd(); }},
    {"WndDevilRank", WndDevilRank::onOpenWnd,
     [] {
       answerHunter(DEVIL_GetDevilTop, table({{"nRankType", 1}}));
     }},
    {"CellDevilRankExplain", CellDevilRankExplain::onOpenWnd, [] { answerHunter(DEVIL_GetTopRewardInfo); }},
    {"WndDevilJY", WndDevilJY::onOpenWnd, [] { answerHunter(DEVIL_GetJingYuanList); }},
});)

struct Hunter : Finger {
  Hunter() : Finger(20) {}
  // Gives a reference into the server's own record, so a change counts from the next request on.
  // Places start at 1.
  Table& devil(int place) { return role()["devils"]["list"][place].table(); }
  // A role without the field counts as having none.
  int essence() { return role()["nCurrJingYuan"].integerOr(0); }
  /// The server hears of them with this request.
  void winStages(int count) {
    Deeds::noteVictory(role(), "stage", 1001, count);
    send(DEVIL_CheckDevil);
  }
  // Goes the client's usual way; the half second leaves time for the reply to arrive and be
  // handled.
  void send(MessageId request, const Ref<Table>& fields = table()) {
    ProtocolProcessorCommon::send_ProtocolProcessor(request, fields);
    run(0.5);
  }
  void challenge() {
    run(2);  // the button's guard
    tap("btnChallenge_WndDevilPanel");
  }
  /// What the server answers, without the client.
  Ref<Table> serve(MessageId request, const Ref<Table>& fields) {
    // A refusal comes out of here as the exception Refusal. The client isn't told of any change
    // and shows it only after asking again.
    return answeringOf(request).handler(*server.visitorOf(role()), *fields);
  }
  // A total other than 0 makes it a submission of type 2, otherwise it has type 1: hurt(100) sends
  // 100 as nHurt, hurt(0, 7) sends 7 as nTotalHurt. It concerns devil 1 in each case.
  void hurt(int during, int total = 0) {
    serve(DEVIL_SubmitDevilHurt, table({{"nPlayerDevilId", 1},
                                        {"nSubmitType", total ? 2 : 1},
                                        {"nHurt", during},
                                        {"nTotalHurt", total}}));
  }
};

TEST(Devil, IsFoughtFromThePanelAndHisRewardIsClaimedOnce) {
  Hunter player;
  // With a single point of life left the fight is short, and the damage shown afterwards can only
  // be 1.
  player.devil(1).set("left", 1);
  player.tapMenu("Devil");
  EXPECT_EQ(player.textOf("txtOnceDamage_WndDevilPanel"), "--");
  player.challenge();
  ASSERT_TRUE(player.awaitBattle());
  EXPECT_TRUE(player.textOf("txt_BossName_CellBossHpBar").starts_with("毒蝎魔神"));
  player.fight();
  ASSERT_EQ(player.awaitResult(), Outcomes::typed);
  EXPECT_EQ(player.textOf("txtTitle_WndBattleResultCharType"), "击杀魔神");
  player.run(1);
  player.picture("DevilResult");
  ASSERT_TRUE(player.backToTown());
  player.run(2);
  EXPECT_EQ(player.textOf("txtChallengeCount_WndDevilPanel"), "9/10");
  EXPECT_EQ(player.textOf("txtOnceDamage_WndDevilPanel"), "1");
  EXPECT_TRUE(player.shows("txtCoolTime_WndDevilPanel"));
  player.winStages(9);
  player.run(1);
  player.picture("WndDevilPanel");

  player.tap("btnGainAward_CellDevilInfo");
  EXPECT_TRUE(player.shows("WndGetReward"));
  EXPECT_FALSE(player.shows("btnGainAward_CellDevilInfo"));
  // The button is gone, but the server has to refuse a second claim on its own as well; the
  // essence stays at 60.
  EXPECT_THROW(player.serve(DEVIL_GetDevilReward, table({{"nPlayerDevilId", 1}})), Refusal);
  EXPECT_EQ(player.essence(), 60);
  EXPECT_FALSE(WndDevilFound::isExist());  // the open panel has shown the new ones
}

TEST(Devil, StageVictoriesFindOneWhoIsAnnouncedAndFlees) {
  Hunter player;
  player.tapMenu("Devil");
  player.closeWindows();
  // Two victories find nobody, the third does, so the count has to be kept between requests.
  player.winStages(2);
  EXPECT_FALSE(GlobalData.m_tIsNew->get("bNewDevil").truthy());
  player.winStages(1);
  EXPECT_TRUE(GlobalData.m_tIsNew->get("bNewDevil").truthy());
  GlobalFuncOrder::startRecordSpecial();  // as a result window does
  player.run(2);
  player.picture("WndDevilFound");
  // Gives the older devil six seconds. After one second both rows are there, after six more only
  // one, and the challenge has to name devil 2 instead of the one who fled.
  player.devil(1).set("fleesAt", Clock::seconds() + 6);
  player.tap("btnCheck_WndDevilFound");
  player.run(1);
  EXPECT_EQ(player.textOf("txtDevilName_CellDevilInfo", 1), "毒蝎魔神");
  player.run(6);
  EXPECT_EQ(player.textOf("txtDevilName_CellDevilInfo", 1), "(not shown)");
  player.challenge();
  EXPECT_EQ(player.server.received(DEVIL_BeginDevil).at(0)->get("nPlayerDevilId"), 2);
}

TEST(Devil, TheRedDotGoesWhenTheNewOneHasFled) {
  Hunter player;
  player.tapMenu("Devil");
  player.closeWindows();
  player.winStages(3);
  EXPECT_TRUE(GlobalData.m_tIsNew->get("bNewDevil").truthy());
  // Only the devil just found leaves, and devil 1 stays in the list. The mark has to follow the
  // new ones, not the length of the list.
  player.devil(2).set("fleesAt", Clock::seconds());
  player.ask();
  player.run(0.5);
  EXPECT_FALSE(GlobalData.m_tIsNew->get("bNewDevil").truthy()) << "the other one isn't new";
}

TEST(Devil, TheCoolDownAndTheEnergyAreBoughtOnTheWayToAChallenge) {
  Hunter player;
  player.role().set("devilEnergy", 0);
  // Starts the recovery of energy at this moment, so that none has grown back before the
  // challenge.
  player.role().set("devilEnergyAt", Clock::seconds());
  player.role()["devils"].table().set("readyAt", Clock::seconds() + 100);
  // The server answers with a cost instead of an exception, which lets the client offer the
  // purchase.
  EXPECT_EQ(player.serve(DEVIL_BeginDevil, table({{"nPlayerDevilId", 1}}))->get("nCostType"), 9);
  const int diamonds = player.role()["nPlayerTickets"].integer();
  player.tapMenu("Devil");
  EXPECT_TRUE(player.shows("btnAddCount_WndDevilPanel"));
  player.challenge();
  // One question for the cool-down and one for the energy, each after its own wait; together they
  // cost 30 diamonds.
  for (int purchase = 0; purchase < 2; ++purchase) {
    player.run(2);
    player.agree();
  }
  EXPECT_TRUE(player.awaitBattle());
  EXPECT_EQ(player.role()["devilEnergy"], 4);
  EXPECT_EQ(player.role()["nPlayerTickets"], diamonds - 30);
}

TEST(Devil, AnIdlePanelAsksOnceInTwentySeconds) {
  Hunter player;
  player.tapMenu("Devil");
  // Drops the request made by opening the panel. Of the 30 seconds that follow, only the mark at
  // 20 brings a new one; the next would be due at 40.
  player.server.forgetReceived();
  player.run(30);
  EXPECT_EQ(player.server.received(DEVIL_GetDevilList).size(), 1u);
}

TEST(Devil, NoSubmissionHealsOrRevivesHim) {
  Hunter player;
  player.serve(DEVIL_BeginDevil, table({{"nPlayerDevilId", 1}}));
  const int life = player.devil(1)["left"].integer();
  player.hurt(100);
  // Negative damage must not give life back: 100 points stay lost, not 50.
  player.hurt(-50);
  EXPECT_EQ(player.devil(1)["left"], life - 100);
  // More than he has left, as 100 are gone already; his life stops at 0 instead of going below it.
  player.hurt(life);
  player.hurt(-50);
  // A total of 1 arriving after his death must not set his life back to all but one point.
  player.hurt(0, 1);
  EXPECT_EQ(player.devil(1)["left"], 0);
}

TEST(Devil, FriendsFightHimTogetherAndEachIsRewarded) {
  Hunter player;
  Guest bert(player.server, "bert", 20), cleo(player.server, "cleo", 20);
  for (Guest* hunter : {&bert, &cleo}) hunter->ask(DEVIL_GetDevilList);
  // One request from bert is enough for the player to see bert's devil in his own list.
  bert.ask(FRIEND_AddFriend, {{"vnPlayerId", list({player.role()["nPlayerId"]})}, {"vbIsRobot", list()}});
  player.tapMenu("Devil");
  EXPECT_EQ(player.textOf("txtFinder_CellDevilInfo"), "anna");
  EXPECT_EQ(player.textOf("txtFinder_CellDevilInfo", 1), "bert");
  EXPECT_EQ(player.textOf("txtFinder_CellDevilInfo", 2), "(not shown)") << "cleo is a stranger";
  player.picture("WndDevilPanel_friends");

  const Value devils = bert.ask(DEVIL_GetDevilList);
  // The same devil goes by two numbers: bert calls him 1, while the player has to use the number
  // given in the second place of his own list.
  const Value id = player.serve(DEVIL_GetDevilList, table())->get("devils")[2]["nPlayerDevilId"];
  const int life = devils["vnRemainderHp"][1].integer();
  // Carries nothing but a total, as at the end of a fight.
  const auto wound = [&](const Value& devil, int total) {
    return table({{"nPlayerDevilId", devil}, {"nSubmitType", 2}, {"nHurt", 0}, {"nTotalHurt", total}});
  };
  player.serve(DEVIL_BeginDevil, table({{"nPlayerDevilId", id}}));
  player.serve(DEVIL_SubmitDevilHurt, wound(id, 100));
  // The player's 100 points show in bert's list, so both wound one devil and not a copy each.
  EXPECT_EQ(bert.ask(DEVIL_GetDevilList)["vnRemainderHp"][1], life - 100);
  bert.ask(DEVIL_BeginDevil, {{"nPlayerDevilId", 1}});
  // Bert's total equals the full life, more than the remaining life - 100, and so finishes him.
  bert.ask(DEVIL_SubmitDevilHurt,
           {{"nPlayerDevilId", 1}, {"nSubmitType", 2}, {"nHurt", 0}, {"nTotalHurt", life}});

  bert.ask(DEVIL_GetDevilReward, {{"nPlayerDevilId", 1}});
  EXPECT_NE(bert.refusalOf(DEVIL_GetDevilReward, {{"nPlayerDevilId", 1}}), "");
  // Opens the panel afresh, as the client hasn't heard yet that bert finished the devil.
  player.closeWindows();
  player.tapMenu("Devil");
  player.tap("btnGainAward_CellDevilInfo");
  EXPECT_EQ(player.essence(), 60);
  EXPECT_THROW(player.serve(DEVIL_GetDevilReward, table({{"nPlayerDevilId", id}})), Refusal);
}

TEST(Devil, AFightEndsWithItsResultWhenHeFlees) {
  Hunter player;
  player.tapMenu("Devil");
  player.challenge();
  ASSERT_TRUE(player.awaitBattle());
  // Lets him flee in the middle of the fight. The battle must still end with its result, which
  // names his remaining life, and not with an error tip.
  player.devil(1).set("fleesAt", 0);
  player.fight(60);
  ASSERT_EQ(player.awaitResult(), Outcomes::typed);
  player.run(2);
  EXPECT_NE(player.textOf("WndBattleResultCharType").find("魔神还剩"), std::string::npos);
  EXPECT_FALSE(player.shows("WndShowTip"));
  ASSERT_TRUE(player.backToTown());
}

TEST(Devil, TheListFollowsWhenSomebodyWasFaster) {
  Hunter player;
  player.tapMenu("Devil");
  // The client's list still shows him, so the challenge goes out and fails. Confirming the tip has
  // to bring the list up to date.
  player.devil(1).set("fleesAt", 0);
  player.challenge();
  player.agree();
  EXPECT_EQ(player.textOf("txtDevilName_CellDevilInfo"), "(not shown)");
}

TEST(Devil, TheBoardsShowThePlayerAndPayHimAtTheDaysEnd) {
  Hunter player;
  player.serve(DEVIL_BeginDevil, table({{"nPlayerDevilId", 1}}));
  // A total of 7 is enough to bring the player onto the boards.
  player.hurt(0, 7);
  player.tapMenu("Devil");
  EXPECT_EQ(player.textOf("txtTotalDamageRank_WndDevilPanel"), "第31名");
  player.tap("btnRank_WndDevilPanel");
  player.picture("WndDevilRank");
  for (auto tab : {"btnAllHurt", "btnOneHurt", "btnAllHurt"}) player.tap(std::string(tab) + "_WndDevilRank");
  // Going back to a board already read must not ask again: one request for each of the two boards.
  EXPECT_EQ(player.server.received(DEVIL_GetDevilTop).size(), 2u);
  EXPECT_TRUE(player.shows("conMyRank_WndDevilRank"));
  EXPECT_EQ(player.textOf("txtName_CellRankItem", 11), "anna");
  player.tap("conInfoBtn");
  EXPECT_EQ(player.textOf("CellOneDamageAward", 1), "第2至3名精元×140");
  player.picture("CellDevilRankExplain");
  player.tap("conCloseBtn");
  player.tap("conBackBtn");
  EXPECT_TRUE(player.shows("WndDevilPanel"));

  player.closeWindows();
  // The day's end clears the damage shown in the panel and pays by mail, one for each board.
  player.passDays(1);
  player.tapMenu("Devil");
  EXPECT_EQ(player.textOf("txtTotaldamage_WndDevilPanel"), "--");
  for (size_t board : {0, 1}) takeMail(player, board);
  player.tapMenu("Devil");
  // The two boards pay separately, 30 and 50; the day's damage alone brought no essence.
  EXPECT_EQ(player.essence(), 30 + 50);
}

TEST(Devil, EssenceBuysAnOfferWhileItLasts) {
  Hunter player;
  player.role().set("nCurrJingYuan", 100);
  // Remembered because the role may own some already; only the difference of 3 counts.
  const int parts = Bag::countOf(player.role(), 6002);
  player.tapMenu("Devil");
  player.tap("btnExchange_WndDevilPanel");
  player.picture("WndDevilJY");
  // Rows count from 0 and rewards from 1, so row 1 is reward 2. It costs 80 of the 100 essence.
  player.tap("btnExchange_CellExchangeReward", 1);
  player.agree();
  EXPECT_EQ(player.textOf("txtJingYuanCount_WndDevilJY"), "20");
  // The offer is used up: the tap raises no question, and the server refuses the same request too.
  player.tap("btnExchange_CellExchangeReward", 1);
  EXPECT_FALSE(player.shows("WndShowTip"));
  EXPECT_THROW(player.serve(DEVIL_JingYuanExchange, table({{"nRewardId", 2}})), Refusal);
  EXPECT_EQ(Bag::countOf(player.role(), 6002), parts + 3);
  WndDevilJY::instance()->child<HXUITableContainer>("tbconExchangeList").setContentOffsetByRowIndex(7);
  player.picture("WndDevilJYGun");
  player.tap("conCloseBtn");
  EXPECT_FALSE(WndDevilPanel::isExist());
}

TEST(ExchangeRow, AnHonourOfferShowsItsStateAndAsksForItsGold) {
  Finger player;
  struct Case {
    int count, honour;
    const char* group;
  };
  // The price is 50 honour. With 50 the gold is shown, with 49 the honour, and with none left the
  // offer is complete however much honour there is.
  for (const Case& c :
       {Case{1, 50, "conGlod"}, Case{1, 49, "conHonor"}, Case{0, 50, "conCompleteExchange"}}) {
    int exchanged = 0;
    auto [element, row] = CellExchangeReward::createElement();
    const auto offer = table({{"m_nItemCount", c.count}, {"m_nItemTypeHope", 50}, {"m_nItemCountHope", 300}});
    row->setWndData(3, table({{"nRefer", c.honour}, {"tData", offer}}), CellExchangeReward::Honour, 1,
                    callback([&](int tag) { exchanged = tag; }));
    GlobalFunc::getWndParentNode().addChild(element);
    for (std::string_view group : {"conGlod", "conHonor", "conCompleteExchange"})
      EXPECT_EQ(row->child(group).getVisible(), group == c.group);
    // Taps the button directly, so its group needn't be visible. In every state the callback has
    // to wait for the player's consent and then receive the tag 3.
    row->child("btnExchange").tap();
    player.run(1);
    EXPECT_EQ(exchanged, 0);
    player.agree();
    EXPECT_EQ(exchanged, 3);
    // The callback refers to a variable of this round, so the row has to go before the round ends.
    element->removeFromParentAndCleanup();
  }
}

TEST(Devil, IsAnnouncedAfterTheRewardOfTheStagesChest) {
  Finger player(20);
  WndPointDetail::onOpenWnd(1, 1001);
  player.run(1);
  player.tap("btn_BattleNow_WndPointDetail");
  player.tap("btnAlone_WndCallFriendIntoBattle");
  ASSERT_TRUE(player.awaitBattle());
  player.end(End::Won);
  // The announcement is pushed only after the victory was reported, as it would come in play.
  ASSERT_TRUE(player.runUntil([&] { return !player.server.received(POINTS_PassPoints).empty(); }, 20));
  player.server.push(DEVIL_CheckDevilOk, table({{"bIsNew", true}}));
  ASSERT_TRUE(player.runUntil(WndGetReward::isExist, 10));
  player.run(2);
  // Two seconds after the notice it still waits behind the reward window; removing that window
  // lets the next one in line appear.
  EXPECT_FALSE(WndDevilFound::isExist());
  WndGetReward::instance()->remove();
  player.run(2);
  EXPECT_TRUE(WndDevilFound::isExist());
}
}  // namespace
