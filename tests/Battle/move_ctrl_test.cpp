/*
 * Exercises movement on a small map of 40-unit cells, from steps cut short by walls and the map's
 * edge to motion under acceleration and walking a found path. Mover puts one monster in a
 * TestWorld and drives its MoveCtrl either by a single collision step or by advancing its clock.
 * The last test checks the sprite grid against a direct overlap test.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "Battle/Rules/Geometry.h"
#include "Battle/World/AutoMoveCtrl.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/GridManager.h"
#include "core/random.h"
#include "tests/support/world.h"

using BattleUtil::PI;

namespace {
struct Mover : testing::Test {
  // The last string is the lowest row. The wall in the fourth column therefore covers x 120 to 160
  // for y 40 to 120 and again for y 160 to 200, and the half wall covers x 200 to 240 for y 80 to
  // 120.
  TestWorld battle{{.plan = {"...#....",  //
                             "........",  //
                             "...#.=..",  //
                             "...#....",  //
                             "........"},
                    .soldierAt = {20, 20}}};
  Actor& sprite = battle.spawn(dummyMonster, {60, 60});
  MoveCtrl& mover = sprite.m_tMoveCtrl;

  Point stepped(Point from, Point step) {
    sprite.setPosition(from);
    return from + mover.checkCollision(step);
  }
  bool advance(double seconds) { return mover.update(mover.m_nStamp + seconds); }
};
}  // namespace

TEST_F(Mover, StopsShortOfAWallAndSlidesAlongIt) {
  EXPECT_EQ(stepped({60, 50}, {200, 10}), (Point{119, 60}));
  EXPECT_TRUE(mover.m_block.right && mover.m_block.any && !mover.m_block.up);
  EXPECT_EQ(stepped({190, 50}, {-100, 0}), (Point{160, 50}));
  EXPECT_TRUE(mover.m_block.left && !mover.m_block.right);
  EXPECT_EQ(stepped({100, 140}, {40, -50}), (Point{140, 120}));
  EXPECT_TRUE(mover.m_block.down);
  EXPECT_EQ(stepped({180, 100}, {80, 0}).x, 199);
  sprite.m_bCheckHalfBlock = false;
  EXPECT_EQ(stepped({180, 100}, {80, 0}).x, 260);
  EXPECT_FALSE(mover.m_block.any);
}

TEST_F(Mover, TheMapsEdgeHoldsOnlySomeAndIsNoWayPastWalls) {
  EXPECT_EQ(stepped({5, 20}, {-10, 0}).x, -5);
  mover.m_bKeepInMap = true;
  EXPECT_EQ(stepped({5, 20}, {-10, 0}).x, 0);
  EXPECT_TRUE(mover.m_block.outOfMap);
  EXPECT_EQ(stepped({100, 200}, {80, 0}).x, 119);
  EXPECT_EQ(stepped({100, 60}, {900, 0}).x, 119);
  EXPECT_FALSE(mover.m_block.outOfMap) << "the wall came first";
}

TEST_F(Mover, MeetsNoEdgeAlongWhichItMoves) {
  mover.m_bKeepInMap = true;
  const Size map = world().map.getMapSize();
  for (int quarter = 0; quarter < 4; ++quarter)
    for (int far : {0, 1}) {
      const Point from = quarter % 2 ? Point{far * map.w, 100} : Point{60, far * map.h};
      // An angle such as PI / 2 is not exact in floating point, so the step may carry a tiny part
      // across the edge, which must not count as a hit.
      const Point to = stepped(from, BattleUtil::direction(quarter * PI / 2) * 10);
      EXPECT_FALSE(mover.m_block.any) << quarter << " from " << from.x << ", " << from.y;
      EXPECT_TRUE((Rect{0, 0, map.w, map.h}.contains(to)));
    }
}

TEST_F(Mover, AStepIsShortAndAScaleWaitsForTheNextChange) {
  mover.setSpeed(100);
  mover.m_nScale = 0.5;
  // The half second counts as 0.2, and the speed set before the scale still holds: 60 + 100 * 0.2
  // = 80. setAngle then takes the scale in, so the way back is 50 * 0.2 = 10.
  EXPECT_TRUE(advance(0.5));
  EXPECT_FALSE(advance(0));
  EXPECT_NEAR(sprite.m_position.x, 80, 1e-9);
  mover.setAngle(PI);
  advance(0.2);
  EXPECT_NEAR(sprite.m_position.x, 70, 1e-9);
}

TEST_F(Mover, AccelerationBendsOrReversesTheMotion) {
  sprite.m_bCheckBlock = false;
  mover.setSpeed(10);
  mover.setAccelerate(80, PI);
  mover.m_nAccAngleType = MoveCtrl::ACC_ANGLE_RETAIN;
  // 80 * 0.125 takes away exactly the speed of 10, leaving a zero velocity that has no direction
  // of its own.
  advance(0.125);
  advance(0.125);
  EXPECT_FALSE(std::isnan(sprite.m_position.x + mover.getAngle())) << "it came to a standstill in between";
  EXPECT_EQ(sprite.m_nMoveAngle, mover.getAngle());
  mover.setAngle(0);
  mover.setSpeed(5);
  mover.setAccelerate(-80);
  advance(0.125);
  EXPECT_NEAR(mover.getVXVY().x, -5, 1e-9);
}

TEST_F(Mover, WhatIsThrownShowsAtHalfItsHeight) {
  mover.m_b3D = true;
  sprite.setPosition({20, 100}, 40);
  mover.setSpeed(10, 100);
  mover.setAxAy(0, 0, -400);
  advance(0.125);
  // The acceleration acts before the move: 100 - 400 * 0.125 = 50, then 40 + 50 * 0.125 = 46.25.
  // Half of that is added to the ground's y of 100.
  EXPECT_NEAR(mover.m_nZ, 46.25, 1e-9);
  EXPECT_NEAR(sprite.m_position.y, 123.125, 1e-9);
}

TEST_F(Mover, ALineOfSightIsTriedOnceACell) {
  EXPECT_FALSE(mover._checkThrougth({60, 60}, {300, 60}));
  // The end lies inside the wall, but points 40 apart are tried: 100 is free and 140 would be past
  // the end.
  EXPECT_TRUE(mover._checkThrougth({60, 60}, {135, 60}));
  EXPECT_TRUE(mover._checkThrougth({140, 60}, {140, 60}));
}

TEST_F(Mover, FollowsAPathAroundTheWallFromTheCentreOfItsOwnCell) {
  sprite.m_nMoveSpeed = 200;
  sprite.m_tAutoMoveCtrl = make<AutoMoveCtrl>(sprite);
  sprite.setState(ST_STAND);
  ASSERT_TRUE(sprite.m_tAutoMoveCtrl->findPath({185, 95}));
  EXPECT_TRUE(battle.runUntil([&] { return !sprite.m_tAutoMoveCtrl->hasPath(); }, 3));
  EXPECT_EQ(sprite.m_position, (Point{180, 100}));
  EXPECT_EQ(sprite.m_nState, ST_STAND);
}

TEST(GridManager, FindsEachTargetOnceWhileTheyMoveAndDie) {
  Random::seed(3);
  TestWorld battle;
  auto anywhere = [] { return BattleUtil::GetPointInCircle({900, 600}, 1100); };  // also beyond the map
  std::vector<Actor*> crates;
  std::vector<GameSprite*> found;
  for (int round = 0; round < 300; ++round) {
    crates.push_back(&battle.spawn(dummyCrate, anywhere()));
    crates.back()->m_bIsAddObjToGrid = true;
    crates.back()->updateGrid();
    Actor*& one = crates[Random::whole(0, std::ssize(crates) - 1)];
    one->setPosition(round % 2 ? anywhere() : one->m_position + Point{9, 9});
    one->updateGrid();
    if (round % 3 == 0) {
      one->beUnActive();
      one->setState(ST_DEAD);
      // The cast makes a copy of the pointer. A reference into the vector would change its value
      // while erase shifts the elements.
      std::erase(crates, static_cast<Actor*>(one));
    }
    const Point corner = anywhere();
    world().grid.getObjInRect(corner + Point{300, 200}, corner, found);
    for (Actor* crate : crates)
      ASSERT_GE(std::ranges::count(found, crate),
                BattleUtil::CheckRectCollision(crate->colRect(), {corner.x, corner.y, 300, 200}));
    for (GameSprite* sprite : found)
      ASSERT_TRUE(std::ranges::count(found, sprite) == 1 && sprite->m_nState != ST_DEAD);
    // About 200 crates are alive by the end, so a short list shows that the search really narrows
    // by area.
    ASSERT_LT(found.size(), 40u);
  }
}
