/*
 * Fires bullets on a shooting range and checks their flight, hits, rebounds, splitting and end. A
 * test first changes range.row, the row behind the test bullet, then fires, runs frames until
 * something happens, and counts hits on its targets. The row must be set before the shot, since it
 * decides the class and the behaviour of the bullet. A bullet that bursts passes through ST_DIE,
 * while kinds without a burst go straight to ST_DEAD. The later tests take the special kinds in
 * turn and check the rows of the game itself.
 */
#include "tests/support/bullets.h"

#include "core/registry.h"
#include "platform/ui/armaturedata.h"

namespace {
/// A wall from x = 600 to 640, a low one at 400.
WorldSetUp walled() {
  // Each character is a cell 40 wide: '=' is the eleventh, at 10 * 40 = 400, and '#' the
  // sixteenth, at 15 * 40 = 600. The soldier stands aside at the lower left.
  return {.plan = std::vector<std::string>(20, "          =    #              "), .soldierAt = {100, 700}};
}
// The value handed to fire() that makes a bullet split into three.
constexpr int fanOfThree = 2;

TEST(Bullet, FliesItsRangeBurstsAtItsTipAndLeavesItsBodyToTheNext) {
  ShootingRange range;
  Ref<Bullet> bullet = range.fire({100, 600}, 0);
  // Kept only to be compared: the next bullet must get this same element back.
  const HXUIElement* body = bullet->m_element.get();
  ASSERT_TRUE(range.runUntilBurst(bullet));
  EXPECT_NEAR(bullet->m_position.x, 600 + bullet->m_colSize.w, 11);
  // Animation 1 is the burst and 0 the flight.
  EXPECT_EQ(bullet->m_armature->getPlayingIndex(), 1);
  ASSERT_TRUE(range.runUntil([&] { return range.bullets().empty(); }));
  EXPECT_FALSE(body->getVisible());

  range.frame();
  bullet = range.fire({100, 600}, 90);
  // A reused body still carries the marks of its last use, so visibility, animation and anchor
  // must all be set afresh.
  EXPECT_EQ(bullet->m_element.get(), body);
  EXPECT_TRUE(body->getVisible());
  EXPECT_EQ(bullet->m_armature->getPlayingIndex(), 0);
  EXPECT_EQ(bullet->m_armature->getAnchorPoint(), (Point{0, 0.5}));
}

TEST(Bullet, RowsThatNameNoBulletMakeNone) {
  ShootingRange range;
  EXPECT_FALSE(world().bullets.createBullet(19999, {}));
  for (const char* name : {"Nonsense", "LaserEmitter"}) {
    // A row may exist and still name something that is no bullet; the answer must then be null.
    range.row.scpTable = name;
    EXPECT_FALSE(world().bullets.createBullet(range.testBullet, {})) << name;
  }
}

TEST(Bullet, APlainOneHitsOneTargetAPiercingOneEachOnce) {
  for (bool pierces : {false, true}) {
    ShootingRange range;
    range.row.isPenetrate = pierces;
    // Two targets on one spot are touched in the same frame. A plain bullet must choose one, and a
    // piercing one must not hit either again while it passes through.
    Actor &first = range.target({400, 600}), &twin = range.target({400, 600}),
          &aside = range.target({400, 800});
    range.fire({100, 600}, 0);
    range.run(3);
    EXPECT_EQ(range.hitsOn(first) + range.hitsOn(twin), pierces ? 2 : 1);
    EXPECT_EQ(range.hitsOn(aside), 0);
  }
}

TEST(Bullet, TheBlastSparesTheOneItHit) {
  ShootingRange range;
  range.row.blastRage = 150;
  // The near one is 50 across and 140 down from the target hit, about 149 away and just within the
  // 150. The target hit itself must not be hurt again by the blast.
  Actor &hit = range.target({400, 600}), &near = range.target({450, 740}), &far = range.target({700, 600});
  range.runUntilBurst(range.fire({100, 600}, 0));
  EXPECT_EQ(range.hitsOn(hit), 1);
  EXPECT_EQ(range.hitsOn(near), 1);
  EXPECT_EQ(range.hitsOn(far), 0);
}

TEST(Bullet, MonstersHitOnlyTheSoldierAndSpendTheirShotOnOneWhoCantBeHit) {
  ShootingRange range;
  Actor &between = range.target({500, 320}), &soldier = range.soldier();
  // So much life keeps the soldier standing after the hit; the maximum is raised first, then the
  // life.
  soldier.m_tPro.resetPro(PRO_MAX_HP, 1e6);
  soldier.m_tPro.resetPro(PRO_HP, 1e6);
  range.runUntilBurst(range.fire({700, 320}, 180, CAMP_MONSTER));
  EXPECT_EQ(range.hitsOn(between), 0);
  const double left = soldier.getPro(PRO_HP);
  EXPECT_LT(left, 1e6);

  // A soldier who is still appearing takes no damage, but the bullet that touches him is used up
  // all the same.
  soldier.m_nState = ST_APPEAR;
  EXPECT_TRUE(range.fire(soldier.m_position, 0, CAMP_MONSTER)->isDying());
  EXPECT_EQ(soldier.getPro(PRO_HP), left);
}

TEST(Bullet, ReboundsToTheFarthestMonsterNearbyOrElseTurnsAway) {
  ShootingRange range;
  range.row.reboundNum = 2;
  // Long enough for the whole way past three targets, so that the range does not end the flight
  // first.
  range.row.shootRange = 1500;
  Actor &first = range.target({400, 400}), &between = range.target({380, 600}),
        &farthest = range.target({380, 820});
  Ref<Bullet> bullet = range.fire({100, 400}, 0);
  ASSERT_TRUE(range.runUntil([&] { return range.hitsOn(first) == 1; }));
  const double heading = range.headingOf(*bullet);
  ASSERT_TRUE(range.runUntil([&] { return range.hitsOn(between) == 1; }));
  // The one in between is hit in passing and does not turn the bullet, which was already heading
  // for the farthest.
  EXPECT_EQ(range.headingOf(*bullet), heading);
  ASSERT_TRUE(range.runUntil([&] { return range.hitsOn(farthest) == 1; }));
  // With no further monster to go to, it turns by 120 degrees. The remainder brings the difference
  // into -180 to 180, so crossing a full circle does no harm.
  EXPECT_NEAR(std::remainder(range.headingOf(*bullet) - heading, 360), 120, 1e-6);
}

TEST(Bullet, AWallMirrorsItAndThatIsNoReasonToSplitLater) {
  ShootingRange range(walled());
  range.row.reboundNum = 1;
  Actor& target = range.target({300, 500});
  Ref<Bullet> bullet = range.fire({430, 230}, 30, CAMP_ROLE, fanOfThree);
  ASSERT_TRUE(range.runUntil([&] { return range.headingOf(*bullet) > 90; }));
  // An upright wall mirrors the heading: 180 - 30 = 150. That path leads back over the low wall to
  // the target.
  EXPECT_NEAR(range.headingOf(*bullet), 150, 1e-6);
  ASSERT_TRUE(range.runUntilBurst(bullet));
  EXPECT_EQ(range.hitsOn(target), 1);
  // Only the bullet itself is left. The rebound used up the wall, and a bullet that has hit
  // someone does not split at the end of its range.
  EXPECT_EQ(range.bullets().size(), 1u);
}

TEST(Bullet, SplitsAtAWallOrWithoutAHit) {
  struct Case {
    const char* kind;
    double from;
    bool hits;
    size_t fragments;
  };
  // From 50 the range of 500 ends at about 550, before the wall at 600; from 200 the wall comes
  // first. A plain bullet splits at the wall even after a hit, but at the end of its range only
  // without one. A SplitBullet that has hit never splits here, and a FireBullet does not split at
  // all.
  for (auto [kind, from, hits, fragments] : {Case{"Bullet", 50, false, 3},
                                             {"Bullet", 50, true, 0},
                                             {"Bullet", 200, true, 3},
                                             {"SplitBullet", 200, false, 12},
                                             {"SplitBullet", 200, true, 0},
                                             {"FireBullet", 50, false, 0}}) {
    ShootingRange range(walled());
    range.row.scpTable = kind;
    range.row.isPenetrate = true;
    if (hits) range.target({350, 300});
    Ref<Bullet> bullet = range.fire({from, 300}, 0, CAMP_ROLE, fanOfThree);
    ASSERT_TRUE(range.runUntilBurst(bullet));
    // A bursting bullet stays in the list while in ST_DIE and must not be counted among its
    // fragments.
    EXPECT_EQ(range.bullets().size() - (bullet->m_nState == ST_DIE), fragments) << kind << " from " << from;
  }
}

TEST(Bullet, VanishesAtTheEdgeOfTheMapAndWhenFiredFromBeyondIt) {
  ShootingRange range;
  range.row.reboundNum = 3;
  // The edge is no wall: the first leaves although it has three rebounds to spend. The second
  // starts outside, ends at once and must leave no fragments.
  Ref<Bullet> leaving = range.fire({50, 600}, 180),
              outside = range.fire({-50, 600}, 0, CAMP_ROLE, fanOfThree);
  EXPECT_EQ(outside->m_nState, ST_DIE);
  ASSERT_TRUE(range.runUntilBurst(leaving));
  EXPECT_TRUE(range.bullets().empty());
}

TEST(Bullet, GrowsOnlyToTheEyeAndStandsStillOnceItHasBurst) {
  ShootingRange range;
  range.row.scale = 0.5;
  Ref<Bullet> bullet = range.fire({100, 600}, 0);
  // Keeps the speed changing, so that a burst which failed to stop the motion would show.
  bullet->m_tMoveCtrl.setAccelerate(20, 0);
  const Size size = bullet->m_colSize;
  range.run(1);
  // The row's scale is growth per second: 1 + 0.5 * 1 = 1.5. The size used for hits stays as it
  // was.
  EXPECT_NEAR(bullet->m_element->getScaleX(), 1.5, 1e-6);
  EXPECT_EQ(bullet->m_colSize, size);
  range.runUntilBurst(bullet);
  const Point burst = bullet->m_position;
  range.run(0.2);
  EXPECT_EQ(bullet->m_position, burst);
}

TEST(Bullet, NoneOutlastsTheBattle) {
  ShootingRange range;
  range.fire({100, 600}, 0, CAMP_ROLE, fanOfThree);
  // These would split if they ended without a hit, but killing them all must leave no fragments
  // behind.
  world().bullets.killAll();
  range.run(0.6);
  EXPECT_TRUE(range.bullets().empty());
}

// ---- kinds

TEST(BulletKinds, APatchBurnsThoseInItOnceASecondForFiveSeconds) {
  ShootingRange range;
  range.row.scpTable = "BurningBullet";
  range.row.blastRage = 100;
  // One stands 80 from the patch, within its 100, the other 150 away.
  Actor &inside = range.target({880, 600}), &outside = range.target({950, 600});
  Ref<Bullet> patch = range.fire({800, inside.m_position.y}, 0);
  range.run(4.9);
  EXPECT_EQ(patch->m_position.x, 800);
  range.run(0.3);
  // Gone between 4.9 and 5.2 seconds, after one hit for each of its five seconds.
  EXPECT_EQ(patch->m_nState, ST_DEAD);
  EXPECT_EQ(range.hitsOn(inside), 5);
  EXPECT_EQ(range.hitsOn(outside), 0);
}

TEST(BulletKinds, ABoomerangComesBackWithoutABurst) {
  ShootingRange range;
  range.row.scpTable = "ConvolutionBullet";
  Ref<Bullet> blade = range.fire({500, 600}, 0);
  double farthest = 0;
  ASSERT_TRUE(range.runUntil([&] {
    // Noted on every check, since the turning point is over by the time the blade ends.
    farthest = std::max(farthest, blade->m_position.x);
    return blade->isDying();
  }));
  // ST_DEAD without ST_DIE before it in the end: the blade simply goes when it is back near 500,
  // having turned about 100 further out.
  EXPECT_EQ(blade->m_nState, ST_DEAD);
  EXPECT_NEAR(farthest, 605, 6);
  EXPECT_NEAR(blade->m_position.x, 500, 20);
}

TEST(BulletKinds, AFlamePassesWallsAndJustGoesOut) {
  ShootingRange range(walled());
  range.row.scpTable = "FireBullet";
  Ref<Bullet> flame = range.fire({300, 300}, 0);
  ASSERT_TRUE(range.runUntilBurst(flame));
  EXPECT_EQ(flame->m_nState, ST_DEAD);
  // Both walls lie on the way from 300, yet it covers its full range of 500.
  EXPECT_NEAR(flame->m_position.x, 805, 6);
}

TEST(BulletKinds, ASpineStandsUntilItsAnimationEndsAlsoAfterAHit) {
  ShootingRange range;
  range.row.scpTable = "SpineBullet";
  range.row.armature = "ani_bullet_spine";
  Actor& target = range.target({800, 600});
  // Fired at 45 degrees, but neither place nor rotation follows the heading. Touching the target
  // does not cut its animation short.
  Ref<Bullet> spine = range.fire({790, 600}, 45);
  range.run(0.3);
  EXPECT_EQ(spine->m_position, (Point{790, 600}));
  EXPECT_EQ(spine->m_element->getRotation(), 0);
  EXPECT_TRUE(spine->m_element->getVisible());
  range.run(0.5);
  EXPECT_EQ(spine->m_nState, ST_DEAD);
  EXPECT_EQ(range.hitsOn(target), 1);
}

TEST(BulletKinds, AnInstantBlastHitsNobodyTwice) {
  ShootingRange range;
  range.row.scpTable = "TargetBullet";
  range.row.isPenetrate = true;
  range.row.blastRage = 150;
  // Both are within reach of the blast, and one is also right under the bullet; each may be hurt
  // only once.
  Actor &under = range.target({800, 600}), &near = range.target({950, 600});
  range.fire({800, 600}, 0);
  range.frame();
  EXPECT_EQ(range.hitsOn(under), 1);
  EXPECT_EQ(range.hitsOn(near), 1);
}

TEST(BulletKinds, AHomingOneTurnsTheShortWayAndTakesASecondTargetButNoThird) {
  ShootingRange range;
  range.row.scpTable = "PetTraceBullet";
  Actor &first = range.target({900, 700}), &second = range.target({1000, 300}),
        &third = range.target({1100, 700});
  Ref<Bullet> missile = range.fire({300, 600}, -30);
  ASSERT_TRUE(range.runUntil([&] { return range.headingOf(*missile) > -29; }));
  // The first target lies at about 9 degrees, so the short way is upwards in number, and the first
  // step of 9 gives -30 + 9 = -21.
  EXPECT_NEAR(range.headingOf(*missile), -21, 1e-6);
  EXPECT_EQ(missile->m_tTarget.get(), &first);
  first.setState(ST_DEAD);
  range.run(0.3);
  EXPECT_EQ(missile->m_tTarget.get(), &second);
  EXPECT_GT(missile->m_tMoveCtrl.getSpeed(), 350);
  // The second target was its last: with that one gone too, the missile flies on to its end and
  // leaves the third alone.
  second.setState(ST_DEAD);
  range.run(2.9);
  EXPECT_TRUE(missile->isDying());
  EXPECT_EQ(range.hitsOn(third), 0);
}

TEST(BulletKinds, AMonstersHomingOneFindsTheSoldier) {
  ShootingRange range;
  range.row.scpTable = "TraceBullet";
  // Fired at a right angle to the way to the soldier, so a hit proves that it steered.
  Ref<Bullet> missile = range.fire({700, 500}, 90, CAMP_MONSTER);
  ASSERT_TRUE(range.runUntilBurst(missile));
  EXPECT_TRUE(missile->m_bHitEnemy);
}

TEST(BulletKinds, EachRowNamesAClassOfBulletsAndAnArmature) {
  TestWorld battle;
  for (int id = 10000; id < 11000; ++id) {
    const BulletRow* row = BattleUtil::bullet(id);
    if (!row) continue;
    // The factory makes sprites of other kinds as well, so the cast is what shows that the class
    // is a bullet. Numbers without a row are skipped.
    EXPECT_TRUE(dynamic_cast<Bullet*>(Factory<GameSprite>::create(row->scpTable).get())) << row->scpTable;
    EXPECT_TRUE(findArmatureData(row->armature)) << row->armature;
  }
}

TEST(Bullets, AGrownOneBurstsAtItsOwnSize) {
  ShootingRange range;
  range.row.scale = 1;
  const Ref<Bullet> bullet = range.fire({600, 600}, 0);
  range.run(1);
  EXPECT_NEAR(bullet->m_element->getScaleX(), 2, 0.1);
  ASSERT_TRUE(range.runUntilBurst(bullet));
  range.frame();
  // The growth belongs to the flight; the burst animation must be shown at its plain size again.
  EXPECT_EQ(bullet->m_element->getScaleX(), 1);
}

TEST(Bullets, ASpineStandsUnlessItsRowSaysOtherwise) {
  constexpr int spine = 10005;
  ShootingRange range;
  for (auto [cycleCount, stands] : {std::pair{-1, true}, {1, true}, {0, false}}) {
    // Changes the game's own row, which createBullet reads, so each round sets it before making
    // its bullet.
    const_cast<BulletRow&>(*BattleUtil::bullet(spine)).cycleCount = cycleCount;
    const Ref<Bullet> bullet = world().bullets.createBullet(spine, range.shot());
    bullet->launch({600, 600}, 0);
    // A launched bullet that flies is in ST_WALK. Here only a cycleCount of 0 makes the spine fly;
    // -1 and 1 leave it standing.
    EXPECT_EQ(bullet->m_nState != ST_WALK, stands) << cycleCount;
  }
}
}  // namespace
