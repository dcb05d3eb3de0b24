/*
 * Plays monsters' skills in a small simulated battle and checks what they do to the soldier, the
 * caster and the world. Most tests learn or cast a skill by its table row, let time pass with run
 * or runUntil, and then compare hits, positions, buffs or the hazards left over. Time limits come
 * in pairs, one just before and one just after the expected moment. Hits are mostly counted as
 * differences, since the statistics run on through a whole test.
 */
#include <gtest/gtest.h>

#include "Battle/Abilities/FeatureSkill.h"
#include "Battle/Abilities/Hazard.h"
#include "Battle/Abilities/SkillRes.h"
#include "Battle/Bosses/BattleBossBase.h"
#include "Battle/Bullets/BulletManage.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/Rules/PassPointStatistics.h"
#include "Battle/World/GameMap.h"
#include "ClientData/Tables/ServerTables.h"
#include "tests/support/monsters.h"

namespace {
// Ids of rows in the skill table. A name without a number counts on from the one before, so
// iceBomb is 6 and statue 23; one put in between shifts all up to the next number.
enum Skill : int {
  timeBomb = 5,
  iceBomb,
  plague,
  invincible = 10,
  transfer,
  magicBall,
  discharge,
  frost,
  regrowth,
  rebound,
  haste,
  spiders,
  hellFire,
  iceBall,
  thunder,
  iceSpiders,
  statue
};

/// A monster that stands still, and casts what the test says.
class Abilities : public testing::Test {
 protected:
  Abilities() {
    MonsterWorld::toughen(caster);
    caster.setFaceToRole();
    battle.run(1);
  }

  // Gives a copy, which a test may change before learning it. The id must have a row at level 1,
  // as the result isn't checked.
  static PlayerSkillLevel rowOf(int id) { return *SkillProcess::getSkillInfo(id, 1); }
  // Replaces the former skill, which then gets no more updates; what it left in the world lives
  // on.
  FeatureSkill& learn(const PlayerSkillLevel& row) {
    skill = FeatureSkillFactory::create(row.ScpTableName, caster, row);
    skill->start();
    return *skill;
  }
  void cast(int id) { learn(rowOf(id)).doSkill(); }
  bool runUntil(const std::function<bool()>& holds, double seconds = 10) {
    // The comma updates the skill first and returns the condition. A skill must have been learned
    // before, since the fixture starts with none.
    return battle.runUntil([&] { return skill->update(world().clock), holds(); }, seconds);
  }
  void run(double seconds) {
    runUntil([] { return false; }, seconds);
  }
  // Gives plain pointers as of now. Across a further run they may dangle, so tests that look later
  // keep a Weak.
  template <class Class = Hazard>
  static std::vector<Class*> all() {
    std::vector<Class*> found;
    world().sprites.forEach<Class>([&](Class& sprite) { found.push_back(&sprite); });
    return found;
  }
  static int hitsTaken() { return world().statistics.m_nBeHitNum; }
  void wakeSoldier() {
    soldier.m_bCantBeActive = false;
    world().sprites._activeSprite(soldier);
  }

  // Must stand before soldier and caster, which are taken from it.
  MonsterWorld battle{{.size = {4000, 1280}, .soldierAt = {600, 600}}};
  Actor& soldier = battle.soldier();
  Actor& caster = battle.spawn(dummyMonster, {900, 600});
  Ref<FeatureSkill> skill;
};

TEST_F(Abilities, EachRowNamesAClassAndWhatItLeavesGoesByItself) {
  for (int id = timeBomb; id <= SHOT_ATTACK_SKILL_ID; ++id) {
    const auto row = SkillProcess::getSkillInfo(id, 1);
    if (!row) continue;
    ASSERT_TRUE(FeatureSkillFactory::has(row->ScpTableName)) << id;
    cast(id);
    // Some skills answer only to being hurt or dying, so both events are raised for each.
    for (SkillEvent event : {SKILL_EVENT_HURT, SKILL_EVENT_DIE}) skill->onEvent(event);
    run(1);
  }
  world().sprites.setExEnemyDie();
  // Runs the battle without the skill's updates, so the leftovers have to end by themselves. Two
  // sprites may remain: the soldier and the caster.
  battle.run(15);
  EXPECT_EQ(all<GameSprite>().size(), 2u);
  for (const auto& shown : world().map.getObjLayer().getChildren())
    if (shown->getVisible() &&
        shown->getZOrder() != GameMap::Z_ORDER_HIT_EFFECT + 1) {  // the layer of the numbers
      EXPECT_TRUE(shown == soldier.m_element || shown == caster.m_element);
    }
}

TEST_F(Abilities, OneCooldownSkillIsCastEveryThreeSecondsInTheOrderOfTheList) {
  FeatureSkillManager runner;
  // 999 and 101 must not use up a turn: invincible comes first although 999 precedes it, and
  // rebound follows three seconds later in spite of 101.
  runner.init(caster, {{999, 1}, {invincible, 1}, {101, 1}, {rebound, 1}});
  auto castAt = [&](double clock) {
    // Removes the effect of the former cast, or it would be taken for a new one.
    caster.m_tBufferMgr.clearAllBuff();
    runner.updateSkill(world().clock = clock);
    return caster.m_bIsInvincible ? invincible : caster.m_tBufferMgr.isExist(BUFF_REBOUND) ? rebound : 0;
  };
  for (auto [clock, expected] : {std::pair<double, int>{19, 0},
                                 {21.9, 0},
                                 {22, invincible},
                                 {24.9, 0},
                                 {25, rebound},
                                 {40, 0},
                                 {43, invincible}})
    EXPECT_EQ(castAt(clock), expected) << clock;
}

TEST_F(Abilities, ATimeBombStrikesTwiceNearbyAndAnIcyOneHoldsHim) {
  // The distances lie around two different reaches: both strikes hit at 80, one at 110 and none at
  // 130. The icy hit comes last, so its hold can't carry over into another case.
  for (auto [id, distance, hits] : {std::tuple{timeBomb, 80, 2},
                                    {timeBomb, 110, 1},
                                    {timeBomb, 130, 0},
                                    {iceBomb, 130, 0},
                                    {iceBomb, 80, 1}}) {
    cast(id);
    run(0.6);
    const auto bombs = all();
    ASSERT_EQ(bombs.size(), 3u);
    // getDisFromTarget gives the square of the distance, so this means less than 8 units.
    EXPECT_LT(bombs[0]->getDisFromTarget(soldier), 8 * 8);
    // Only the first bomb may strike, or the hits couldn't be put down to its distance.
    for (Hazard* other : {bombs[1], bombs[2]}) other->setState(ST_DEAD);
    soldier.setPosition(bombs[0]->m_position + Point(distance, 0));
    const int before = hitsTaken();
    run(2.3);
    EXPECT_EQ(hitsTaken(), before);
    run(0.4);
    EXPECT_EQ(hitsTaken() - before, hits);
    EXPECT_EQ(soldier.m_bIsImprison, id == iceBomb && hits > 0);
  }
}

TEST_F(Abilities, TimeBombsAlsoLieBesideAWallButNotInIt) {
  // The block begins at x 641, only 41 to the right of the soldier.
  world().map.createObjectBlock({641, 401, 400, 398});
  cast(timeBomb);
  run(0.6);
  ASSERT_FALSE(all().empty());
  EXPECT_LT(all()[0]->getDisFromTarget(soldier), 8 * 8);
  run(3);
  // Casts repeatedly, to check many landing places and not just one set.
  for (int casts = 0; casts < 10; ++casts) {
    cast(timeBomb);
    run(1);
    for (Hazard* bomb : all()) EXPECT_FALSE(world().map.isBlockAt(bomb->m_position));
  }
}

TEST_F(Abilities, ThunderStrikesInARowHalfASecondApart) {
  cast(thunder);
  std::vector<Weak<Hazard>> struck;
  std::vector<double> times, distances;
  runUntil(
      [&] {
        // The condition serves as an observer here: it never holds, so all 4 seconds pass, and it
        // notes each strike once, when it begins to die. Weak keeps a new strike at a reused
        // address from passing for an old one.
        for (Hazard* strike : all())
          if (strike->isDying() && std::ranges::count(struck, Weak(strike)) == 0) {
            struck.push_back(strike);
            times.push_back(world().clock);
            distances.push_back(std::round(BattleUtil::distance(strike->m_position, soldier.m_position)));
          }
        return false;
      },
      4);
  ASSERT_EQ(distances, (std::vector<double>{150, 75, 0, 75, 150}));
  for (size_t i = 1; i < times.size(); ++i) EXPECT_NEAR(times[i] - times[i - 1], 0.5, 0.05);
  // The strikes at 75, 0 and 75 reach him, the outer two at 150 don't.
  EXPECT_EQ(hitsTaken(), 3);
}

TEST_F(Abilities, AMagicBallSweepsTwiceAsFarAsItsBeamReaches) {
  for (auto [distance, reached] : {std::pair{200, true}, {300, false}}) {
    const int before = hitsTaken();
    cast(magicBall);
    run(0.1);
    soldier.setPosition(all().at(0)->m_position + Point(distance, -40));
    // The ball is still there after 0.1 + 8.5 seconds and gone half a second later, so the next
    // case finds only its own.
    run(8.5);
    EXPECT_EQ(all().size(), 1u);
    run(0.5);
    EXPECT_TRUE(all().empty());
    EXPECT_EQ(hitsTaken() - before >= 2, reached);
    EXPECT_LE(hitsTaken() - before, reached ? 3 : 0);
  }
}

TEST_F(Abilities, ATrailHasAtMost25PoolsWhichHurtOnceASecond) {
  PlayerSkillLevel row = rowOf(plague);
  row.Para3 = 60;
  learn(row);
  run(2);
  ASSERT_EQ(all().size(), 1u) << "who stands leaves no more";
  const Weak<Hazard> first = all()[0];
  // Each step of 80 leaves one more pool. The first must outlast 25 of them and vanish with the
  // 26th.
  for (int i = 1; i <= 25; ++i) {
    EXPECT_TRUE(first);
    caster.setPosition(Point(900 + 80 * i, 600));
    run(0.6);
  }
  EXPECT_FALSE(first);
  EXPECT_EQ(all().size(), 25u);

  wakeSoldier();
  // Halfway between the pools at 980 and 1060. Three hits in 2.8 seconds show that two pools
  // together don't hurt more often than one.
  soldier.setPosition({1020, 600});
  run(2.8);
  EXPECT_EQ(hitsTaken(), 3);
}

TEST_F(Abilities, IceSlowsHimUntilItMelts) {
  wakeSoldier();
  soldier.setPosition(caster.m_position + Point{30, 0});
  learn(rowOf(frost));
  run(9.5);
  // The slowing has to end between 9.5 and 10.5 seconds after the skill was learned.
  EXPECT_LT(soldier.m_tMoveCtrl.m_nScale, 0.9);
  run(1);
  EXPECT_NEAR(soldier.m_tMoveCtrl.m_nScale, 1, 1e-9);
  EXPECT_EQ(hitsTaken(), 0);
}

TEST_F(Abilities, SummonedSpidersCountForNothingAndBlowUpBesideHim) {
  for (int id : {spiders, iceSpiders}) {
    const int counted = battle.controller().m_nEnemyNum, before = hitsTaken();
    cast(id);
    run(0.8);
    EXPECT_EQ(battle.monsters().size(), 5u);
    EXPECT_EQ(battle.controller().m_nEnemyNum, counted);
    EXPECT_TRUE(runUntil([&] { return battle.monsters().empty(); }, 20));
    // One hit from each of the five spiders.
    EXPECT_EQ(hitsTaken() - before, 5);
    EXPECT_EQ(soldier.m_bIsImprison, id == iceSpiders);
  }
}

TEST_F(Abilities, AStatueHealsElitesOnceASecondUntilItFalls) {
  Actor& common = battle.spawn(dummyMonster, {1000, 800});
  caster.m_bIsElite = true;
  for (Actor* hurt : {&caster, &common}) hurt->setPro(PRO_HP, 1);
  cast(statue);
  const Weak<CommonEnemy> first = battle.monsters().at(0);
  run(2.5);
  // The elite one rises from 1 to 120001, while the common one keeps its single point.
  EXPECT_NEAR(caster.getPro(PRO_HP), 1 + 4 * 0.03e6, 1);
  EXPECT_EQ(common.getPro(PRO_HP), 1);

  // Sets up a second statue beside the first, hence index 1 below. One is struck down and the
  // other goes by itself, yet neither may count as a kill.
  skill->doSkill();
  EXPECT_TRUE(battle.strike(*battle.monsters().at(1))) << "also while it rises";
  run(7);
  EXPECT_TRUE(battle.monsters().empty());
  EXPECT_FALSE(caster.m_tBufferMgr.isExist(BUFF_STATUE_CURE));
  EXPECT_EQ(battle.controller().getKillCount(), 0);
}

TEST_F(Abilities, BallsFlyTheWayItFaces) {
  for (int id : {hellFire, iceBall}) {
    soldier.setPosition(caster.m_position - Point{120, 0});
    const int before = hitsTaken();
    cast(id);
    // Allows 20 degrees to either side of straight left, and a little for rounding.
    EXPECT_NEAR(BattleUtil::toDegrees(world().bullets.getBulletList().back()->m_nMoveAngle), 180, 20.01);
    run(5);
    EXPECT_GT(hitsTaken(), before);
    EXPECT_EQ(soldier.m_bIsImprison, id == iceBall);
  }
}

TEST_F(Abilities, ADischargeAnswersHitsWithARingAndThenCoolsDown) {
  soldier.setPosition({100, 100});
  learn(rowOf(discharge));
  run(8);
  const auto& sparks = world().bullets.getBulletList();
  // Dying gives no sparks and the first hurt gives 12. The second hurt comes during the cooldown,
  // so the count stays at 12.
  for (auto [event, count] :
       {std::pair{SKILL_EVENT_DIE, 0u}, {SKILL_EVENT_HURT, 12u}, {SKILL_EVENT_HURT, 12u}}) {
    skill->onEvent(event);
    run(0.45);
    ASSERT_EQ(sparks.size(), count);
  }
  // Twelve sparks share 360 degrees, 30 each. The remainder maps the difference to -180 to 180, so
  // a step across the full circle counts as 30 too.
  EXPECT_NEAR(std::remainder(BattleUtil::toDegrees(sparks[1]->m_nMoveAngle - sparks[0]->m_nMoveAngle), 360),
              30, 1e-6);
}

TEST_F(Abilities, ItTeleportsToHimUnlessItIsFrozen) {
  constexpr int frozen = 13;
  BuffFactory::createBuff(caster, frozen);
  cast(transfer);
  // Twice the time that the second cast gets, so the first one is really lost and not just late.
  run(4);
  EXPECT_EQ(caster.m_position, Point(900, 600));
  cast(transfer);
  run(2);
  EXPECT_NEAR(caster.getDisFromTarget(soldier), 100 * 100, 1);
  EXPECT_TRUE(caster.canBeAttack());
}

TEST_F(Abilities, RealMonstersUseTheirs) {
  CommonEnemy& monster = battle.appeared(avenger, {1500, 600});
  battle.strike(monster, 1);
  EXPECT_TRUE(all().empty());
  // Copied before the second strike, after which the monster may be gone.
  const Point place = monster.m_position;
  battle.strike(monster);
  ASSERT_EQ(all().size(), 1u);
  EXPECT_EQ(all()[0]->m_position, place);

  auto& boss = battle.appeared<BattleBossBase>(beast, {1500, 600});
  boss.initEliteFeture();
  boss.setFeatureSkills({{CRUSH_ATTACK_SKILL_ID, 1}, {regrowth, 1}, {haste, 1}});
  // Goes through the battle itself, since no skill was learned here that the fixture's runUntil
  // could update.
  EXPECT_TRUE(battle.runUntil([&] { return boss.m_bIsUseAttackSkill; }, 20));
  EXPECT_TRUE(boss.m_tBufferMgr.isExist(BUFF_CURE) && boss.m_tBufferMgr.isExist(BUFF_ADD_SPEED));
}

TEST_F(Abilities, TheirPicturesAreKnownBeforehand) {
  using Files = std::vector<std::string>;
  // Whole lists are compared, so an extra file or another order fails as well.
  EXPECT_EQ(SkillRes::of(timeBomb).image,
            (Files{"armatures/ani_item_bomb002.png", "armatures/ani_eskill_eskill001_1.png",
                   "image/battle/img_eskill_eskill001.png"}));
  EXPECT_EQ(SkillRes::of(hellFire).image, Files{"armatures/ani_bullet_bul026.png"});
  constexpr int nitrogenFreeze = 127;
  EXPECT_EQ(SkillRes::of(nitrogenFreeze).image, Files{"armatures/ani_rskill_rskill015_1.png"});
  EXPECT_EQ(SkillRes::of(999).image, Files{});
}
}  // namespace
