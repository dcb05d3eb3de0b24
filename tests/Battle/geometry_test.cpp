/*
 * Pins down the border cases of the collision and angle helpers in BattleUtil: which edges count,
 * how segments meet, and where a ray is tried.
 */
#include "Battle/Rules/Geometry.h"

#include <gtest/gtest.h>

using namespace BattleUtil;

namespace {
constexpr Rect box{0, 0, 10, 10};
}

TEST(Geometry, WhichEdgesCount) {
  EXPECT_TRUE(CheckRectCollision(box, {10, 10, 5, 5}));
  EXPECT_FALSE(getTwoRectCollisionRect(box, {11, 0, 5, 5}));
  EXPECT_FALSE(CheckPointInRect(box, {10, 5}));
  // Both circles just touch the box. Here the side at distance 3 does not count, while below the
  // corner at distance 5 (3 and 4 along the axes) does.
  EXPECT_FALSE(checkCircleCrossBox({5, 13}, 3, box));
  EXPECT_TRUE(checkCircleCrossBox({13, 14}, 5, box));
  EXPECT_TRUE(checkCircleCrossBox({5, 5}, 0, {10, 10, -10, -10}));
  EXPECT_TRUE(isWithin({}, {3, 4}, 5));
  EXPECT_FALSE(isNearerThan({}, {3, 4}, 5));
}

TEST(Geometry, SegmentsMeetAtTheirEndsAndAlongOneLine) {
  EXPECT_TRUE(CheckLineIntersect({0, 0}, {10, 0}, {10, 0}, {20, 0}));
  EXPECT_FALSE(CheckLineIntersect({0, 0}, {0, 10}, {0, 11}, {0, 20}));
  EXPECT_FALSE(CheckLineIntersect({0, 0}, {10, 0}, {0, 1}, {10, 1}));
  EXPECT_TRUE(CheckLineIntersect({0, 0}, {10, 10}, {0, 10}, {10, 0}));
  EXPECT_FALSE(CheckLineIntersect({0, 0}, {4, 4}, {0, 10}, {10, 0}));
  EXPECT_TRUE(CheckLineCrossBox({2, 2}, {3, 3}, box));
  EXPECT_TRUE(CheckLineCrossBox({-5, 5}, {15, 5}, box));
  EXPECT_FALSE(CheckLineCrossBox({500, 5}, {500, 5}, box));
}

TEST(Geometry, ARayIsTriedInStepsFromItsFarEnd) {
  EXPECT_TRUE(CheckLineCrossBoxNew(0.0, 45, {}, {24, -1, 2, 2}));
  // The ray runs through this box, but no tried point lies between 26 and 34.
  EXPECT_FALSE(CheckLineCrossBoxNew(0.0, 45, {}, {26, -1, 8, 2}));
  EXPECT_FALSE(CheckLineCrossBoxNew(0.0, 230, {}, {201, -1, 28, 2}));
  EXPECT_TRUE(CheckLineCrossBoxNew(0.0, 45, {}, {-1, -1, 2, 2}));
}

TEST(Geometry, DirectionsRunOnceAround) {
  EXPECT_DOUBLE_EQ(GetAngleBetweenPoint({}, {0, -1}), 1.5 * PI);
  EXPECT_EQ(GetAngleBetweenPoint({}, {}), 0);
  // Adding a full turn to so tiny a negative angle would round to 2 PI, outside the range.
  EXPECT_EQ(GetAngleBetweenPoint({}, {1, -1e-300}), 0);
}
