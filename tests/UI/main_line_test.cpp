// The tasks of the practice server, played with fingers.
#include "Battle/World/World.h"
#include "UI/Talk/WndTalking.h"
#include "UI/Task/WndTaskList.h"
#include "UI/Teach/CellTeach.h"
#include "UI/Teach/CellTownIntroduction.h"
#include "UI/Teach/teachData.h"
#include "app/beginner.h"
#include "platform/ui/touch.h"
#include "server/Campaign.h"
#include "server/TaskBook.h"
#include "tests/support/follower.h"

namespace {
using namespace ProtocolDefine;

int mainTaskId() {
  const Record* task = TaskProcess::mainTask();
  return task ? task->get("TaskId").integer() : 0;
}

/// Makes him a new account's role, and plays its first battle.
void beginAnew(Follower& player) {
  player.role().set("bIsNew", true);
  PopUp::unattended = true;
  GlobalFunc::returnSceneLogin();
  ASSERT_TRUE(player.runUntil([] { return SpriteManage::isInBattleSceneEx(); }, 30));
  PopUp::unattended = false;
  Beginner beginner;
  for (int frame = 0; frame < 300 * 30 && (!player.isInTown() || CellTownIntroduction::isTownTeaching());
       ++frame) {
    Director::frame(1.0 / 30);
    player.server.pump();
    beginner.play();
  }
  beginner.letGo();
}

auto atStage(int id) {
  return [id](Table& role) {
    Campaign campaign(role);
    campaign.advanceTo(campaign.stage(id));
  };
}

TEST(MainLine, IsPlayedFromANewAccountToItsEnd) {
  Follower player(1);
  beginAnew(player);
  for (const Value& task : TaskBook::all()) {
    if (task["type"] != "main") continue;
    ASSERT_TRUE(player.playUntil([&] { return player.hasDone(task["id"].integer()); }))
        << "task " << task["id"] << ", step " << CellTeach::currentStep() << ": " << player.state();
  }
  player.run(1);
  EXPECT_EQ(mainTaskId(), 0);
  EXPECT_EQ(GameSceneTown::getInstance()->m_nSceneId, 3);
  for (auto step : {"1-1", "1-4", "1-5", "3-2", "3-3", "3-4", "55-1", "55-2", "91-2", "92-2", "92-3", "92-4",
                    "92-11", "92-12"})
    EXPECT_TRUE(player.tappedSteps.contains(step)) << step;
}

/// The chains that the main line doesn't meet, each by the script that starts it.
TEST(Lessons, ArePlayedToTheirEnds) {
  const std::pair<const char*, const char*> lastSteps[] = {
      {R"([{"type": 3, "subType": 14}])", "6-1"},
      {R"([{"type": 3, "subType": 9}])", "12-2"},
      {R"([{"type": 3, "subType": 37}])", "15-3"},
      {R"([{"type": 3, "subType": 18}])", "18-1"},
      {R"([{"type": 3, "subType": 25}])", "25-1"},
      {R"([{"type": 3, "subType": 28}])", "28-1"},
      {R"([{"type": 3, "subType": 34}])", "34-3"},
      {R"([{"type": 3, "subType": 4}])", "13-3"},
      {R"([{"type": 3, "subType": 3}])", "7-3"},
      {R"([{"type": 3, "subType": 31}])", "11-3"},
      {R"([{"type": 3, "subType": 24}])", "24-2"},
      {R"([{"type": 3, "subType": 12, "bossId": 50002}])", "66-3"},
      {R"([{"type": 9, "subType": 95, "chapterId": 1}])", "95-1"},
      {R"([{"type": 9, "subType": 17, "limitLevel": 99}])", "55-6"}};
  Follower player([](Table& role) {
    role.set("nPlayerLevel", 30);
    Roles::addItem(role, 9002, 1);
  });
  Director::setFrameSize({2340, 1080});
  for (auto [script, last] : lastSteps) {
    ASSERT_TRUE(TaskProcess::doChkGuideScript(script)) << script;
    EXPECT_TRUE(player.followSteps()) << script << " waits at " << CellTeach::currentStep();
    EXPECT_TRUE(player.tappedSteps.contains(last)) << script;
    player.run(2);
    if (!player.isInTown()) {  // the last step has begun a battle
      ASSERT_TRUE(player.runUntil([] { return SpriteManage::isInBattleSceneEx(); }, 30)) << player.state();
      player.logInAgain();
    }
    player.closeWindows();
  }
}

TEST(MainLine, GoesOnAfterAClosedProgramALostConnectionAndARefusal) {
  Follower player(1);
  ASSERT_TRUE(player.playUntil([] { return CellTeach::currentStep() == "92-3"; }));
  player.logInAgain();

  player.role().set("nCurrPointsId", 1000);  // the server refuses the stage
  ASSERT_TRUE(player.playUntil([&] { return Finger::shows("listText_WndShowTip"); }));
  EXPECT_FALSE(GlobalData.m_tTeach.m_bTeach);
  player.agree();
  player.role().set("nCurrPointsId", 1001);
  player.closeWindows();

  ASSERT_TRUE(player.playUntil([&] { return player.isInTown() && WndTalking::isExist(); }));
  const int gold = player.role()["nPlayerGold"].integer();
  Driver::key(' ');
  EXPECT_EQ(Finger::textOf("txtTalk_WndTalking"), "还有多少感染者？");
  Driver::key(Keyboard::enter);
  player.server.setSilent(true);
  Driver::key(27);
  player.run(0.5);
  player.server.cut();
  player.server.setSilent(false);
  PopUp::unattended = true;  // he agrees to reconnect
  ASSERT_TRUE(player.runUntil([] { return mainTaskId() == 102; }, 30)) << player.state();
  EXPECT_EQ(player.role()["nPlayerGold"], gold + 150);
}

TEST(MainLine, AForcedStageWithoutStaminaLetsHimGo) {
  Follower player([](Table& role) { role.set("nMobility", 0); });
  ASSERT_TRUE(player.playUntil([] { return CellTeach::currentStep() == "92-3"; }));
  for (int tries = 0; tries < 3; ++tries) {
    player.tap("btn_BattleNow_WndPointDetail");
    player.run(1);
    while (PopUp::top()) PopUp::top()->dismiss(GlobalDefine::MsgBoxRet::RET_CANCEL);
    player.run(0.2);
  }
  EXPECT_FALSE(GlobalData.m_tTeach.m_bTeach);
}

TEST(MainLine, AStageOfTheStoryBeginsWithItsTalkUntilItIsWon) {
  Follower player(atStage(1005));
  ASSERT_TRUE(player.playUntil([] { return SpriteManage::isInBattleSceneEx() && WndTalking::isExist(); }));
  player.run(0.2);
  EXPECT_EQ(Finger::textOf("txtNpc_WndTalking"), "军医小兰");
  player.picture("talk_before_battle");
  ASSERT_TRUE(player.playUntil([&] { return player.isInTown(); }));
  EXPECT_FALSE(TaskProcess::chkMainTalking(1, 1005));
}

TEST(SideTasks, OneOpensAFeatureAndIsPaidFromTheList) {
  Follower player(4);
  player.role().set("nCurrentExp", Roles::experienceFor(4));
  Roles::reward(*player.server.visitorOf(player.role()), 0, 0);
  player.ask();
  player.run(1);
  EXPECT_FALSE(GlobalData.isOpen("Gold"));
  player.closeWindows();

  TaskProcess::doTask(TaskProcess::getTaskById(503));
  player.run(0.5);
  ASSERT_TRUE(player.followSteps());
  player.closeWindows();
  player.tapMenu("Task");
  player.picture("task_list");
  player.tap("btnDone_CellTaskList");
  EXPECT_EQ(Finger::textOf("txtMark_WndGetReward"), "军需筹款");
  player.picture("task_reward");
  player.logInAgain();
  EXPECT_TRUE(GlobalData.isOpen("Gold"));
  EXPECT_FALSE(TaskProcess::getTaskById(503));
}
}  // namespace
