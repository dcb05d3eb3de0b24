#include <gtest/gtest.h>

#include <cmath>

#include "Global/State/GlobalData.h"
#include "Scenes/PlayerController.h"
#include "UI/BattleHud/CellCompass.h"
#include "UI/BattleHud/CellOperation.h"
#include "UI/BattleHud/WndBattlePause.h"
#include "platform/io/json.h"
#include "tests/support/battle.h"

namespace {
using Told = std::vector<std::string>;

struct Gamepad : testing::Test {
  TestBattle battle;
  TestFighter& soldier = *battle.soldier;
  Ref<CellOperation> pad;

  Gamepad() {
    getRunningFrame()->addChild(CellCompass::createElement().element);
    auto [element, view] = CellOperation::createElement();
    getRunningFrame()->addChild(element);
    pad = view;
    pad->resetSkillIcon(1, "");
  }
  static std::string button(const char* key) { return toJson(table({{"Key", key}})); }
  static void press(const char* key) { PlayerController::responseOnButtonDown(button(key)); }
  static void release(const char* key) { PlayerController::responseOnButtonUp(button(key)); }
  static void pull(const char* key, const Value& pressure) {
    PlayerController::responseOnButtonPressure(toJson(table({{"Key", key}, {"Pressure", pressure}})));
  }
  static std::string stick(const Value& x, const Value& y) { return toJson(table({{"x", x}, {"y", y}})); }
  /// The directions walked since the last call, in degrees.
  std::vector<int> walked() {
    std::vector<int> degrees;
    for (double angle : std::exchange(soldier.moved, {}))
      degrees.push_back(static_cast<int>(std::lround(angle * 180 / M_PI)));
    return degrees;
  }
};
}  // namespace

TEST_F(Gamepad, TheCrossWalksInEightDirections) {
  press("Up");
  press("Left");
  release("Up");
  press("Right");
  EXPECT_EQ(walked(), (std::vector{90, 135, 180})) << "left and right: he goes on";
  press("Down");
  release("Left");
  release("Right");
  EXPECT_EQ(walked(), (std::vector{270, 315, 270}));
  EXPECT_TRUE(soldier.take().empty());
  release("Down");
  EXPECT_EQ(soldier.take(), Told{"stand"});
}

TEST_F(Gamepad, SticksWalkAndAim) {
  PlayerController::responseLeftStick(stick(0.01, 0));
  PlayerController::responseLeftStick(stick("0", "-1"));
  EXPECT_EQ(walked(), (std::vector{0, 270}));
  PlayerController::responseRightStick(stick(-1, 1));
  EXPECT_EQ(soldier.shotMode, ShotMode::Manual);
  EXPECT_NEAR(soldier.faces, 0.75 * M_PI, 1e-9);
  PlayerController::responseRightStick(stick(0, 0));
  PlayerController::responseLeftStick(stick(0, 0));
  EXPECT_EQ(soldier.take(), (Told{"attack", "attackStop", "stand"}));
}

TEST_F(Gamepad, TriggersFireAndChangeGunsOncePerPull) {
  pull("L2", 0.5);
  EXPECT_TRUE(soldier.take().empty()) << "it has not been let go yet";
  for (double pressure : {0.0, 0.5, 0.7, 0.1, 0.6}) pull("L2", pressure);
  EXPECT_EQ(soldier.take(), (Told{"gun", "gun"}));
  pull("R2", "0.9");
  pull("R2", 0.2);
  EXPECT_EQ(soldier.take(), (Told{"attack", "attackStop"}));
  EXPECT_EQ(soldier.shotMode, ShotMode::Auto);
}

TEST_F(Gamepad, DamagedEventsAreIgnored) {
  for (auto event : {"", "[", "7", "{}", "{\"Key\":5}", "{\"Key\":\"R2\",\"Pressure\":\"x\"}", "{\"x\":1}"}) {
    PlayerController::responseOnButtonDown(event);
    PlayerController::responseOnButtonUp(event);
    PlayerController::responseOnButtonPressure(event);
    PlayerController::responseLeftStick(event);
    PlayerController::responseRightStick(event);
  }
  EXPECT_TRUE(soldier.take().empty());
  EXPECT_TRUE(walked().empty());
}

TEST_F(Gamepad, TutorialsWindowsAndResultsTakeItOutOfTheHand) {
  GlobalData.m_tTeach.m_bTeach = true;
  press("B");
  PlayerController::responseLeftStick(stick(1, 0));
  GlobalData.m_tTeach.m_bTeach = false;
  auto result = HXUIContainer::create();
  result->setName("WndBattleFailed");
  GlobalFunc::getWndParentNode().addChild(result);
  press("B");
  result->removeFromParentAndCleanup();
  EXPECT_TRUE(soldier.take().empty());
  EXPECT_TRUE(walked().empty());
  press("B");
  EXPECT_EQ(soldier.take(), Told{"skill1"});
}

TEST_F(Gamepad, KeysReachOnlyWhatAFingerCould) {
  constexpr int escape = 27;
  auto strike = [](std::initializer_list<int> keys) {
    for (int key : keys)
      for (bool isDown : {true, false}) PlayerController::responseOnKey(key, isDown);
  };
  strike({' ', '1', '2', 'Q'});
  EXPECT_EQ(soldier.take(), (Told{"attack", "attackStop", "skill1"})) << "one skill, one gun";
  pad->initUIChangeGun(std::vector<std::string>(2));
  strike({'Q', escape, ' ', '1', 'Q'});
  EXPECT_TRUE(WndBattlePause::isExist());
  EXPECT_EQ(soldier.take(), (Told{"gun", "attackStop"})) << "letting go counts in a pause, too";
  strike({escape});
  EXPECT_FALSE(battle.controller().m_bPause);
  pad->root().setVisible(false);
  strike({'1', 'Q'});
  EXPECT_TRUE(soldier.take().empty());
}

TEST_F(Gamepad, PausesAndGoesOn) {
  press("Back");
  EXPECT_TRUE(WndBattlePause::isExist() && battle.controller().m_bPause);
  press("Back");
  press("Start");
  EXPECT_FALSE(WndBattlePause::isExist() || battle.controller().m_bPause);
}

TEST_F(Gamepad, TheScriptedBattleWaitsForWhatItAllows) {
  battle.controller().m_bNewTeaching = true;
  pad->setNewTeachingShot("按住按钮进行射击");
  pull("R2", 1);
  EXPECT_TRUE(soldier.take().empty());
  PlayerController::tutorialRights.m_bHandleSdkCanShot = true;
  pull("R2", 1);
  EXPECT_EQ(soldier.take(), Told{"attack"});
  EXPECT_FALSE(pad->isTeachingShot() || battle.controller().m_bPause);
}

TEST_F(Gamepad, OnlyItsTriggerOverridesManualAim) {
  GlobalData.m_tPlayerSysSetUp.sShotMode = "MANU";
  PlayerController::responseOnKey(' ', true);
  EXPECT_EQ(soldier.shotMode, ShotMode::Manual);
  pull("R2", 1);
  EXPECT_EQ(soldier.shotMode, ShotMode::Auto);
}
