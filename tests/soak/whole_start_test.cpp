// The whole game, from its start to the town.
#include <gtest/gtest.h>

#include "tests/support/play.h"

TEST(WholeGame, LeadsToTheTownByItself) {
  Play play;
  ASSERT_TRUE(play.runUntil([&] { return play.isInTown(); }, 10));
  play.ask();
  play.run(0.2);
  EXPECT_EQ(play.answers, 1);
}
