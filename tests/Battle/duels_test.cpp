// What is special to the battles against one boss and against other players. Their ends: modes_test.cpp.
#include "Battle/Player/PvPPlayer.h"
#include "Battle/World/World.h"
#include "Global/View/Tips.h"
#include "Protocol/Stages/BossEntry.h"
#include "Scenes/Modes/GameControllBattlePvP.h"
#include "UI/Common/WndShowTip.h"
#include "UI/Results/WndArenaResult.h"
#include "UI/Treasure/WndTreasurePop.h"
#include "platform/ui/widgets.h"
#include "tests/support/fight.h"
#include "tests/support/windows.h"

namespace {
using namespace ProtocolDefine;

// Adds the arena's result to the windows of the test support, with made-up players, a way to open
// it and a way to remove it.
ON_LOAD(addWindows({{"WndArenaResult",
                     [] {
                       WndArenaResult::open(ArenaResult{{"anna", false}, {"bert"}, true, 12, 20});
                     },
                     {},
                     [] { WndArenaResult::instance()->remove(); }}});)

constexpr int level = 30;
using namespace Outcomes;

// ---- shared bosses

/// Nobody is hurt unless the test says so.
struct BossFight : Fight {
  explicit BossFight(const std::string& mode) : Fight(level) { begin(mode); }
  // Apart from the constructor so that a test can go back to town and enter a second battle with
  // the same role.
  void begin(const std::string& mode) {
    EXPECT_TRUE(enter(mode));
    world().role->m_bIsInvincible = true;
    // All but the monsters are taken out of the fight, so that the boss loses life only through
    // strike and the sums in the tests come out exactly.
    world().sprites.forEach<Actor>([](Actor& one) {
      if (one.m_nCamp == CAMP_MONSTER) return;
      one.m_bCantBeActive = true;
      one.beUnActive();
    });
    // The flags were changed from outside, so the list of active sprites has to be made anew
    // before boss() reads it.
    world().sprites.rebuildActiveSet();
  }
  // The first of the active monsters; one has to be alive.
  static Actor& boss() { return *world().sprites.getActiveMonsterList().front(); }
  /// Gives the damage.
  static double strike() {
    // The damage is read from hit after the blow has landed, so it is what beAttack left there.
    AttInf hit = world().role->getAttInf();
    EXPECT_TRUE(boss().beAttack(hit));
    return hit.nAtt;
  }
};

TEST(SharedBoss, DamageIsSubmittedAsItComesAndTheBossKeepsItsWounds) {
  BossFight play("warboss");
  const double full = play.boss().getPro(PRO_HP), first = play.strike();
  // Long enough for the first blow to be submitted by itself, so that the second one goes out with
  // the end of the battle.
  play.runUntil([] { return world().clock > 6.2; }, 10);
  const double second = play.strike();
  play.end(End::Quit);
  ASSERT_EQ(play.awaitResult(), typed);
  const auto sent = play.server.received(WARBOSS_SubmitWarBossHurt);
  ASSERT_EQ(sent.size(), 2u);
  EXPECT_EQ(sent[0]->get("nHurt"), first);
  // nTotalHurt of the first report is 0, since nothing was submitted before it.
  EXPECT_EQ(sent[0]->get("nTotalHurt"), 0);
  EXPECT_EQ(sent[1]->get("nHurt"), 2 * second);
  EXPECT_EQ(sent[1]->get("nTotalHurt"), first + second);

  ASSERT_TRUE(play.backToTown());
  play.begin("warboss");
  // The second battle begins with the life that the first one left, while the maximum stays that
  // of a whole boss.
  EXPECT_EQ(play.boss().getPro(PRO_HP), full - first - second);
  EXPECT_EQ(play.boss().getPro(PRO_MAX_HP), full);
  const auto begun = play.server.received(WARBOSS_BeginWarBoss);
  EXPECT_NE(begun[0]->get("sUpdateTime"), begun[1]->get("sUpdateTime")) << "the map was kept";
}

TEST(SharedBoss, TheServersLifeHoldsLessWhatItHasNotHeardOf) {
  BossFight play("warboss");
  const double unsent = play.strike();
  // What the server tells does not yet contain the unsent blow, so it is taken off: 90000 becomes
  // 90000 less that damage. With 1 left the result would fall below zero, and the boss stays at 1:
  // the server's news alone does not kill it.
  for (auto [left, shown] : {std::pair{"90000", 90000 - unsent}, {"1", 1}}) {
    play.server.push(WARBOSS_SubmitWarBossHurtOk, table({{"sHp", left}, {"nBossStatus", 1}}));
    play.run(0.2);
    EXPECT_EQ(play.boss().getPro(PRO_HP), shown);
  }
}

TEST(SharedBoss, WhenTheServerSettlesEarlyNothingMoreIsSubmitted) {
  Fight play(level);
  using ProtocolProcessorCommon::send_ProtocolProcessor;
  // The guild's boss needs its steps in order: join a guild, have tickets, call the boss, and only
  // then ask for the battle.
  send_ProtocolProcessor(CONSORTIA_ApplyJoinConsortia, table({{"nConsortiaId", 1}}));
  play.role().set("nPlayerTickets", 100);
  send_ProtocolProcessor(CONSORTIA_CallConsortiaBoss, table({{"nConsortiaBossId", 2}}));
  BossEntry::requestGuildBoss({2, 7, 1, level});
  ASSERT_TRUE(play.awaitBattle());
  // A status of 2 settles the fight from the server's side before the soldier has dealt anything.
  play.server.push(CONSORTIA_SubmitBossHurtOk, table({{"nBossStatus", 2}}));
  EXPECT_EQ(play.awaitResult(), typed);
  // Longer than the time between two reports, so one that was still to come would show up in the
  // check below.
  play.run(10);
  EXPECT_EQ(world().battle->m_nEnemyNum, 0);
  EXPECT_TRUE(play.server.received(CONSORTIA_SubmitBossHurt).empty());
  EXPECT_TRUE(play.backToTown());
}

TEST(SharedBoss, ARefusalStopsTheBattleAndLeadsToTheTown) {
  BossFight play("guildboss");
  // With unattended set, boxes are answered by themselves; here the box has to stay open so that
  // the pause can be seen. It is set again before the box is closed, so that nothing later waits
  // for an answer.
  PopUp::unattended = false;
  play.server.refuse(CONSORTIA_SubmitBossHurt, "the boss has fled");
  ASSERT_TRUE(play.runUntil([] { return WndShowTip::isExist(); }, 10));
  EXPECT_TRUE(world().ctrl.isPaused());
  PopUp::unattended = true;
  WndShowTip::instance()->dismiss(GlobalDefine::MsgBoxRet::RET_CONFIRM);
  EXPECT_EQ(play.awaitResult(), town);
}

TEST(SharedBoss, WhoeverWaitsForAResultInVainCanLeave) {
  BossFight play("warboss");
  // No answer comes to the first end, so the battle hangs. Quitting then leads to the town, and
  // the damage must not be submitted a second time.
  play.server.setSilent(true);
  play.end(End::TimeOut);
  play.end(End::Quit);
  EXPECT_EQ(play.awaitResult(), town);
  EXPECT_EQ(play.settlements(WARBOSS_SubmitWarBossHurt).size(), 1u);
}

TEST(SharedBoss, ADevilsDamageIsSubmittedAfterSoManyHits) {
  BossFight play("devil");
  double dealt = 0;
  for (int hit = 0; hit < 20; ++hit) dealt += play.strike();
  // The report holds the sum of the first twenty blows; this one more is not in it.
  play.strike();
  play.run(0.2);
  const auto sent = play.server.received(DEVIL_SubmitDevilHurt);
  ASSERT_EQ(sent.size(), 1u);
  EXPECT_EQ(sent[0]->get("nHurt"), dealt);
  EXPECT_EQ(sent[0]->get("nPlayerDevilId"), 1);
}

TEST(SubBoss, TheServerMayStartItAsAnAutomaticBattle) {
  Fight play(level);
  // nBeginType 1 asks for the automatic battle. The test itself neither fights nor ends it, so the
  // result can come only from there.
  play.server.setReply(WARBOSS_BeginWarBossSubOk, table({{"nBeginType", 1}, {"sHp", "500"}}));
  ASSERT_TRUE(play.enter("subboss"));
  EXPECT_EQ(play.awaitResult(), typed);
}

TEST(SubBoss, AWinAfterSomebodyElsesBringsNoPosition) {
  Fight play(level);
  // The battle is won, but the server does not give the position. The player must see the window
  // of a defeat, with the server's words in it.
  play.server.setReply(WARBOSS_FinishWarBossSubOk, table({{"bHoldFlag", false}, {"sHolderMsg", "too late"}}));
  ASSERT_TRUE(play.enter("subboss"));
  play.end(End::Won);
  ASSERT_EQ(play.awaitResult(), failed);
  EXPECT_EQ(HXUILabelTTF::scpTo(getRunningFrame()->getChildElement("ttfTipOther_WndBattleFailed"))->getText(),
            "too late");
}

// ---- duels

TEST(Duel, TheMuchStrongerOneIsSpared) {
  // The first rate is a limit in percent of the other's combat power. 600000 is 150 percent of
  // 400000 and so above 120.
  const Value rates = list({120, 30});
  EXPECT_DOUBLE_EQ(arenaCombatPress(600000, 400000, rates), 0.3);
  EXPECT_DOUBLE_EQ(arenaCombatPress(500000, 400000, list({120, 50})), 0.375);
  // Exactly 120 percent is not yet above the limit. The weaker one, an opponent without combat
  // power and missing rates also give 0, the second of them without a division by zero.
  EXPECT_EQ(arenaCombatPress(480000, 400000, rates), 0);
  EXPECT_EQ(arenaCombatPress(400000, 600000, rates), 0);
  EXPECT_EQ(arenaCombatPress(600000, 0, rates), 0);
  EXPECT_EQ(arenaCombatPress(600000, 400000, nil), 0);
}

TEST(Duel, ItGrowsFiercerEveryTwentySecondsAndTheServerHearsHowLongItTook) {
  Fight play;  // beginners have nothing else that changes their values
  ASSERT_TRUE(play.enter("arena"));
  Actor &soldier = *world().role, &opponent = *world().pvpRole;
  // Nobody may fall before the second change at 40 seconds, so both get far more life than they
  // can lose.
  for (Actor* fighter : {&soldier, &opponent})
    for (Property life : {PRO_MAX_HP, PRO_HP}) fighter->m_tPro.resetPro(life, 1e9);
  const double defence = soldier.getPro(PRO_DEF), attack = opponent.getPro(PRO_ATT);
  play.runUntil([] { return world().clock > 40.2; }, 60);
  // Two changes have passed by 40.2 seconds. Each halves the defence and doubles the attack: 100
  // becomes 50, then 25, and 100 becomes 200, then 400.
  EXPECT_EQ(soldier.getPro(PRO_DEF), defence / 4);
  EXPECT_EQ(opponent.getPro(PRO_ATT), attack * 4);
  world().battle->battleEnd(BT_END_ROLE_DIE);
  play.run(0.2);
  // The length of the duel is sent as text in whole seconds, at place 15 of the properties.
  EXPECT_EQ(play.server.received(ARENA_GameOver).at(0)->get("vsPlayerProperty")[15], "40");
}

TEST(Duel, AHeldMineIsWonFromItsHolder) {
  Fight play(level);
  // The window must wait for the test's tap. During the battle boxes are answered by themselves
  // again, and for the way back this is turned off once more, so that the treasure window stays
  // open to be found.
  PopUp::unattended = false;
  WndTreasurePop::openWnd(202, WndTreasurePop::Public);
  play.run(1);
  ASSERT_TRUE(Driver::tap("btnFight_WndTreasurePop"));
  PopUp::unattended = true;
  ASSERT_TRUE(play.awaitBattle());
  EXPECT_FALSE(PvPPlayer::current()->m_kit.name.empty());
  play.end(End::Won);
  EXPECT_EQ(play.awaitResult(), stars);
  EXPECT_EQ(play.role()["mines"]["202"], true);
  PopUp::unattended = false;
  ASSERT_TRUE(play.backToTown());
  play.run(2);
  EXPECT_TRUE(getRunningFrame()->getChildElement("WndTreasure"));
}

TEST(Duel, OneThatIsRefusedDoesNotBegin) {
  Fight play(level);
  play.server.setReply(WARBOSS_FightHoldOk, table({{"bIsSuccess", false}}));
  std::string told;
  // Catches the text that would go to a box on the screen, so the test can compare it.
  Tips::screen().openBox = [&](Tips::Kind, std::string_view text, const Callback&, const Value&) {
    told = text;
  };
  // The refusal comes before the scene changes: enter gives false and the role is still in town.
  EXPECT_FALSE(play.enter("warduel"));
  EXPECT_TRUE(play.isInTown());
  EXPECT_EQ(told, "据点已经易主或正受保护，现在不能挑战");
}
}  // namespace
