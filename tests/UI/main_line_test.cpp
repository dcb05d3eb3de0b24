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
#include "tests/support/phone.h"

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

TEST(MainLine, IsPlayedOnAPhoneFromANewAccountToItsEnd) {
  const Phone device;
  Follower player(1);
  beginAnew(player);
  bool losesLine = false;
  for (const Value& task : TaskBook::all()) {
    if (task["type"] != "main") continue;
    if (losesLine = !losesLine; losesLine) player.server.cut();
    player.standStill(600);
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

TEST(MainLine, NamesTheTownThatItEntersFirst) {
  Follower player(1);
  EXPECT_FALSE(TaskProcess::chkMainFirstSection(1));
  TaskBook book(player.role());
  for (int id = 101; id <= 113; ++id) book.markDone(*TaskBook::find(id));
  TaskProcess::requestTaskList();
  player.run(0.5);
  EXPECT_TRUE(TaskProcess::chkMainFirstSection(2));
  EXPECT_FALSE(TaskProcess::chkMainFirstSection(1));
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
