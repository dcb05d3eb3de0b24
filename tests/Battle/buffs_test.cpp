/*
 * Checks what buffs do to their carriers and that they undo it again. Most tests put a buff on
 * with createBuff and then either run whole frames or set the world's clock and step one carrier's
 * buffs alone, which gives exact moments to compare. Times given to a buff are in hundredths of a
 * second, while the clock counts seconds. The rows are the live tables of the game, so a test that
 * changes one changes what createBuff reads next. The last test hits a power shield and follows it
 * through the numbers the HUD is told.
 */
#include <gtest/gtest.h>

#include "Battle/Buffs/BuffBase.h"
#include "Battle/Guns/Weapon.h"
#include "Battle/Player/Role.h"
#include "Battle/World/GameMap.h"
#include "ClientData/Tables/SkillProcess.h"
#include "Global/State/BattleMode.h"
#include "Global/State/GlobalData.h"
#include "platform/ui/armaturedata.h"
#include "tests/support/monsters.h"

using BuffFactory::createBuff;

namespace {
// Hands out the table itself and not a copy. It may only be called once a world has loaded the
// tables.
auto& rows() { return GlobalData.m_tPlayerSkillBufferData->PlayerBuffList; }

/// Only the buffs of that actor take a step, at that time.
void tick(Actor& carrier, double clock) { carrier.m_tBufferMgr.update(world().clock = clock); }

// Starting at second 10 makes the ends easy to reckon: a buff of 500 put on now runs out at 15.
Actor& dummyAt10s(MonsterWorld& battle) {
  Actor& dummy = battle.spawn(dummyMonster, {600, 300});
  MonsterWorld::toughen(dummy);
  world().clock = 10;
  return dummy;
}
// Measured from the maximum, so it is the damage taken only if the actor began with full life.
double lifeLost(const Actor& actor) { return actor.getPro(PRO_MAX_HP) - actor.getPro(PRO_HP); }

/// All that a buff may change, but life.
std::vector<long> conditionOf(const Actor& actor) {
  std::vector<double> all = {actor.getPro(PRO_ATT), actor.getPro(PRO_DEF), actor.m_tMoveCtrl.m_nScale,
                             actor.m_nAniPlayScale};
  for (bool flag : {actor.m_bIsInvincible, actor.m_bIsStun, actor.m_bIsImprison, actor.m_bIsSilent})
    all.push_back(flag);
  // Monsters and soldiers add fields of their own, so two results can be compared only if they
  // come from the same actor.
  if (auto* monster = dynamic_cast<const CommonEnemy*>(&actor)) all.push_back(monster->m_nAttackInterval);
  if (auto* soldier = dynamic_cast<const Role*>(&actor))
    all.insert(all.end(),
               {soldier->m_tWeapon->m_nFireRate, double(soldier->m_tWeapon->m_bIsReduceBullet),
                double(world().map.getRootContainer().getChildElement("CellBlindMesk") != nullptr)});
  std::vector<long> rounded;
  // Taking a factor back by arithmetic may leave a tiny remainder in a double. Rounding to a
  // millionth lets the lists be compared exactly.
  for (double value : all) rounded.push_back(std::lround(value * 1e6));
  return rounded;
}

// Rows refer to code and art by plain strings, so a misspelt one would show only when the buff is
// used. An empty armature name is allowed.
TEST(Buffs, EachRowNamesAClassAStyleAndAnArmature) {
  TestWorld battle;
  for (const auto& [id, row] : rows()) {
    EXPECT_TRUE(Factory<BuffBase>::has(row.EffectName)) << id;
    EXPECT_TRUE(BuffEffect::findStyle(row.EffectScp)) << id;
    EXPECT_TRUE(row.ArmAnimation.empty() || findArmatureData(row.ArmAnimation)) << id;
  }
}

TEST(Buffs, EachTakesBackWhatItGaveHoweverItIsStackedAndEnds) {
  enum End { time, stop, death };
  { TestWorld loadsTheTables; }
  // The loop keeps a reference into the table while it builds new worlds, so a later world must
  // leave the rows where they are, with the GainType set here.
  for (auto& [id, row] : rows())
    for (int gainType : {0, 1, 2})
      for (End end : {time, stop, death}) {
        row.GainType = gainType;
        MonsterWorld battle;
        Actor& monster = battle.appeared(walker, {1500, 900});
        MonsterWorld::toughen(monster);
        for (Actor* carrier : {&monster, &battle.soldier()}) {
          SCOPED_TRACE(row.EffectName + " gain " + std::to_string(gainType) + " end " + std::to_string(end));
          const auto before = conditionOf(*carrier);
          const size_t parts = carrier->m_element->getChildren().size();
          createBuff(*carrier, id);
          // The second one brings other numbers than the row's own. Whether they are added, put in
          // place or refused, the end must take back exactly what was given.
          createBuff(*carrier, id, {100, 1700, 33});
          ASSERT_TRUE(carrier->m_tBufferMgr.isExist(id));
          if (end == time) tick(*carrier, world().clock + 20);
          if (end == stop) carrier->m_tBufferMgr.stopBuff(id);
          if (end == death) carrier->setState(ST_DIE);
          EXPECT_FALSE(carrier->m_tBufferMgr.isExist(id));
          EXPECT_EQ(conditionOf(*carrier), before);
          // A heal's light goes by itself.
          EXPECT_EQ(carrier->m_element->getChildren().size(), parts + (row.EffectName == "BuffCure"));
        }
      }
}

TEST(Buffs, ASecondOneAddsToTheFirstTakesItsPlaceOrIsLost) {
  // The first gives 100 from 10 to 15, the second comes at 13 with 4 seconds and 7.8, which counts
  // as 7. Gain type 0 adds both: 107 until 15 + 4 = 19. Type 1 replaces: 7 until 13 + 4 = 17. Type
  // 2 drops the second: 100 until 15.
  for (auto [gainType, attack, lastMoment] : {std::tuple{0, 107, 19}, {1, 7, 17}, {2, 100, 15}}) {
    MonsterWorld battle;
    rows()[BUFF_CHANG_ATTACK].GainType = gainType;
    Actor& dummy = dummyAt10s(battle);
    // With no attack of its own, the dummy's attack is exactly what the buffs give.
    dummy.setPro(PRO_ATT, 0);
    createBuff(dummy, BUFF_CHANG_ATTACK, {.nBuffTime = 500, .nEffectParma2 = 100});
    tick(dummy, 13);
    createBuff(dummy, BUFF_CHANG_ATTACK, {.nBuffTime = 400, .nEffectParma2 = 7.8});
    tick(dummy, lastMoment);
    EXPECT_EQ(dummy.getPro(PRO_ATT), attack);
    tick(dummy, lastMoment + 0.01);
    EXPECT_EQ(dummy.getPro(PRO_ATT), 0);
  }
}

TEST(Buffs, TheImmuneTakeNoControlAndTheDyingNothing) {
  MonsterWorld battle;
  Actor& dummy = dummyAt10s(battle);
  dummy.m_bImmuneControl = true;
  for (int id : {int(BUFF_STUN), int(BUFF_POISONING), 999}) createBuff(dummy, id);
  EXPECT_FALSE(dummy.m_bIsStun);
  EXPECT_TRUE(dummy.m_tBufferMgr.isExist(BUFF_POISONING));
  // The last argument set to true carries the buff past the immunity. Below, the same argument
  // does not carry a stun past dying.
  createBuff(dummy, BUFF_SILENT, {}, nullptr, true);
  EXPECT_TRUE(dummy.m_bIsSilent);
  dummy.setState(ST_DIE);
  createBuff(dummy, BUFF_STUN, {}, nullptr, true);
  EXPECT_EQ(dummy.m_nState, ST_DIE);
}

TEST(Buffs, PoisonHurtsTwiceASecondAndMayKill) {
  MonsterWorld battle;
  Actor& dummy = dummyAt10s(battle);
  battle.soldier().setPro(PRO_ATT, 5000);
  createBuff(dummy, BUFF_POISONING, {300, 20000, 100}, &battle.soldier());
  // Nineteen steps of a quarter second reach well past the poison's three seconds, yet only five
  // bites of 33 count: bites follow the clock and not the number of updates.
  for (double clock = 10.25; clock < 15; clock += 0.25) tick(dummy, clock);
  EXPECT_EQ(lifeLost(dummy), 5 * 33);

  CommonEnemy& monster = battle.appeared(walker, {900, 300});
  createBuff(monster, BUFF_SILENT);
  // One update two seconds later must be enough to kill. The death also has to clear the silence
  // put on before it.
  createBuff(monster, BUFF_BURNING, {.nEffectParma2 = monster.getPro(PRO_HP) * 4});
  tick(monster, world().clock + 2);
  EXPECT_EQ(monster.m_nState, ST_DEAD);
  EXPECT_FALSE(monster.m_bBeKill || monster.m_bIsSilent);
}

TEST(Buffs, NobodyDiesOfThemOnceTheBattleIsOver) {
  MonsterWorld battle;
  battle.controller().battleEnd(BT_END_BATTLE_WIN);
  createBuff(battle.soldier(), BUFF_POISONING, {.nEffectParma2 = 1e9});
  EXPECT_FALSE(battle.isSoldierHurt());
}

TEST(Buffs, AnUntimedCureGoesOnHealing) {
  MonsterWorld battle;
  Actor& dummy = dummyAt10s(battle);
  dummy.setPro(PRO_HP, 1);
  createBuff(dummy, BUFF_CURE, {.nBuffTime = 100, .nEffectParma1 = 1, .bTimeControll = false});
  // Its time of 100 would be over after one second. With bTimeControll off it still heals at 13,
  // and four heals of 100 bring the life from 1 to 401.
  for (double clock = 10.5; clock < 14; clock += 0.5) tick(dummy, clock);
  EXPECT_NEAR(dummy.getPro(PRO_HP), 1 + 4 * 100, 1e-6);
}

TEST(Buffs, ASlowActsAtOnceAndIsShorterForWhoBreaksFree) {
  MonsterWorld battle;
  Actor& dummy = dummyAt10s(battle);
  dummy.m_nMoveLimitRate = 0.2;
  // Already walking when the slow arrives, so the slow must change the running speed and not just
  // the next move. It ends 2.8 seconds after it began, between the two ticks.
  dummy.move(0);
  createBuff(dummy, BUFF_REDUCE_SPEED);
  tick(dummy, 12.79);
  EXPECT_NEAR(dummy.m_tMoveCtrl.getVXVY().x, 70, 1e-6);
  tick(dummy, 12.81);
  EXPECT_NEAR(dummy.m_tMoveCtrl.getVXVY().x, 100, 1e-6);

  createBuff(battle.role(), BUFF_REDUCE_SPEED);
  // The scale changes while the slow is on. Clearing must leave the new 1.5 and not bring back the
  // scale from before the buff.
  battle.role().setSpeedScale(1.5);
  battle.role().m_tBufferMgr.clearAllBuff();
  EXPECT_NEAR(battle.role().m_tMoveCtrl.m_nScale, 1.5, 1e-9);
}

TEST(Buffs, TheHeldStayWhereTheyAreAndTheStunnedDontStir) {
  MonsterWorld battle;
  CommonEnemy& monster = battle.appeared(walker, {700, 300});
  const Point place = monster.m_position;
  createBuff(monster, BUFF_IMPRISON);
  battle.run(2);
  createBuff(monster, BUFF_STUN);
  // The stun takes the place of the hold. It also stops the animation, which is why the pose is
  // compared as well as the position.
  EXPECT_FALSE(monster.m_bIsImprison);
  const double pose = monster.m_armature->getProgress();
  battle.run(1.9);
  EXPECT_EQ(monster.m_position, place);
  EXPECT_EQ(monster.m_armature->getProgress(), pose);
  EXPECT_TRUE(battle.runUntil([&] { return monster.m_position != place; }));

  for (int id : {BUFF_STUN, BUFF_SILENT}) createBuff(monster, id);
  // Lifts what keeps the monster from moving; silence does not, so it stays.
  monster.clearAllLimitMove();
  EXPECT_TRUE(!monster.m_bIsStun && monster.m_bIsSilent);
}

TEST(Buffs, AReboundGivesSomeOfTheSoldiersDamageBack) {
  MonsterWorld battle;
  Actor& dummy = dummyAt10s(battle);
  createBuff(dummy, BUFF_REBOUND, {.nEffectParma1 = 5000});
  battle.strike(dummy, 1000);
  // 5000 stands for half, in ten-thousandths, and the share is rounded down.
  const double back = std::floor(lifeLost(dummy) / 2);
  EXPECT_EQ(lifeLost(battle.soldier()), back);
  // A hit of the skill type hurts the dummy but gives nothing back, so the soldier's loss stays as
  // it was.
  AttInf pulse{.tAttacker = &battle.soldier(), .nAtt = 1000, .nAttType = ATT_TYPE_SKILL, .nSkillId = 104};
  dummy.beAttack(pulse);
  EXPECT_EQ(lifeLost(battle.soldier()), back);
}

TEST(Buffs, TheBlindedMissMoreWithEachOne) {
  MonsterWorld battle;
  Actor& dummy = dummyAt10s(battle);
  // The battle is kept between rounds, so each buff adds another 2500 of 10000, a quarter more
  // misses. Misses are random: at 500 of 1000 the spread is about 16, so 50 leaves room for
  // chance.
  for (int misses : {250, 500, 750, 1000}) {
    createBuff(battle.soldier(), BUFF_BLINDNESS, {.nEffectParma1 = 2500});
    int missed = 0;
    for (int i = 0; i < 1000; ++i) missed += !battle.strike(dummy, 1);
    EXPECT_NEAR(missed, misses, 50);
  }
}

TEST(Buffs, RageIsFasterFireAndFreeBulletsButInTheBioBase) {
  for (int mode : {BT_MODE_NORMAL, BT_MODE_BIO}) {
    TestWorld battle({.mode = mode});
    const Weapon& gun = *battle.role().m_tWeapon;
    const double rate = gun.m_nFireRate;
    createBuff(battle.role(), BUFF_WILD);
    EXPECT_EQ(gun.m_nFireRate, rate * 1.5);
    // The rate rises by half in both modes, but only in the bio mode do shots go on costing
    // bullets.
    EXPECT_EQ(gun.m_bIsReduceBullet, mode == BT_MODE_BIO);
  }
}

// ---- the power shield

struct ShieldBar : BattleHud {
  void updateBossShield(const Actor&, double, double left, AttributeType) override { shown = left; }
  // Starts below zero, so that a bar never told of anything is not taken for an empty one.
  double shown = -1;
};

TEST(PowerShield, TakesHitsByTheirElementGrowsBackAndBurstsForGood) {
  ShieldBar bar;
  MonsterWorld battle({.hud = &bar});
  CommonEnemy& elite = battle.appeared(walker, {700, 300});
  elite.initEliteFeture();
  MonsterWorld::toughen(elite);
  elite.createPowerShield({AttributeType::FIRE, 0.5, 30});
  for (auto [element, left] :
       {std::pair{AttributeType::FIRE, 4000}, {AttributeType::THUNDER, 3300}, {AttributeType::NONE, 2600}}) {
    // Hits the shield directly, past the elite's own defence. Of 1000, thunder and no element each
    // take 700: 4000, 3300, 2600.
    elite.m_tPowerShield->beAttack({.nAtt = 1000, .nAttributesType = element});
    EXPECT_NEAR(bar.shown, left, 1e-6);
  }
  // Nothing grows back at first. Only after about three quiet seconds does the shield gain, so 1.1
  // seconds more show a rise.
  battle.run(2.9);
  EXPECT_NEAR(bar.shown, 2600, 1e-6);
  battle.run(1.1);
  EXPECT_NEAR(bar.shown, 3050, 101);

  // The blow that bursts the shield is swallowed whole and costs no life. Five seconds later it
  // has not grown back, and the next strike gets through.
  EXPECT_FALSE(battle.strike(elite));
  EXPECT_EQ(lifeLost(elite), 0);
  battle.run(5);
  EXPECT_EQ(bar.shown, 0);
  EXPECT_FALSE(elite.m_element->getChildElement("ani_effect_par048_2"));
  EXPECT_TRUE(battle.strike(elite, 1000));
}
}  // namespace
