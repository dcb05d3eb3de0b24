/*
 * Spawns an elite flying boss above the soldier in a fresh world for each case and checks its
 * bobbing and attack cycle, its standstill after a time-out and its fall. The tests advance
 * simulated time with run or runUntil, then read the boss, the map and the controller directly.
 */
#include "Battle/Bosses/PlaneBoss.h"

#include <gtest/gtest.h>

#include "Battle/World/GameMap.h"
#include "Global/State/BattleMode.h"
#include "tests/support/monsters.h"

namespace {
constexpr Point place{900, 700};

struct AirRaid : MonsterWorld {
  AirRaid() : MonsterWorld({.mode = BT_MODE_CONSORTIA, .soldierAt = {900, 380}, .enemyNum = 1}) {
    plane.initEliteFeture();
  }
  PlaneBoss& plane = spawn<PlaneBoss>(1056, place);
};

TEST(PlaneBoss, ItBobsAboveItsPlaceAndFiresItsSalvoesOneAfterTheOther) {
  AirRaid raid;
  double highest = 0;
  std::map<PlaneBoss::Action, double> first;
  raid.runUntil(
      [&] {
        EXPECT_EQ(raid.plane.m_position.x, place.x);
        EXPECT_GE(raid.plane.m_position.y, place.y);
        highest = std::max(highest, raid.plane.m_position.y);
        // emplace keeps the earliest time of each state. A state that never came reads as 0 below
        // and fails its check.
        first.emplace(raid.plane.m_nActionState, world().clock);
        return false;
      },
      20);
  EXPECT_EQ(highest, place.y + 40);
  EXPECT_GT(first[PlaneBoss::Action::Skill1], 7);
  EXPECT_GT(first[PlaneBoss::Action::Skill2], 10);
  EXPECT_TRUE(raid.isSoldierHurt());
  EXPECT_TRUE(raid.runUntil([&] { return raid.plane.m_nActionState == PlaneBoss::Action::Shot; }, 5));
}

TEST(PlaneBoss, AfterTheEndItDoesNothing) {
  AirRaid raid;
  raid.controller().battleEnd(BT_END_TIME_OUT);
  raid.run(12);
  EXPECT_EQ(raid.plane.m_position, place);
  EXPECT_EQ(raid.plane.m_nActionState, PlaneBoss::Action::Shot);
}

TEST(PlaneBoss, ItsFallOpensTheWayAndWinsASecondLater) {
  AirRaid raid;
  auto isClosed = [] { return world().map.IsBarrier(Point{60, place.y + 100}); };
  EXPECT_TRUE(isClosed());
  raid.strike(raid.plane);
  EXPECT_FALSE(isClosed());
  // The first blow fells it and clears the barrier at once. The fallen boss refuses the next blow,
  // and the win is noted a single time.
  EXPECT_FALSE(raid.strike(raid.plane));
  raid.run(0.8);
  EXPECT_EQ(raid.controller().m_nEnemyNum, 1);
  raid.run(4);
  EXPECT_EQ(raid.plain().ends, std::vector<std::string>{"won"});
}
}  // namespace
