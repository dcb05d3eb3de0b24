/*
 * Plays the window effects in small frames and samples the panel on the way and at the end. Each
 * effect is started on a panel in a running scene, sampled near its turning point, and then run
 * past its end. There the exact target value must be reached and the callback must have come once.
 */
#include "Global/View/WinAction.h"

#include <gtest/gtest.h>

#include "platform/ui/director.h"

class WinActionTest : public testing::Test {
 protected:
  WinActionTest() {
    Director::runScene(Director::newScene());
    Director::runningScene()->addChild(panel);
  }
  void run(double seconds) {
    // The small margin absorbs rounding in the summed steps, which could otherwise add a frame.
    for (double passed = 0; passed < seconds - 0.001; passed += 0.01) Director::frame(0.01);
  }
  Ref<HXUIElement> panel = HXUIElement::create();
  int ended = 0;
  Callback done = callback([this] { ++ended; });
};

TEST_F(WinActionTest, PopsInPastItsSizeAndSettles) {
  WinAction::scaleEffectInWithSprite(*panel, {0.7, 0.7}, {1, 1}, 0.5, done);
  EXPECT_DOUBLE_EQ(panel->getScaleX(), 0.7);
  run(0.51);
  // Past the target of 1, so the callback must still be waiting; it comes after the panel has
  // settled.
  EXPECT_NEAR(panel->getScaleX(), 1.18, 0.02);
  EXPECT_EQ(ended, 0);
  run(0.1);
  EXPECT_DOUBLE_EQ(panel->getScaleX(), 1);
  EXPECT_EQ(ended, 1);
}

TEST_F(WinActionTest, PopsOutFromTheScaleItHas) {
  panel->setScale(2);
  WinAction::scaleEffectOutWithSprite(*panel, {0, 0}, 0.1, done);
  run(0.11);
  // Close to 2, the scale set before, so the effect does not start from a fixed size.
  EXPECT_NEAR(panel->getScaleX(), 2.15, 0.25);
  run(0.1);
  EXPECT_DOUBLE_EQ(panel->getScaleX(), 0);
  EXPECT_EQ(ended, 1);
}

TEST_F(WinActionTest, FliesInAndOvershootsByItsRebound) {
  WinAction::FlyEffectInWithSprite(*panel, {0, 0.5}, {0.5, 0.5}, 0.2, 0.1, done);
  EXPECT_DOUBLE_EQ(panel->getRelativePosition().x, 0);
  run(0.2);
  // The target is x = 0.5; the panel first shoots past it to about 0.55 and then returns.
  EXPECT_NEAR(panel->getRelativePosition().x, 0.55, 0.03);
  run(0.12);
  EXPECT_DOUBLE_EQ(panel->getRelativePosition().x, 0.5);
  EXPECT_EQ(ended, 1);
}

TEST_F(WinActionTest, FliesOutBackingOffFirst) {
  panel->setRelativePosition({0.5, 0.5});
  WinAction::FlyEffectOutWithSprite(*panel, {1, 0.5}, 0.25, 0.1, done);
  run(0.15);
  // Going from 0.5 to 1, the panel first backs off to about 0.45, away from its target.
  EXPECT_NEAR(panel->getRelativePosition().x, 0.45, 0.01);
  run(0.27);
  EXPECT_DOUBLE_EQ(panel->getRelativePosition().x, 1);
  EXPECT_EQ(ended, 1);
}
