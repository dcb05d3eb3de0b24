/*
 * Tries the soldier's skills in a running battle and measures them by life lost, bullets made and
 * states left behind. A test builds a Drill from the skills and effects he has learnt: logInWith
 * writes them into the player's record, then TestWorld starts the battle from it. The test uses
 * skills by slot, lets game time pass and compares the result with the first-level row of the
 * skill's table. Battle state is global through world(), so each case in a loop gets a Drill of
 * its own.
 */
#include <gtest/gtest.h>

#include "Battle/Buffs/EffPoolManager.h"
#include "Battle/Bullets/BulletManage.h"
#include "Battle/Guns/Weapon.h"
#include "Battle/Loot/BattleLoot.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/Skills/BlackHole.h"
#include "Battle/Skills/Missile.h"
#include "Battle/Skills/RoleSkill.h"
#include "Global/State/BattleMode.h"
#include "server/DataFiles.h"
#include "tests/support/monsters.h"
#include "tests/support/player.h"

using namespace AllSkill;

namespace {
enum { frenzyDrug = 123, ionShield, quickStuff, spaceTransfer, nitrogenFreeze };
constexpr double attack = 1000;

PlayerSkillLevel rowOf(int id) { return SkillProcess::getSkillInfo(id, 1).value(); }
/// Of one hit on somebody without defence.
double damageOf(int id) { return attack * rowOf(id).Para1 / 100 + rowOf(id).Para2; }
// Measured against the maximum, so healing lowers it again.
double lostBy(const Actor& actor) { return actor.getPro(PRO_MAX_HP) - actor.getPro(PRO_HP); }

struct Learnt {
  std::vector<int> skills;                    // the active ones take the slots in this order
  std::map<EffectType, double> effects = {};  // those below 1 are fractions
};

// Runs inside the initializer of Drill's base, so the record is complete before the world reads
// it. The set-up is only passed through.
WorldSetUp logInWith(const Learnt& learnt, WorldSetUp setUp) {
  Random::seed(1);
  Record& player = logIn({{"nAttack", attack}, {"nHp", 10000}, {"nCrit", 0}, {"nAccurate", 0}});
  auto skills = list(), effects = list();
  // Slots are counted over the active skills only and start at 1; passive ones get index 0. With
  // storm, 9999 and ionShield the slots are 1, 2 and 3, even though 9999 has no row.
  for (int slot = 0; int id : learnt.skills) {
    const bool passive = id >= bulletRecovery && id <= moveLimit;
    skills->append(table({{"m_nSkillId", id},
                          {"m_nSkillType", passive ? rolePassiveSkill : roleActiveSkill},
                          {"m_nSkillIndex", passive ? 0 : ++slot},
                          {"m_nCurrLevel", 1}}));
  }
  // Fractions are stored in ten-thousandths and marked with value type 1: 0.2 becomes 2000 of type
  // 1, while 40 stays 40 of type 0. A share of 1 or more can't be expressed this way.
  for (auto [type, value] : learnt.effects)
    effects->append(table({{"m_nEffectType", int(type)},
                           {"m_nEffectValue", value < 1 ? value * 10000 : value},
                           {"m_nValueType", int(value < 1)}}));
  player.setIn("PlayerInfoBattle", "PlayerAllSkillList", skills);
  player.set("PlayerEffectPool", table({{"m_tEffectPoolList", effects}}));
  return setUp;
}

/// The soldier stands at 300, 300 and faces right.
struct Drill : TestWorld {
  explicit Drill(const Learnt& learnt, WorldSetUp setUp = {})
      : TestWorld(logInWith(learnt, std::move(setUp))) {
    run(0.2);
  }
  Role& me = role();

  /// One who outlasts the test.
  Actor& enemy(Point at, int kind = dummyMonster) {
    Actor& one = spawn(kind, at);
    MonsterWorld::toughen(one);
    // Without defence a hit takes exactly what damageOf works out.
    one.m_tPro.resetPro(PRO_DEF, 0);
    return one;
  }
  /// One who heeds beams and holes, and doesn't walk by himself.
  CommonEnemy& monster(Point at) {
    // The cast is unchecked, so the walker's template must make a CommonEnemy. The wait lets its
    // appearance finish first; after that it is put back on its spot, entered in the grid there
    // and stunned, so it stays where the test wants it.
    auto& one = static_cast<CommonEnemy&>(enemy(at, walker));
    runUntil([&] { return !one.m_armatureAppear; });
    one.setPosition(at);
    one.updateGrid();
    one.m_bIsStun = true;
    one.setState(ST_STAND);
    return one;
  }
  /// How many bullets of a row are made in that time.
  size_t countBullets(int bulletId, double seconds) {
    // Holding a Ref to each bullet keeps its address from being used again, so a later bullet
    // can't pass for one already counted. The condition returns false throughout, which makes
    // runUntil use up the whole time.
    std::vector<Ref<Bullet>> seen;
    runUntil(
        [&] {
          for (const Ref<Bullet>& bullet : world().bullets.getBulletList())
            if (bullet->m_nNpcTemplateId == bulletId && !std::ranges::count(seen, bullet))
              seen.push_back(bullet);
          return false;
        },
        seconds);
    return seen.size();
  }
  void hurtMe(double damage) {
    Actor& attacker = enemy({1800, 1200});
    // His defence is added to the attack so that the hit is worth the given damage after it is
    // subtracted.
    attacker.setPro(PRO_ATT, damage + me.getPro(PRO_DEF));
    attacker.setPro(PRO_CRI, 0);
    attacker.setPro(PRO_ACC, 0);
    attacker.hit(me);
  }
  const Actor* turret() const {
    const Actor* found = nullptr;
    // Gives null when no turret stands, and the last one visited if there were several.
    world().sprites.forEach<Actor>([&](Actor& one) { found = one.m_nNpcTemplateId == 219 ? &one : found; });
    return found;
  }
};

std::vector<std::string> withWallAt(size_t column) {
  // A cell is 40 wide, so column 11 begins at x = 440. The default row of 30 cells makes a map
  // 1200 wide, and 16 rows make it 640 high.
  std::string row(30, '.');
  row[column] = '#';
  return std::vector(16, row);
}
}  // namespace

// ---- all of them

TEST(Skills, EachRowOfTheSoldiersNamesAClass) {
  const Ref<Table> file = DataFiles::read("tables/skills.json");
  int rows = 0;
  for (const Value& row : file->get("rows").table().items()) {
    if (row["skillType"] != roleActiveSkill && row["skillType"] != rolePassiveSkill) continue;
    ++rows;
    EXPECT_TRUE(RoleSkill::Classes::has(row["ScpTableName"].toText())) << row["ScpTableName"].toText();
  }
  // Without a lower bound the test would pass on an empty table, as the loop would have nothing to
  // check.
  EXPECT_GE(rows, 27);
}

TEST(Skills, CoolDownOnTheClockOfTheBattle) {
  for (auto [mode, seconds] : {std::pair{BT_MODE_NORMAL, 12.0}, {BT_MODE_BIO, 32.0}}) {
    // The expected seconds already have the fifth taken off by EP_REDUCE_CD.
    Drill drill({{storm, 9999, ionShield}, {{EP_REDUCE_CD, 0.2}}}, {.mode = mode});
    EXPECT_FALSE(drill.me.useSkill(2)) << "it has no row";
    EXPECT_TRUE(drill.me.useSkill(1));
    EXPECT_FALSE(drill.me.useSkill(3)) << "not two at once";
    // The skill was used just before the pause, so a second later the full cool-down must still be
    // left.
    drill.controller().pause();
    drill.run(1);
    EXPECT_NEAR(drill.me.getSkillCDLeft(1), seconds, 1e-9);
    drill.controller().resume();
    drill.run(seconds - 0.1);
    EXPECT_FALSE(drill.me.useSkill(1));
    drill.run(0.2);
    EXPECT_TRUE(drill.me.useSkill(1));
  }
}

TEST(Skills, OnlyTheBlinkWorksForOneWhoIsHeld) {
  // Goes through the flags by pointer to member. The blink works under a stun or the pull of a
  // hole, but silence stops it as well.
  for (bool Actor::*held : {&Actor::m_bIsStun, &Actor::m_bAttractByBlackHole, &Actor::m_bIsSilent}) {
    Drill drill({{storm, spaceTransfer}});
    drill.me.*held = true;
    EXPECT_FALSE(drill.me.useSkill(1));
    EXPECT_EQ(drill.me.useSkill(2), held != &Actor::m_bIsSilent);
  }
}

TEST(Skills, AreUsedAutomaticallyOnATargetTwoSecondsApart) {
  Drill drill({{ionShield, quickStuff, frenzyDrug}});
  auto used = [&] {
    // A slot counts as used while it cools down, so the count is right only as long as no
    // cool-down ends during the test.
    return std::ranges::count_if(std::array{1, 2, 3},
                                 [&](int slot) { return drill.me.getSkillCDLeft(slot) > 0; });
  };
  drill.controller().m_nBattleType = BT_TYPE_AUTO;
  drill.me.setAutoBattle(true);
  // Three seconds without a target use nothing. With one in reach the first skill comes within 1.9
  // seconds and the second by 2.9.
  drill.run(3);
  EXPECT_EQ(used(), 0);
  drill.enemy({600, 300});
  drill.run(1.9);
  EXPECT_EQ(used(), 1);
  drill.run(1);
  EXPECT_EQ(used(), 2);
  // A third skill would be due in the next three seconds, but the end of the battle stops the
  // automatic use.
  drill.controller().battleEnd(BT_END_BATTLE_WIN);
  drill.run(3);
  EXPECT_EQ(used(), 2);
}

// ---- passive ones

TEST(PassiveSkills, RaiseGunSpeedAndHits) {
  // The inner block ends the plain soldier's world before the second one is built; only these two
  // numbers outlast it.
  double speed, fireRate;
  {
    Drill plain({});
    speed = plain.me.m_nMoveSpeed;
    fireRate = plain.me.m_tWeapon->m_nFireRate;
  }
  Drill drill({{speedUp, shotSpeedUp, strengAtt, extraCri, moveLimit, breakInvincible}});
  EXPECT_NEAR(drill.me.m_nMoveSpeed, speed * 1.03, 1e-9);
  EXPECT_NEAR(drill.me.m_tWeapon->m_nFireRate, fireRate * 1.03, 1e-9);
  constexpr int shotgun = 2;
  // The new gun must get its three percent from its own row, once, and not on top of the speed of
  // the gun before it.
  drill.me.changeGun({shotgun, "ani_gun_gun002"});
  const Weapon& found = *drill.me.gunInHand();
  EXPECT_NEAR(found.m_nFireRate, found.m_row.shootSpeed * 1.03, 1e-9);
  EXPECT_NEAR(drill.me.m_nMoveLimitRate, 0.05, 1e-9);

  // The same hit is passed twice on purpose: the second call must overwrite the 15 and the 1.1 of
  // the first, not add to them.
  AttInf hit;
  for (int kill = 0; kill < 3; ++kill) drill.controller().addKillCount();
  drill.me.addPassiveSkills(hit, drill.enemy({600, 300}));
  EXPECT_EQ(hit.nPassiveSkillAtt, 15);
  EXPECT_NEAR(hit.nPassiveSkillCritRate, 1.1, 1e-9);
  drill.run(3.2);
  // This enemy is 299 away instead of 300, and the critical rate is back at 1.
  drill.me.addPassiveSkills(hit, drill.enemy({599, 300}));
  EXPECT_EQ(hit.nPassiveSkillAtt, 0) << "the streak is over";
  EXPECT_EQ(hit.nPassiveSkillCritRate, 1);
}

TEST(PassiveSkills, LifeReturnsOnceASecondUntilItIsOverHalf) {
  Drill drill({{bloodReturn}});
  drill.run(1);
  // Half of his life is 5000. It returns ten at a time: 4975, 4985, 4995, then 5005, which is over
  // half, so the remaining seconds add nothing.
  drill.me.setPro(PRO_HP, 4975);
  drill.run(1.5);
  EXPECT_EQ(drill.me.getPro(PRO_HP), 4995);
  drill.run(4);
  EXPECT_EQ(drill.me.getPro(PRO_HP), 5005);
}

TEST(PassiveSkills, HomingBulletsAndIceRaysLeaveOnlyWhileHeShoots) {
  std::vector<std::string> plan(16, std::string(24, '.'));
  plan[7] = std::string(24, '#');  // just above him
  for (auto [skill, bullet, in8Seconds] : {std::tuple{traceBullet, 10056, 3u}, {iceRay, 10057, 2u}}) {
    // The soldier stands at 319, one below the wall that starts at 320, so his bullets have to
    // leave right under its edge.
    Drill drill({{skill}}, {.plan = plan, .soldierAt = {300, 319}});
    Actor& target = drill.enemy({700, 319});
    drill.me.m_tWeapon->m_bIsReduceBullet = false;
    EXPECT_EQ(drill.countBullets(bullet, 2), 0);
    drill.me.attack();
    EXPECT_EQ(drill.countBullets(bullet, 1.5), 1);
    EXPECT_EQ(target.m_tBufferMgr.isExist(BUFF_REDUCE_SPEED), skill == iceRay);
    // The 1 is the bullet of the first 1.5 seconds. Each call of countBullets starts with an empty
    // list, so the sum holds only if that bullet is gone by now.
    EXPECT_EQ(1 + drill.countBullets(bullet, 6.5), in8Seconds);
  }
}

// ---- on himself

TEST(SelfSkills, TheDrugLastsLongerTheLessLifeIsLeft) {
  // With 7000 of 10000 lost the drug lasts 3.5 seconds longer, which is half a second for each
  // tenth of his life.
  for (auto [life, seconds] : {std::pair{10000, 5.0}, {3000, 8.5}}) {
    Drill drill({{frenzyDrug}});
    drill.me.setPro(PRO_HP, life);
    drill.me.useSkill(1);
    drill.run(seconds - 0.2);
    EXPECT_TRUE(drill.me.m_tBufferMgr.isExist(BUFF_WILD));
    drill.run(0.4);
    EXPECT_FALSE(drill.me.m_tBufferMgr.isExist(BUFF_WILD));
  }
}

TEST(SelfSkills, TheShieldEndsWhenSpentOrWithItsTime) {
  Drill drill({{ionShield}});
  // The children of his body are counted to prove that the picture of the shield is taken down
  // too.
  const size_t bare = drill.me.m_element->getChildren().size();
  drill.me.useSkill(1);
  drill.hurtMe(1500);
  EXPECT_TRUE(drill.me.isAbsorb()) << "it takes 1700";
  // After 1500 the shield has 200 left. This hit of 300 breaks it, and the 100 beyond it are not
  // taken from his life.
  drill.hurtMe(300);
  EXPECT_FALSE(drill.me.isAbsorb());
  EXPECT_EQ(lostBy(drill.me), 0);
  drill.run(2);
  EXPECT_EQ(drill.me.m_element->getChildren().size(), bare);

  // Lets the cool-down pass, so that a second shield can run out by time: it holds at 4.9 seconds
  // and is gone at 5.1.
  drill.run(24);
  drill.me.useSkill(1);
  drill.run(4.9);
  EXPECT_TRUE(drill.me.isAbsorb());
  drill.run(0.2);
  EXPECT_FALSE(drill.me.isAbsorb());
}

TEST(SelfSkills, SuppliesFillTheMagazineAndHealByTheAttackOfTheMoment) {
  Drill drill({{quickStuff}});
  Weapon& gun = *drill.me.m_tWeapon;
  gun.updateBulletNum(-5);
  drill.me.setPro(PRO_HP, 100);
  // Set after the log-in, so the heal must read the attack of the moment: 2400 is 1.2 times 2000,
  // where the 1000 of the log-in would give 1200. The last 100 is the fixed part, and the sum
  // stays below his maximum.
  drill.me.setPro(PRO_ATT, 2000);
  drill.me.useSkill(1);
  EXPECT_EQ(gun.m_nCurBulletNum, gun.m_nBulletNumMax);
  EXPECT_EQ(drill.me.getPro(PRO_HP), 100 + 2400 + 100);
}

TEST(SelfSkills, TheBlinkFreesHimAndStopsAtWalls) {
  // A free blink goes 300 ahead, from 300 to 600. The wall in column 11 begins at 440 and stops
  // him at 439; the one in column 25 begins at 1000 and is out of reach.
  for (auto [wall, x] : {std::pair{25, 600}, {11, 439}}) {
    Drill drill({{spaceTransfer}}, {.plan = withWallAt(wall)});
    BuffFactory::createBuff(drill.me, BUFF_STUN);
    ASSERT_TRUE(drill.me.useSkill(1));
    EXPECT_NEAR(drill.me.m_position.x, x, 1e-6);
    // The stun made above is gone at once, and new control can't take hold for two seconds more.
    EXPECT_TRUE(drill.me.canUpdate());
    drill.run(1.9);
    EXPECT_TRUE(drill.me.m_bImmuneControl);
    drill.run(0.2);
    EXPECT_FALSE(drill.me.m_bImmuneControl);
  }
}

TEST(SelfSkills, TheBlinkNeverLeavesHimOutOfSight) {
  Drill drill({{spaceTransfer}});
  // Only the position is changed and the camera is not moved along, so a full blink to 1200 could
  // carry him out of the view.
  drill.me.setPosition({900, 300});
  drill.me.useSkill(1);
  EXPECT_TRUE(world().camera.isSpriteInCamera(drill.me.m_position));
}

TEST(NitrogenFreeze, FreezesAllInItsCircleEvenTheImmune) {
  Drill drill({{nitrogenFreeze}});
  // The first is 260 away. The second is 200 off on both axes, about 283 in a straight line, so it
  // would lie within a square of that reach but is outside the circle.
  Actor &near = drill.enemy({560, 300}), &inTheCorner = drill.enemy({500, 500});
  near.m_bImmuneControl = true;
  drill.frame();
  drill.me.useSkill(1);
  EXPECT_NEAR(lostBy(near), damageOf(nitrogenFreeze), 1);
  EXPECT_TRUE(near.m_bIsStun);
  EXPECT_EQ(lostBy(inTheCorner), 0);
  // The freezing was set for this one attack only; if it stayed in his attack data, his next shots
  // would freeze as well.
  EXPECT_EQ(drill.me.getAttInf().nBuffType, 0) << "his other hits are as before";
}

// ---- the missile

TEST(Storm, BlastsAroundTheNearestMonsterInViewOverAnyWall) {
  // Column 15 is a wall from 600 to 640, between him and the targets.
  Drill drill({{storm}, {{EP_ADD_MISSILE_HURT, 40}}}, {.plan = withWallAt(15)});
  Actor &nearest = drill.enemy({700, 300}), &beside = drill.enemy({850, 300}),
        &beyond = drill.enemy({1050, 300});
  // The crate is only 100 away and the nearest monster 400, yet the monster is chosen: props come
  // second.
  Actor& crate = drill.enemy({200, 300}, dummyCrate);
  drill.me.useSkill(1);
  EXPECT_EQ(drill.countBullets(10051, 0.1), 0);
  EXPECT_EQ(drill.countBullets(10051, 2), 1);
  // The 40 of the effect is added as it is. The one 150 further on loses just as much, and the one
  // 350 further on nothing.
  EXPECT_NEAR(lostBy(nearest), damageOf(storm) + 40, 1);
  EXPECT_EQ(lostBy(beside), lostBy(nearest));
  EXPECT_EQ(lostBy(beyond) + lostBy(crate), 0);
  EXPECT_TRUE(world().bullets.getBulletList().empty());
}

TEST(Storm, FallsOnAPropOrElseAheadOfHim) {
  for (bool hasCrate : {true, false}) {
    Drill drill({{storm}});
    drill.enemy({1250, 300});  // out of sight
    if (hasCrate) drill.enemy({300, 500}, dummyCrate);
    drill.me.useSkill(1);
    drill.run(0.3);
    // The Ref keeps the missile alive after it leaves the list, so its last position can be read.
    // Without a crate that is 200 ahead of him.
    const Ref<Bullet> missile = world().bullets.getBulletList().at(0);
    drill.runUntil([&] { return missile->isDying(); });
    EXPECT_EQ(missile->m_position, (hasCrate ? Point{300, 500} : Point{500, 300}));
  }
}

TEST(Storm, KillsAllInTheFirstBattle) {
  Drill drill({{storm}});
  drill.controller().m_bNewTeaching = true;
  // Weak, because this monster is to be destroyed, and a plain reference would dangle. It stands
  // more than 580 from the other one.
  const Weak<Actor> far = &drill.enemy({900, 600});
  drill.enemy({400, 300});
  drill.me.useSkill(1);
  drill.run(2);
  EXPECT_FALSE(far);
}

TEST(Storm, TheBombOfACriticalHitIsAPlainHit) {
  Drill drill({{}, {{EP_HURT_TO_HP, 0.5}}});
  Actor& target = drill.enemy({700, 300});
  drill.me.pickAddAttackBuff();
  // He must have lost life first, or healing would not show. Half of the 1000 dealt would bring
  // back 500.
  drill.me.changePro(PRO_HP, -1000);
  Missile::dropCritBomb(drill.me);
  drill.run(2.5);
  EXPECT_NEAR(lostBy(target), attack, 1);
  EXPECT_EQ(lostBy(drill.me), 1000) << "only his gun draws life";
}

// ---- the black hole

TEST(BlackHole, OpensAtTheEndOfItsRangeAtAWallOrAtAnEnemy) {
  // Each row gives the column of the wall, the x of an enemy or 0 for none, and the bounds for the
  // hole. In column 29 the wall is out of range; column 12 begins at 480 and column 8 at 320, just
  // in front of him. The enemy at 600 makes the hole open before it gets there.
  for (auto [wall, enemyAt, least, most] :
       {std::tuple{29, 0, 650, 730}, {12, 0, 479, 480}, {8, 0, 320, 360}, {29, 600, 480, 550}}) {
    Drill drill({{blackHole}}, {.plan = withWallAt(wall)});
    if (enemyAt) drill.enemy({double(enemyAt), 300});
    drill.me.useSkill(1);
    ASSERT_TRUE(drill.runUntil([&] { return BlackHole::openOf(&drill.me); }, 1));
    EXPECT_GE(drill.me.m_tBlackHole->m_position.x, least);
    EXPECT_LE(drill.me.m_tBlackHole->m_position.x, most);
  }
}

TEST(BlackHole, CollectsCoinsInTheDodgeModeOnly) {
  for (int mode : {BT_MODE_ROLL, BT_MODE_ELITE}) {
    Drill drill({{blackHole}}, {.mode = mode});
    auto& coin = drill.spawn<BattleLoot>(BattleLoot::TEMPLATE, {900, 550});
    // Seven of item 3, which is the entry read from the picked-up items below.
    coin.setData({LootKind::Coin, 1, 7, 3});
    coin.land();
    drill.me.useSkill(1);
    drill.run(4);
    EXPECT_EQ(drill.controller().m_tPickUpItem[3], mode == BT_MODE_ROLL ? 7 : 0);
  }
}

TEST(BlackHole, BlastsEachSecondAndAtItsEnd) {
  // One blast at the opening, one for each full second and one at the end: 1 + 5 + 1 = 7 in 5.5
  // seconds, 1 + 1 + 1 = 3 in 1.8.
  for (auto [mode, seconds, blasts] : {std::tuple{BT_MODE_NORMAL, 5.5, 7}, {BT_MODE_ARENA, 1.8, 3}}) {
    Drill drill({{blackHole}, {{EP_ADD_BLACKHOLE_TIME, 1.5}}}, {.mode = mode});
    Actor& target = drill.enemy({500, 300});
    drill.me.useSkill(1);
    drill.runUntil([&] { return BlackHole::openOf(&drill.me); });
    const double opened = world().clock;
    drill.frame();
    // Serves as the unit, so that dividing the total loss by it gives the number of blasts.
    const double first = lostBy(target);
    drill.runUntil([&] { return !drill.me.m_tBlackHole; });
    EXPECT_NEAR(world().clock - opened, seconds, 0.05);
    EXPECT_EQ(std::lround(lostBy(target) / first), blasts);
  }
}

TEST(BlackHole, PullsThoseNearItAndElitesOnlyWhenUpgraded) {
  for (bool upgraded : {false, true}) {
    // Without the upgrade another skill fills the second place, so both cases differ only in what
    // it does.
    Drill drill({{blackHole, upgraded ? attractBoss : fireUp}});
    CommonEnemy &near = drill.monster({800, 400}), &elite = drill.monster({800, 600});
    CommonEnemy& far = drill.monster({1300, 300});
    elite.m_bIsElite = true;
    drill.me.useSkill(1);
    drill.run(4);
    EXPECT_LT(BattleUtil::distance(near.m_position, drill.me.m_tBlackHole->m_position), 75);
    EXPECT_EQ(elite.m_bAttractByBlackHole, upgraded);
    EXPECT_FALSE(far.m_bAttractByBlackHole);

    drill.runUntil([&] { return !drill.me.m_tBlackHole; });
    // The monsters let go in their own update, one frame after the hole is gone, and must not keep
    // the speed of the pull.
    drill.frame();
    EXPECT_FALSE(near.m_bAttractByBlackHole);
    EXPECT_EQ(near.m_tMoveCtrl.getSpeed(), 0);
  }
}

// ---- the laser cannon

TEST(Laser, HoldsItsHolderAndBurnsWhomItHasTouched) {
  Drill drill({{laser, ionShield}});
  CommonEnemy &touched = drill.monster({600, 300}), &aside = drill.monster({600, 600});
  CommonEnemy& immune = drill.monster({800, 300});
  immune.m_bImmuneControl = true;
  drill.me.useSkill(1);
  drill.run(0.3);
  // Taken out of the beam after 0.3 seconds, it still has to suffer all five hits: once touched,
  // it burns until the laser ends.
  touched.setPosition({600, 700});
  // Neither walking nor another skill may work while he holds the beam; his position is compared
  // at the end.
  drill.me.move(1);
  EXPECT_FALSE(drill.me.useSkill(2));
  drill.run(0.3);
  EXPECT_TRUE(touched.m_bAttackByLaser);

  ASSERT_TRUE(drill.runUntil([&] { return !drill.me.m_tLaser; }, 0.8));
  drill.frame();
  EXPECT_EQ(drill.me.m_position, (Point{300, 300}));
  EXPECT_EQ(drill.me.m_nState, ST_STAND);
  EXPECT_FALSE(touched.m_bAttackByLaser);
  EXPECT_EQ(std::lround(lostBy(touched) / damageOf(laser)), 5);
  // One stands beside the beam, the other right in it but immune to control, and both keep all
  // their life.
  EXPECT_EQ(lostBy(aside) + lostBy(immune), 0);
}

TEST(Laser, BreaksInvincibilityOnlyWhenUpgraded) {
  for (bool upgraded : {false, true}) {
    Drill drill({{laser, upgraded ? breakInvincible : fireUp}});
    CommonEnemy& target = drill.monster({600, 300});
    // The laser does nothing to an invincible target by default. The upgrade lets it through and
    // adds the second parameter of its own row.
    BuffFactory::createBuff(target, BUFF_UNBEATABLE);
    drill.me.useSkill(1);
    drill.run(0.1);
    EXPECT_NEAR(lostBy(target), upgraded ? damageOf(laser) + rowOf(breakInvincible).Para2 : 0, 1);
  }
}

TEST(Laser, WearsPropsDown) {
  Drill drill({{laser}});
  // Made with spawn instead of enemy, so it isn't toughened and can really break. It may already
  // be freed, hence the Weak.
  const Weak<Actor> crate = &drill.spawn(201, {600, 300});
  drill.me.useSkill(1);
  drill.run(1.2);
  EXPECT_TRUE(!crate || crate->isDying());
}

TEST(Skills, BeamAndHoleLetGoWhenTheBattleClearsItsBullets) {
  Drill drill({{blackHole, laser}});
  drill.me.useSkill(1);
  drill.run(1);
  ASSERT_TRUE(drill.me.useSkill(2));
  // Hole and laser both live among the bullets. When these are cleared at once, his pointers must
  // be empty and he must stand again.
  world().bullets.killAll();
  EXPECT_FALSE(drill.me.m_tBlackHole || drill.me.m_tLaser);
  EXPECT_EQ(drill.me.m_nState, ST_STAND);
}

// ---- the turret

TEST(Pulse, FiresThirteenVolleysAndGoes) {
  // The cool-down is cut by nine tenths so that it is over before the turret goes; what refuses
  // the second use is then the turret still standing.
  Drill drill({{pulse}, {{EP_REDUCE_CD, 0.9}}});
  Actor& target = drill.enemy({600, 300});
  for (int life = 0; life < 2; ++life) {
    ASSERT_TRUE(drill.me.useSkill(1));
    EXPECT_EQ(drill.turret()->m_position, (Point{400, 300}));
    // Thirteen volleys of twelve bullets, 156 in all, within 10.9 seconds.
    EXPECT_EQ(drill.countBullets(10055, 10.9), 13 * 12);
    EXPECT_FALSE(drill.me.useSkill(1)) << "one at a time";
    drill.run(1);
    EXPECT_FALSE(drill.turret());
  }
  // Two lives make 26 volleys, and at least one bullet of each must hit. The 26 taken off allows
  // for rounding by one a hit.
  EXPECT_GE(lostBy(target), 26 * damageOf(pulse) - 26);
}

TEST(Pulse, StandsAtHisFeetWhereThereIsNoRoomAndStrengthensHimNearIt) {
  // Column 10 begins at 400, just where the turret would stand, 100 ahead of him.
  Drill drill({{pulse, attUpByPule}}, {.plan = withWallAt(10)});
  drill.me.useSkill(1);
  EXPECT_EQ(drill.turret()->m_position, drill.me.m_position);
  drill.run(1);
  EXPECT_GT(drill.me.getPro(PRO_ATT), attack);
  // This is 201 from the turret at 300; within three seconds his attack is back to the plain
  // value.
  drill.me.setPosition({99, 300});
  drill.run(3);
  EXPECT_EQ(drill.me.getPro(PRO_ATT), attack);
}

TEST(Skills, HoleAndTurretReachABossBesideHimCloseBelowAWallAndAtTheMapsEdges) {
  std::vector<std::string> plan(16, std::string(30, '.'));
  plan[7] = std::string(30, '#');  // from 320 to 360
  for (int skill : {blackHole, pulse})
    for (double y : {0, 290, 319, 361, 600, 640}) {
      Drill drill({{skill}}, {.plan = plan, .soldierAt = {500, y}});
      Actor& boss = drill.enemy({830, y});
      drill.frame();
      drill.me.useSkill(1);
      drill.run(3);
      EXPECT_GT(lostBy(boss), 0) << "skill " << skill << " at " << y;
    }
}
