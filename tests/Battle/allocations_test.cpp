#include "tests/support/crowd.h"

#include <gtest/gtest.h>

#include "tests/support/allocations.h"

namespace {
class CrowdedBattle : public testing::TestWithParam<bool> {};
INSTANTIATE_TEST_SUITE_P(WithEverything, CrowdedBattle, testing::Bool());

TEST_P(CrowdedBattle, TakesNoMemoryOnceItRuns) {
  if (allocationCount() == 0) GTEST_SKIP() << "nothing is counted under the sanitizer";
  Crowd crowd({.hasEverything = GetParam()});
  crowd.warmUp();
  // Something rare may still be loaded, or a list outgrow itself; what comes back every second is too often.
  int framesThatTake = 0;
  for (int frame = 0; frame < 20 * 30; ++frame) {
    const size_t before = allocationCount();
    crowd.frame();
    framesThatTake += allocationCount() != before;
  }
  EXPECT_LT(framesThatTake, 15);
  EXPECT_GT(crowd.monstersMade, 60);
  EXPECT_FALSE(world().isBattleEnd());
}
}  // namespace
