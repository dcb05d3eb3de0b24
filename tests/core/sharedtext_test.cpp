/*
 * Checks that equal texts share one string, which stays whole while 30,000 others come and go.
 */
#include "core/sharedtext.h"

#include <gtest/gtest.h>

TEST(SharedText, OutlivesTheMemoryOfWhatWasSeen) {
  const SharedText first("a text too long for a string's own room"), same(first.text());
  EXPECT_EQ(&first.text(), &same.text());
  for (int i = 0; i < 30'000; ++i) ASSERT_EQ(SharedText(std::to_string(i)).text(), std::to_string(i));
  EXPECT_EQ(first.text(), "a text too long for a string's own room");
}
