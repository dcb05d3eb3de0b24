#include "platform/io/scripts.h"

#include <gtest/gtest.h>

TEST(Modules, AreLoadedByPathIfTheyAreCompiledIn) {
  int loaded = 0;
  HXResourceManager::addModule("sdk/Channel", callback([&] { ++loaded; }));
  EXPECT_TRUE(HXResourceManager::executeScpFile("sdk/Channel"));
  EXPECT_FALSE(HXResourceManager::executeScpFile("sdk/Other"));
  EXPECT_EQ(loaded, 1);
}
