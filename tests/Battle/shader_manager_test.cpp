/*
 * Drives the screen effects of ShaderManager on a map of 4000 by 640 and reads back what reached
 * the native sprite. start() has to come before an effect is made: it chooses the setting, puts
 * the container into the scene and hands it to initShader. Bridge records the calls, so told() can
 * read one argument of the latest call of a given name.
 */
#include "Battle/Effects/ShaderManager.h"

#include <gtest/gtest.h>

#include "Battle/World/GameMap.h"
#include "Global/State/GlobalData.h"
#include "platform/ui/director.h"
#include "platform/ui/screeneffects.h"
#include "tests/support/monsters.h"

using namespace ShaderManager;

namespace {
class Shaders : public testing::Test {
 protected:
  void start(const char* setting) {
    Bridge::answer("CEffectSprite", "create", true);
    GlobalData.m_tPlayerSysSetUp.sEffect = setting;
    world().map.getRootContainer().addChild(container);
    initShader(*container);
  }
  static double told(const char* operation, int argument) {
    return Bridge::lastCall("CEffectSprite", operation)->args->get(argument).number();
  }
  static bool isDrawn() { return HXUIShaderContainer::getUseShaderEffect(); }
  static void frames(int count) {
    while (count--) Director::frame(TestWorld::frameTime);
  }

  MonsterWorld battle{{.size = {4000, 640}}};
  Ref<HXUIShaderContainer> container = make<HXUIShaderContainer>();
};

TEST_F(Shaders, StayOffWithThePlainSetting) {
  start("NORMAL");
  createRippleShader({});
  EXPECT_FALSE(isDrawn() || container->getShaderSprite());
}

TEST_F(Shaders, ARippleStaysOnItsPlaceOfTheMap) {
  start("SPEC");
  // The view is centred on 1480, 320, so the ripple lies in the middle across and 80 above it: 0.5
  // + 80 / 640 = 0.625.
  battle.lookAt({1480, 320});
  createRippleShader({1480, 400});
  EXPECT_NEAR(told("putRippleXY", 1), 0.5, 1e-9);
  EXPECT_NEAR(told("putRippleXY", 2), 0.625, 1e-9);
  // The camera goes 96 to the right, a tenth of a view 960 wide, so the ripple shifts by -0.1 to
  // keep its place.
  battle.lookAt({1576, 320});
  closeRippleShader(0.5);
  frames(1);
  EXPECT_NEAR(told("updateRipple", 2), -0.1, 1e-9);
  EXPECT_TRUE(isDrawn());
  frames(16);
  EXPECT_FALSE(isDrawn());
}

TEST_F(Shaders, TrailsAreCutAtTheScreenAndFadeAndAllEndsWithTheScene) {
  start("SPEC");
  createTrailShader({300, 300}, {-500, 300});
  // The trail runs to x = -500, and its end is sent as the left edge.
  EXPECT_EQ(told("putTrailXY", 3), 0);
  frames(20);
  closeTrailShader();
  // A closed trail still shows after ten frames and is gone with the eleventh.
  frames(10);
  EXPECT_TRUE(isDrawn());
  frames(1);
  EXPECT_FALSE(isDrawn());

  openBlackHoleShader({300, 300});
  container->removeFromParentAndCleanup();
  EXPECT_FALSE(isDrawn());
}
}  // namespace
