/*
 * Sends controller events, written as JSON text, and key strokes to PlayerController and checks
 * what reaches a soldier in a small battle. The on-screen compass and operation pad take part, so
 * the fixture puts both on the running frame before a test sends anything. A test sends its
 * events, lets a frame of 0.1 seconds pass through take() or walked(), and compares the orders or
 * directions that the soldier recorded. A hidden pad, a lesson, a shooting hint or the pause
 * window can keep an event from him.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "Global/State/GlobalData.h"
#include "Scenes/PlayerController.h"
#include "UI/BattleHud/CellCompass.h"
#include "UI/BattleHud/CellOperation.h"
#include "UI/BattleHud/WndBattlePause.h"
#include "UI/Teach/CellTeach.h"
#include "platform/io/json.h"
#include "platform/ui/touch.h"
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
  /// What the soldier was told since the last call, once he has obeyed.
  Told take() {
    Director::frame(0.1);
    return soldier.take();
  }
  static std::string stick(const Value& x, const Value& y) { return toJson(table({{"x", x}, {"y", y}})); }
  /// The directions in which he walks in the next frame, in degrees.
  std::vector<int> walked() {
    soldier.moved.clear();
    Director::frame(0.1);
    std::vector<int> degrees;
    // Exchanging the list for an empty one keeps these steps out of later checks. The angles are
    // radians, and rounding matters: a value just below 135 degrees would otherwise be cut to 134.
    for (double angle : std::exchange(soldier.moved, {}))
      degrees.push_back(static_cast<int>(std::lround(angle * 180 / M_PI)));
    return degrees;
  }
};
}  // namespace

TEST_F(Gamepad, TheCrossWalksInEightDirections) {
  press("Up");
  EXPECT_EQ(walked(), std::vector{90});
  press("Left");
  EXPECT_EQ(walked(), std::vector{135});
  release("Up");
  press("Right");
  EXPECT_EQ(walked(), std::vector{180}) << "left and right: he goes on";
  release("Left");
  press("Down");
  // Right was pressed before Left was let go and still counts, so with Down it gives the diagonal
  // at 315 degrees.
  EXPECT_EQ(walked(), std::vector{315});
  // Steps are recorded in soldier.moved and not among the orders, so all this walking has left no
  // order behind.
  EXPECT_TRUE(take().empty());
  release("Right");
  release("Down");
  EXPECT_EQ(take(), Told{"stand"});
}

TEST_F(Gamepad, SticksWalkAndAim) {
  // Even a tilt of 0.01 makes him walk, so a dead zone added to the left stick would fail here.
  PlayerController::responseLeftStick(stick(0.01, 0));
  EXPECT_EQ(walked(), std::vector{0});
  // Coordinates may also come as strings.
  PlayerController::responseLeftStick(stick("0", "-1"));
  PlayerController::responseRightStick(stick(-1, 1));
  EXPECT_EQ(walked(), std::vector{270});
  EXPECT_EQ(soldier.shotMode, ShotMode::Manual);
  EXPECT_NEAR(soldier.faces, 0.75 * M_PI, 1e-9);
  PlayerController::responseRightStick(stick(0, 0));
  PlayerController::responseLeftStick(stick(0, 0));
  // This is the first take() of the test, so it covers both sticks from the start. The stand comes
  // before attackStop although the right stick was centred first.
  EXPECT_EQ(take(), (Told{"attack", "stand", "attackStop"}));
}

TEST_F(Gamepad, TriggersFireAndChangeGunsOncePerPull) {
  pad->initUIChangeGun(std::vector<std::string>(2));
  pull("L2", 0.5);
  EXPECT_TRUE(take().empty()) << "it has not been let go yet";
  // Traced: 0.0 lets go, 0.5 changes the gun, 0.7 is the same pull, 0.1 lets go again and 0.6
  // changes it a second time.
  for (double pressure : {0.0, 0.5, 0.7, 0.1, 0.6}) pull("L2", pressure);
  EXPECT_EQ(take(), (Told{"gun", "gun"}));
  pull("R2", "0.9");
  EXPECT_EQ(take(), Told{"attack"});
  release("R1");
  EXPECT_EQ(take(), Told{"attackStop"}) << "until R2 is reported again";
  pull("R2", 0.9);
  EXPECT_EQ(take(), Told{"attack"});
  pull("R2", 0.2);
  EXPECT_EQ(take(), Told{"attackStop"});
  EXPECT_EQ(soldier.shotMode, ShotMode::Auto);
}

TEST_F(Gamepad, DamagedEventsAreIgnored) {
  // The texts range from broken JSON to objects that lack a field or hold one of the wrong type,
  // and each goes through the five handlers.
  for (auto event : {"", "[", "7", "{}", "{\"Key\":5}", "{\"Key\":\"R2\",\"Pressure\":\"x\"}", "{\"x\":1}"}) {
    PlayerController::responseOnButtonDown(event);
    PlayerController::responseOnButtonUp(event);
    PlayerController::responseOnButtonPressure(event);
    PlayerController::responseLeftStick(event);
    PlayerController::responseRightStick(event);
  }
  EXPECT_TRUE(take().empty());
  EXPECT_TRUE(walked().empty());
}

TEST_F(Gamepad, LessonsAndHiddenControlsTakeItOutOfTheHand) {
  PopUp::unattended = false;
  CellTeach::openWnd("1-1", nil, false);
  press("B");
  PlayerController::responseLeftStick(stick(1, 0));
  EXPECT_TRUE(walked().empty());
  CellTeach::closeTeach();
  EXPECT_EQ(walked(), std::vector{0}) << "the stick is still held";
  pad->root().setVisible(false);
  press("B");
  // Orders pile up until they are taken, so this also shows that the B pressed during the lesson
  // was dropped and not merely put off.
  EXPECT_TRUE(take().empty());
  pad->root().setVisible(true);
  press("B");
  EXPECT_EQ(take(), Told{"skill1"});
}

TEST_F(Gamepad, KeysReachOnlyWhatAFingerCould) {
  // Holds each key for one frame before letting it go, then gives the orders of the whole series
  // at once.
  auto strike = [this](std::initializer_list<int> keys) {
    for (int key : keys) {
      PlayerController::responseOnKey(key, true);
      Director::frame(0.1);
      PlayerController::responseOnKey(key, false);
    }
    return take();
  };
  // The fixture has set an icon for skill 1 and none for 2, and no guns to change, so 2 and Q do
  // nothing. Space is let go before 1 is pressed, yet attackStop is told after the skill.
  EXPECT_EQ(strike({' ', '1', '2', 'Q'}), (Told{"attack", "skill1", "attackStop"})) << "one skill, one gun";
  pad->initUIChangeGun(std::vector<std::string>(2));
  // Q still works, then escape opens the pause, and the three keys after it have no effect.
  EXPECT_EQ(strike({'Q', Keyboard::escape, ' ', '1', 'Q'}), Told{"gun"});
  EXPECT_TRUE(WndBattlePause::isExist());
  press("Start");
  pad->root().setVisible(false);
  EXPECT_TRUE(strike({'1', 'Q', ' '}).empty());
}

TEST_F(Gamepad, PausesAndGoesOn) {
  press("Back");
  EXPECT_TRUE(WndBattlePause::isExist() && battle.controller().isPaused());
  press("Back");
  press("Start");
  // Back and Start cannot both simply switch the pause on and off: two more presses would then
  // leave it open.
  EXPECT_FALSE(WndBattlePause::isExist() || battle.controller().isPaused());
}

TEST_F(Gamepad, FollowsAHintOnceItsControlShows) {
  pad->root().setVisible(false);
  pad->setNewTeachingShot("按住按钮进行射击");
  pull("R2", 1);
  EXPECT_TRUE(pad->isTeachingShot() && battle.controller().isPaused());
  EXPECT_TRUE(take().empty());
  pad->root().setVisible(true);
  // The trigger was not let go in between; reporting the same pressure again is enough once the
  // pad shows, and it ends both the hint and its pause.
  pull("R2", 1);
  EXPECT_EQ(take(), Told{"attack"});
  EXPECT_FALSE(pad->isTeachingShot() || battle.controller().isPaused());
}

TEST_F(Gamepad, OnlyItsTriggerOverridesManualAim) {
  GlobalData.m_tPlayerSysSetUp.sShotMode = "MANU";
  // Space follows the player's setting, while the trigger of the gamepad switches to automatic aim
  // in spite of it.
  PlayerController::responseOnKey(' ', true);
  EXPECT_EQ(soldier.shotMode, ShotMode::Manual);
  pull("R2", 1);
  EXPECT_EQ(soldier.shotMode, ShotMode::Auto);
}
