// A new player's first minutes, played with fingers against the practice server.
#include <gtest/gtest.h>

#include <random>

#include "Battle/Pets/Pet.h"
#include "Battle/Player/Role.h"
#include "Battle/Tutorial/Cast.h"
#include "Battle/Tutorial/NewTeachingBoss.h"
#include "Battle/Tutorial/NewTeachingDoor.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/World.h"
#include "Global/Save/SaveFile.h"
#include "Global/State/ThePlayer.h"
#include "Scenes/Modes/GameControllBattleNew.h"
#include "UI/BattleHud/CellControlHint.h"
#include "UI/BattleHud/WndBattlePause.h"
#include "UI/Talk/WndTalking.h"
#include "UI/Teach/CellTeach.h"
#include "UI/Teach/CellTownIntroduction.h"
#include "app/beginner.h"
#include "platform/ui/touch.h"
#include "tests/support/play.h"

namespace {
using ProtocolDefine::POINTS_SendNewTeaching;

// The steps that a full run passes through, in order. There is no 10, 11 or 12: 9 is followed by
// 13.
const std::vector allSteps{1,  2,  3,  4,  5,  6,  7,  8,  9,  13, 14, 15, 16,
                           17, 18, 19, 20, 21, 22, 23, 24, 25, 26, 27, 28};

// Logs a new player in and lets a Beginner play the tutorial. playUntil moves the game, the server
// and the beginner together, whereas run and runUntil from Play leave the beginner out; tests use
// those when the player's hands must stay off or hold a key of their own choosing.
struct FirstBattle : testing::Test, Play {
  FirstBattle() {
    // Has to be set before the login, which is when the game finds out whether to start the
    // tutorial battle.
    role().set("bIsNew", true);
    logIn();
  }
  // The server's own record, not the client's copy: a change here takes effect with the next
  // login, and a check here shows what has really arrived.
  Table& role() { return *server.memory().roleByName(player, 1); }
  void logIn() {
    // Pop-ups are answered by themselves only during the login. EXPECT, unlike ASSERT, goes on
    // after a failure, so the flag is reset in either case. The wait is limited to 600 frames of
    // 0.04, or 24 seconds of play.
    PopUp::unattended = true;
    for (int frame = 0; frame < 20 * 30 && !SpriteManage::getCurGameCtrl(); ++frame) run(0.04);
    EXPECT_TRUE(SpriteManage::getCurGameCtrl()) << state();
    PopUp::unattended = false;
  }
  /// Nothing is left of the game but what the device and the server have kept.
  void comeBack() {
    // Saves that still wait are written out first, so that they count as kept by the device. Then
    // the connection goes, and only after that the scene.
    GlobalFunc::writeWaitingFiles();
    server.cut();
    GlobalFunc::returnSceneLogin();
    run(0.5);
    logIn();
  }

  // Gives -1 when no tutorial battle is running, so step() > 0 also means that its scene is still
  // there, and step() < 0 that it is gone.
  static int step() {
    const auto* battle = GameControllBattleNew::current();
    return battle ? battle->m_script.m_nStep : -1;
  }
  // Seconds are game time at 30 frames each, so the default of 180 allows 5400 frames. The
  // condition is asked before each frame and once more at the end, so a success in the last frame
  // still counts. Steps are noted only when they change, and neither 0 nor -1 is noted.
  bool playUntil(const std::function<bool()>& holds, double seconds = 180) {
    for (int frame = 0; frame < seconds * 30 && !holds(); ++frame) {
      Director::frame(1.0 / 30);
      server.pump();
      beginner.play();
      if (step() > 0 && (steps.empty() || steps.back() != step())) steps.push_back(step());
    }
    return holds();
  }
  bool playToStep(int wanted) {
    // At least, not exactly, the wanted step, since a step may pass between two looks. If the
    // battle ends first, step() is -1 and the wait runs out.
    return playUntil([&] { return step() >= wanted; });
  }
  bool playToTown() {
    return playUntil([&] { return isInTown() && !CellTownIntroduction::isTownTeaching(); });
  }

  Beginner beginner;
  std::vector<int> steps;
};

TEST_F(FirstBattle, LeadsThroughAllItsStepsAndTheTownIntoTheFirstStage) {
  const int gold = role()["nPlayerGold"].integer();
  ASSERT_TRUE(playToStep(15));
  ASSERT_TRUE(playUntil([] { return CellControlHint::isShown(); }));
  EXPECT_GT(world().battle->m_nEnemyNum, 10) << "the skill has a horde to wipe out";
  EXPECT_TRUE(playUntil([] { return world().battle->m_nEnemyNum <= 1; }, 4));
  ASSERT_TRUE(playToStep(27)) << step();
  EXPECT_GT(world().role->getPro(PRO_HP), world().role->getPro(PRO_MAX_HP) / 2) << "he needn't dodge yet";
  ASSERT_TRUE(playToTown()) << state();
  EXPECT_EQ(steps, allSteps);
  EXPECT_EQ(server.received(POINTS_SendNewTeaching).size(), 1u);
  EXPECT_FALSE(role()["bIsNew"].truthy());
  EXPECT_GT(role()["nPlayerGold"].integer(), gold);

  // From the town to the stage: every 1.5 seconds he taps what the teaching points at, else
  // confirms the top window, else taps the close button. The condition that is never true merely
  // lets 45 frames pass. Twenty rounds are the limit.
  for (int taps = 0; taps < 20 && !SpriteManage::isInBattleSceneEx(); ++taps) {
    playUntil([] { return false; }, 1.5);
    if (const auto target = CellTeach::pointedAt())
      Driver::tap(*target);
    else if (PopUp::top())
      PopUp::top()->dismiss(GlobalDefine::MsgBoxRet::RET_CONFIRM);
    else
      Driver::tap("conCloseBtn");
  }
  ASSERT_TRUE(runUntil([] { return World::current() && world().battle && world().clock > 0; }, 10))
      << state();
  EXPECT_EQ(world().battleData()["nPointsId"], 1001);
  EXPECT_FALSE(GlobalData.m_tTeach.m_bTeach);
}

/// He lets go, wanders off and taps about whenever he likes.
TEST_F(FirstBattle, GoesOnWhateverThePlayerDoesInBetween) {
  // A fixed seed makes the whims the same in each run. Plain remainders are used on the engine's
  // numbers, which the standard fixes, while the results of its distributions may differ between
  // libraries.
  std::mt19937 whim(1);
  auto somewhere = [&] {
    return Point{double(whim() % 960), double(whim() % 540)};
  };  // below the pause button
  ASSERT_TRUE(playToStep(1));
  for (int turn = 0; turn < 300 && step() > 0; ++turn) {
    // The beginner gets up to 4 seconds to make progress, then loses his hold for a stray tap and
    // a key held for 0 to 2.9 seconds: a draw of 17 gives 1.7.
    playUntil([] { return step() < 0; }, 4);
    beginner.letGo();
    Driver::tap(somewhere());
    const int key = "WASD"[whim() % 4];
    Keyboard::send(Keyboard::keyDown, key);
    run(whim() % 30 / 10.0);
    Keyboard::send(Keyboard::keyUp, key);
  }
  ASSERT_TRUE(playToTown()) << step();
  EXPECT_FALSE(role()["bIsNew"].truthy());
}

TEST_F(FirstBattle, ComesAnewAtWhicheverStepTheGameWasLeft) {
  // Each round starts over, so reaching step 28 means playing through all the earlier ones again.
  // The 0.4 seconds leave the game in the midst of a step, and nothing of it, such as the control
  // hint, may survive the return.
  for (int left : allSteps) {
    ASSERT_TRUE(playToStep(left)) << "to " << left << ", at " << step();
    run(0.4);
    comeBack();
    ASSERT_TRUE(GameControllBattleNew::current()) << left << ": " << state();
    EXPECT_LE(step(), 1);
    EXPECT_FALSE(CellControlHint::isShown());
  }
  EXPECT_TRUE(playToTown()) << state();
}

TEST_F(FirstBattle, StaysWonWhenTheGameIsLeftInTheIntroduction) {
  ASSERT_TRUE(playUntil([&] { return isInTown() && WndTalking::isExist(); }));
  comeBack();
  ASSERT_TRUE(runUntil([&] { return isInTown(); }, 10)) << state();
  EXPECT_FALSE(CellTownIntroduction::isTownTeaching());
  EXPECT_FALSE(GlobalData.m_bOpenTalkDetailWnd);

  // Closes up to four windows, with 1.5 seconds after each, until the teaching sets in. The cast
  // to void gives both branches of the conditional the same type.
  auto isLed = [&] {
    for (int windows = 0; windows < 4 && !GlobalData.m_tTeach.m_bTeach; ++windows, run(1.5))
      PopUp::top() ? PopUp::top()->dismiss(GlobalDefine::MsgBoxRet::RET_CONFIRM)
                   : void(Driver::tap("conCloseBtn"));
    return GlobalData.m_tTeach.m_bTeach;
  };
  EXPECT_TRUE(isLed()) << "to his first stage: " << state();
  // Edited on the server and fetched by coming back: a player who is already at stage 1003 and has
  // no tasks must not be led to his first stage.
  role().set("nCurrPointsId", 1003);
  role().remove("tasks");
  comeBack();
  ASSERT_TRUE(runUntil([&] { return isInTown(); }, 10)) << state();
  EXPECT_FALSE(isLed());
}

TEST_F(FirstBattle, NeedsNoConnectionUntilItIsWon) {
  // The cuts fall early, midway and in the last step, so the win itself needs a new connection.
  // Pop-ups are left unanswered until after the third cut.
  for (int lostAt : {5, 22, 28}) {
    ASSERT_TRUE(playToStep(lostAt));
    server.cut();
  }
  PopUp::unattended = true;  // he agrees to reconnect
  ASSERT_TRUE(playToTown()) << state();
  EXPECT_FALSE(role()["bIsNew"].truthy());
}

TEST_F(FirstBattle, AWinThatGetsLostOnItsWayIsSentAgain) {
  // The loop below draws frames without server.pump(), so the server doesn't get to handle the win
  // before the connection is cut. With playUntil it would be received, and nothing would have to
  // be sent again.
  ASSERT_TRUE(playToStep(28));
  while (!world().isBattleEnd()) Director::frame(1.0 / 30);
  server.cut();
  PopUp::unattended = true;
  ASSERT_TRUE(playToTown()) << state();
  EXPECT_FALSE(role()["bIsNew"].truthy());
}

TEST_F(FirstBattle, WhoDiesOrGivesUpWakesInTheTownAndIsStillNew) {
  // The second round depends on the first: only because the role is still new does comeBack lead
  // into the tutorial again, where step 26 can be reached.
  for (bool dies : {true, false}) {
    ASSERT_TRUE(playToStep(26));
    if (dies) {
      world().role->setState(ST_DIE);
    } else {
      WndBattlePause::openWnd();
      WndBattlePause::instance()->dismiss(GlobalDefine::MsgBoxRet::RET_CANCEL);
    }
    ASSERT_TRUE(playToTown()) << state();
    EXPECT_TRUE(server.received(POINTS_SendNewTeaching).empty());
    comeBack();
  }
}

TEST_F(FirstBattle, TheBossShowsItsLifeAtTheTopOfTheScreenUntilItFalls) {
  auto bar = [] { return getRunningFrame()->getChildElement("CellBossHpBar"); };
  ASSERT_TRUE(playToStep(27));
  EXPECT_TRUE(bar());
  EXPECT_TRUE(playUntil([&] { return !bar(); }, 10));
  EXPECT_GT(step(), 0) << "it goes before the scene does";
}

TEST_F(FirstBattle, TheArrowLeadsBackToTheBoss) {
  ASSERT_TRUE(playToStep(26));
  beginner.letGo();
  auto isLed = [] { return GameControllBattleNew::current()->guideTarget().has_value(); };
  EXPECT_FALSE(isLed());
  Keyboard::send(Keyboard::keyDown, 'S');
  // runUntil rather than playUntil, or the beginner would take over again and walk him back while
  // S is held.
  EXPECT_TRUE(runUntil(isLed, 10)) << "he is out of its sight";
}

TEST_F(FirstBattle, TheArrowLeadsPastThePostsOfTheSecondGate) {
  ASSERT_TRUE(playToStep(20));
  const Point gate = cast().m_lightdoor->m_position;
  // Offsets from the gate, all on its lower side, three of them well off to a side and close to
  // its line, where the straight way would run along the posts. He has 8 seconds to get 30 beyond
  // the gate by following the arrow.
  for (Point from : {Point{-200, -30}, {200, -30}, {700, -35}, {30, -200}}) {
    Role::current()->resetPosition(gate + from);
    EXPECT_TRUE(playUntil([&] { return Role::current()->m_position.y > gate.y + 30; }, 8))
        << "from " << from.x << "," << from.y;
  }
}

TEST_F(FirstBattle, HidesWhatIsNotThereYetAndWhatIsGone) {
  ASSERT_TRUE(playToStep(6));
  // The server's answer about the pet is pushed early on purpose: the pet then exists in the list
  // but must stay hidden until its scene.
  server.push(ProtocolDefine::PET_GetPetSkillAttributeOk, table({{"nPlayerId", ThePlayer::id()}}));
  run(1);
  const auto& pets = Role::current()->m_tPetManager.m_tPetList;
  ASSERT_FALSE(pets.empty());
  EXPECT_FALSE(pets.front()->m_bVisible) << "he comes later";
  ASSERT_TRUE(playToStep(28));
  // Looks the element up anew at each call, since it is expected to disappear from the layer.
  const auto ring = [] { return world().map.getObjLayer().getChildElement("ani_effect_par042_1"); };
  EXPECT_TRUE(ring());
  EXPECT_TRUE(playUntil([&] { return cast().m_boss->isDying(); }, 10));
  EXPECT_FALSE(ring());
}

/// Once it may open fire, his soldier does so for the key that he has held since the warning.
TEST_F(FirstBattle, AFireKeyHeldSinceTheWarningFiresAfterIt) {
  ASSERT_TRUE(playToStep(22));
  beginner.letGo();
  Keyboard::send(Keyboard::keyDown, ' ');
  // The beginner stays out of it here, so the key sent down once in step 22 is all that can open
  // fire. Step 25 must still hold it back, and step 26 lets it through.
  ASSERT_TRUE(runUntil([] { return step() == 25; }, 30)) << step();
  EXPECT_FALSE(Role::current()->m_bShotSwitchOpen);
  ASSERT_TRUE(runUntil([] { return step() == 26; }, 10)) << step();
  run(0.5);
  EXPECT_TRUE(Role::current()->m_bShotSwitchOpen);
}

TEST_F(FirstBattle, KeysWalkOnlyOnceTheStickIsThere) {
  ASSERT_TRUE(playToStep(1));
  const Point start = world().role->m_position;
  Keyboard::send(Keyboard::keyDown, 'W');
  run(1);
  Keyboard::send(Keyboard::keyUp, 'W');
  // Exact equality is meant: not even a small slip is allowed before the stick appears. Later the
  // same key alone has to carry him from step 5 to step 7 or beyond.
  EXPECT_EQ(world().role->m_position, start);
  ASSERT_TRUE(playToStep(5));
  Keyboard::send(Keyboard::keyDown, 'W');
  run(3);
  Keyboard::send(Keyboard::keyUp, 'W');
  EXPECT_GE(step(), 7);
}
}  // namespace
