/*
 * Puts one boss at a time before the soldier and checks how its skills aim, hit, end and are
 * broken off. A BossFight builds the world and readies the boss; a test then starts a skill with
 * useSkill and runs frames until m_bIsUseAttackSkill falls or a time is up. What matters
 * afterwards is whether the soldier was hurt and which ends the battle told. The last test puts in
 * a controller of its own to add up the damage reported.
 */
#include <gtest/gtest.h>

#include "Battle/Bosses/BattleBossBase.h"
#include "Global/State/BattleMode.h"
#include "tests/support/monsters.h"

namespace {
struct BossFight : MonsterWorld {
  // The world is the base class and so stands before the boss is made in it. The boss is held by
  // reference only and must not be used after the fight is gone.
  explicit BossFight(int kind, Point at = {900, 300}, WorldSetUp setUp = {})
      : MonsterWorld(std::move(setUp)), boss(appeared<BattleBossBase>(kind, at)) {
    boss.initEliteFeture();
    toughen(boss);
    frame();
  }
  bool finishSkill() {
    // False means that the skill was still going after five seconds, so a skill that hangs fails
    // the test instead of blocking it.
    return runUntil([&] { return !boss.m_bIsUseAttackSkill; }, 5);
  }
  BattleBossBase& boss;
};
}  // namespace

TEST(Boss, TheChargeRunsWhereTheSoldierWasAndHitsOnlyWhatIsThere) {
  for (bool dodges : {false, true}) {
    BossFight fight(beast, {620, 300});
    fight.boss.useSkill(CRUSH_ATTACK_SKILL_ID);
    ASSERT_TRUE(fight.runUntil([&] { return fight.boss.isMoved(); }, 2));
    EXPECT_EQ(fight.boss.m_tMoveCtrl.getSpeed(), 2 * fight.boss.m_nMoveSpeed);
    // He steps aside only once the boss is moving, when its aim is already taken. It keeps running
    // along y = 300 and passes him.
    if (dodges) fight.soldier().setPosition({300, 700});
    EXPECT_TRUE(fight.finishSkill());
    EXPECT_NEAR(fight.boss.m_position.y, 300, 1);
    EXPECT_EQ(fight.isSoldierHurt(), !dodges);
  }
}

TEST(Boss, AChargeFromTheSoldiersOwnSpotEnds) {
  // Boss and soldier share one spot, so the charge has no distance to cover and no direction to
  // take, yet it must finish.
  BossFight fight(beast, {300, 300});
  fight.boss.useSkill(CRUSH_ATTACK_SKILL_ID);
  EXPECT_TRUE(fight.finishSkill());
}

TEST(Boss, JumpsAndTheFlashKillOnceUnlessTheBattleIsWon) {
  for (auto [kind, skill] : {std::pair{beast, JUMP_ATTACK_SKILL_ID},
                             {killer, FLASHOUT_ATTACK_SKILL_ID},
                             {robot, JUMP_ROBOT_ATTACK_SKILL_ID}})
    for (bool won : {false, true}) {
      BossFight fight(kind);
      fight.boss.useSkill(skill);
      fight.run(0.5);
      EXPECT_FALSE(fight.isSoldierHurt());
      // The win comes in the middle of the skill. Called directly, battleEnd adds nothing to ends,
      // so an entry there could only come from the soldier's death.
      if (won) fight.controller().battleEnd(BT_END_BATTLE_WIN);
      fight.run(8);
      EXPECT_EQ(fight.soldier().isDying(), !won) << skill;
      EXPECT_EQ(fight.plain().ends.size(), won ? 0u : 1u) << skill;
    }
}

TEST(Boss, TheScorpionsStingsFlyTheWayItLooks) {
  BossFight fight(scorpion, {900, 340});
  fight.boss.m_nShotDis = 0;
  fight.boss.useSkill(SHOT_ATTACK_SKILL_ID);
  EXPECT_TRUE(fight.finishSkill());
  // The skill is over before its stings arrive: they fly on by themselves and hit within the next
  // 2.5 seconds.
  EXPECT_FALSE(fight.isSoldierHurt());
  EXPECT_TRUE(fight.runUntil([&] { return fight.isSoldierHurt(); }, 2.5));
  EXPECT_FALSE(fight.soldier().isDying());
}

TEST(Boss, HitsDontStopAnAttackButDeathAndStunsDo) {
  BossFight fight(robot);
  fight.boss.useSkill(56);
  EXPECT_FALSE(fight.boss.m_bIsUseAttackSkill);

  fight.boss.useSkill(JUMP_ROBOT_ATTACK_SKILL_ID);
  // Fifty light hits all land and leave the jump going; only the change of state below breaks it
  // off.
  for (int hits = 0; hits < 50; ++hits) EXPECT_TRUE(fight.strike(fight.boss, 1));
  EXPECT_TRUE(fight.boss.m_bIsUseAttackSkill);
  fight.boss.setState(ST_STAND);
  EXPECT_FALSE(fight.boss.m_bIsUseAttackSkill);

  fight.boss.useSkill(JUMP_ROBOT_ATTACK_SKILL_ID);
  fight.strike(fight.boss);
  fight.run(3);
  EXPECT_FALSE(fight.isSoldierHurt());
}

TEST(Boss, ASharedOneGoesOnFromWhatIsLeftAndEachHitIsReported) {
  struct Counter : PlainBattle {
    void setEveryAttackHurt(double damage) override { last = damage; }
    void sendConsortiaHpToServer(double damage) override { sum += damage; }
    double last = 0, sum = 0;
  };
  for (int mode : {BT_MODE_CONSORTI_WARBOSS, BT_MODE_CONSORTI_SUBBOSS}) {
    // Made anew for each mode, so the sums start at zero, and held here so that they can be read
    // after the fight.
    auto counter = make<Counter>();
    BossFight fight(warlord, {900, 300}, {.mode = mode, .controller = counter});
    // The life left comes as a string and the maximum as a number. The boss must start at 4000 of
    // 10000, which is why the loss is reckoned from 4000.
    fight.boss._initProInfoFromServer(
        *table({{"nHp", 10000}, {"nRemainderHp", "4000"}, {"nAttack", 70}, {"nBossLevel", 30}}));
    EXPECT_EQ(fight.boss.getPro(PRO_MAX_HP), 10000);
    EXPECT_EQ(fight.boss.m_nNpcLevel, 30);
    fight.strike(fight.boss, 100);
    fight.strike(fight.boss, 100);
    const double lost = 4000 - fight.boss.getPro(PRO_HP);
    EXPECT_GT(lost, 0);
    EXPECT_EQ(counter->sum, mode == BT_MODE_CONSORTI_WARBOSS ? lost : 0);
    EXPECT_EQ(counter->last > 0, mode == BT_MODE_CONSORTI_WARBOSS);
  }
}
