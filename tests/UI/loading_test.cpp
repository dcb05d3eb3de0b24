#include <gtest/gtest.h>

#include "UI/Loading/WndLoading.h"
#include "tests/support/scene.h"

namespace {
TEST(WndLoadingTest, PlayBeginsOnceTheBarIsFull) {
  std::string steps;
  auto note = [&](const char* step) { return callback([&steps, step] { steps += step; }); };
  HXUIFrame& town = showScene("SceneTown");
  WndLoading* loading = WndLoading::onOpenWnd(town, note("play"));
  runFor(0.1);
  for (double percentage : {20.0, 0.0, 70.0}) loading->setProgressPercentage(percentage);
  runFor(1);
  EXPECT_EQ(steps, "");
  for (int twice = 0; twice < 2; ++twice) loading->setProgressPercentage(100);
  EXPECT_EQ(steps, "");
  runFor(0.1);
  EXPECT_EQ(steps, "play");
  EXPECT_EQ(town.getChildElement("WndLoading"), nullptr);
}
}  // namespace
