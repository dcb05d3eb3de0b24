/*
 * Checks what the player sees in town: the main menu, the task button and task list, the message
 * ticker and the map for travelling. Tests put their state straight into GlobalData and let the
 * town run, because several parts notice a change only after a moment. Where a request matters, a
 * TestServer records what was sent. It gets its reply from the test, so the time before the answer
 * can be checked too.
 */
#include <gtest/gtest.h>

#include "Global/State/RedDots.h"
#include "Global/Text/LangMgr.h"
#include "Records/Record.h"
#include "UI/Feature/OpenFeature.h"
#include "UI/Task/TaskGuide.h"
#include "UI/Task/WndTaskGuide.h"
#include "UI/Task/WndTaskList.h"
#include "UI/TownHud/CellHeadAndTaskBtn.h"
#include "UI/TownHud/CellMainMenu.h"
#include "UI/TownHud/CellSystemBroadcastMsg.h"
#include "UI/TownHud/WndSelectBigMap.h"
#include "core/registry.h"
#include "platform/ui/driver.h"
#include "platform/ui/touch.h"
#include "platform/ui/widgets.h"
#include "tests/support/errors.h"
#include "tests/support/server.h"
#include "tests/support/town.h"

namespace {

// Returns a new table at each call, so a test may add fields to it without touching another task.
// The one target stays unmet whatever the status says.
Ref<Table> task(int id, int type, int status, std::string_view name) {
  return table(
      {{"m_nTaskId", id},
       {"m_sTaskName", name},
       {"m_nTaskType", type},
       {"m_nTaskStatus", status},
       {"m_sTaskDesc", "清理登陆点附近的怪物，为后续部队打开通道。"},
       {"m_tTaskItem", list({table({{"m_sItemName", "金币"},
                                    {"m_sItemIcon", "item_gold.png"},
                                    {"m_nItemCount", 500},
                                    {"m_nItemId", 1003},
                                    {"m_nItemDays", -1}})})},
       {"m_tTaskTarget",
        list(
            {table({{"m_sTargetText", "通关登陆点"}, {"m_sTargetValue", "0/1"}, {"m_bIsFinish", false}})})}});
}

struct TownHud : testing::Test {
  Town town;

  // Replaces the whole list. The current main task is fixed as 1 and the guild task as 2, so the
  // ids passed to task() matter. With an empty list these two ids lead to no task.
  void hold(std::initializer_list<Value> tasks) {
    GlobalData.m_tPlayerInfo->set("PlayerTask", table({{"m_tPlayerTaskInfoList", list(tasks)},
                                                       {"m_nPlayerCurTaskId", 1},
                                                       {"m_nPlayerCurGuildTaskId", 2}}));
  }
};
using GlobalDefine::TaskStatus::ACCEPTED, GlobalDefine::TaskStatus::FINISHED;
using GlobalDefine::TaskType::GUILDGET, GlobalDefine::TaskType::MAINLINE, GlobalDefine::TaskType::BRANCH;

}  // namespace

// ---- main menu

TEST_F(TownHud, TheMenuHasAButtonForWhatIsOpen) {
  std::vector<Value> opened;
  // Stands in for the shop and records the page it was asked for. It captures a local, so it is
  // meant for this test alone.
  NamedFunctions::replace("WndAllShop:onOpenWnd",
                          callback([&](const Value& page) { opened.push_back(page); }));
  GlobalData.m_tMenuOpenStatus["Pet"] = false;
  town.enter();
  EXPECT_TRUE(CellMainMenu::getPositionByKeyOut("ShopVip").isNil());
  GlobalData.m_tMenuOpenStatus["ShopVip"] = true;  // as a task does, without a word to the menu
  // Nobody told the menu of the change, so it has to find out by itself; a little over a second
  // must be enough.
  town.run(1.1);
  Value at = CellMainMenu::getPositionByKeyOut("ShopVip");
  // Has to be a table before its fields are read below.
  ASSERT_TRUE(at.isTable());
  EXPECT_TRUE(CellMainMenu::getPositionByKeyOut("Pet").isNil());

  // The menu gives places as fractions of the window, counted from 1: x first, then y.
  Driver::tap({at[1].number() * 960, at[2].number() * 640});
  EXPECT_EQ(opened, std::vector{Value(GlobalDefine::ShopType::VIPSHOPS)});
}

TEST_F(TownHud, ADotShowsAtOnceWhereSomethingIsNew) {
  GlobalData.m_tMenuOpenStatus["Friend"] = true;
  GameSceneTown& scene = town.enter();
  // Adds up the visible marks, each counting as 0 or 1. The buttons are collected anew at each
  // call.
  auto dots = [&] {
    int count = 0;
    for (const auto& button : scene.root().getChildElement("conPlayer_CellMainMenu")->getChildren())
      count += button->getChildElement("imgNew_CellMenuButton")->getVisible();
    return count;
  };
  EXPECT_EQ(dots(), 0);
  // No time passes between the change and the check, so the dot has to follow within the call
  // itself.
  GlobalFunc::chgNew("bNewFriend", true);
  EXPECT_EQ(dots(), 1);
  GlobalFunc::chgNew("bNewFriend", false);
  EXPECT_EQ(dots(), 0);
}

TEST_F(TownHud, WhatTheGameLacksSaysSo) {
  GameSceneTown& scene = town.enter();
  openFeature("");
  EXPECT_TRUE(scene.root().getChildElement("WndShowAutoTip"));
  // Taken before the failing call and held by reference, so the error reported afterwards shows up
  // in it.
  const auto& errors = expectErrors();
  guarded([] { openFeature("WndNowhere:onOpenWnd"); });
  EXPECT_EQ(errors, std::vector<std::string>{"nobody offers WndNowhere:onOpenWnd"});
}

TEST_F(TownHud, LevelsOpenFeatures) {
  GlobalData.m_tMenuOpenLevel = {{"Pet", 8}, {"Gem", 16}, {"Badge", 5}};
  for (auto key : {"Pet", "Gem"}) GlobalData.m_tMenuOpenType[key].sOpenType = "openByLevel";
  GlobalData.m_tMenuOpenType["Badge"].sOpenType = "openByTask";
  town.enter();
  // At level 10, Pet (8) opens and Gem (16) does not. Badge needs only 5, but it opens by a task,
  // so the level must leave it closed.
  CellMainMenu::_openByLevel(10);
  EXPECT_FALSE(CellMainMenu::getPositionByKeyOut("Pet").isNil());
  EXPECT_TRUE(CellMainMenu::getPositionByKeyOut("Gem").isNil());
  EXPECT_TRUE(CellMainMenu::getPositionByKeyOut("Badge").isNil());
}

TEST_F(TownHud, TheMenuStaysUnfoldedWhileATutorialPointsAtIt) {
  GlobalData.m_tMenuOpenStatus["Pack"] = true;
  GameSceneTown& scene = town.enter();
  const HXUIElement& features = *scene.root().getChildElement("conPlayer_CellMainMenu");
  Driver::tap("btnPush_CellMainMenu");
  EXPECT_FALSE(features.getVisible());
  GlobalData.m_tTeach.m_bTeach = true;
  // Unfolds the menu that was just folded. While the lesson is on, the button cannot fold it
  // again; afterwards it can, with no further call to keepPush.
  CellMainMenu::keepPush(true);
  EXPECT_TRUE(features.getVisible());
  Driver::tap("btnPush_CellMainMenu");
  EXPECT_TRUE(features.getVisible());
  GlobalData.m_tTeach.m_bTeach = false;
  Driver::tap("btnPush_CellMainMenu");
  EXPECT_FALSE(features.getVisible());
}

// ---- tasks

Value handedIn(TestServer& server) {
  server.run();
  const auto requests = server.received(ProtocolDefine::TASK_CommitTask);
  return requests.size() == 1 ? requests[0]->get("nTaskId") : nil;
}

TEST_F(TownHud, TheTaskButtonLeadsToTheMainTaskUnlessAGoalIsReached) {
  TestServer server;
  server.connect();
  playerRecord("PlayerInfoBase").set("PlayerId", 7);
  const Ref<Table> main = task(1, MAINLINE, GlobalDefine::TaskStatus::CANACCEPT, "警报");
  main->set("m_sReceiveNpcCode", "1_3");
  // The guild task is accepted but not finished, so the button goes for the main task and, as that
  // can be accepted, to the NPC who gives it.
  hold({main, task(2, GUILDGET, ACCEPTED, "灵魂石")});
  town.enter();
  Driver::tap("conMain_CellHeadAndTaskBtn");
  EXPECT_EQ(GlobalData.m_tTaskGuideInfo->get("sNPCID"), "1_3");
  // Otherwise this guide would still be running during the next part.
  TaskProcess::stopGuide();

  hold({main, task(2, GUILDGET, FINISHED, "灵魂石")});
  // Gives the button time to notice the new list before it is tapped.
  town.run(0.6);
  Driver::tap("conMain_CellHeadAndTaskBtn");
  ASSERT_TRUE(WndTaskGuide::isExist());
  town.run(0.5);
  Driver::tap("btnGo_WndTaskGuide");
  EXPECT_EQ(handedIn(server), 2);
  EXPECT_TRUE(WndTaskGuide::isExist()) << "until the server has taken it";
  // The list loses the task first and the reply comes after it; the window closes only then.
  hold({main});
  server.reply(ProtocolDefine::TASK_CommitTaskOk);
  town.run(1);
  EXPECT_FALSE(WndTaskGuide::isExist());

  hold({});
  town.run(1);
  Driver::tap("conMain_CellHeadAndTaskBtn");
  EXPECT_TRUE(WndTaskList::isExist()) << "without a task it shows that there is none";
}

TEST_F(TownHud, TheTaskListShowsFinishedTasksFirst) {
  TestServer server;
  server.connect();
  playerRecord("PlayerInfoBase").set("PlayerId", 7);
  // The finished task is held second, yet its button must be the one within reach.
  hold({task(1, MAINLINE, ACCEPTED, "警报"), task(3, BRANCH, FINISHED, "委托")});
  GlobalData.m_tIsNew->set("bNewTask", true);
  town.enter();
  WndTaskList::openWnd();
  town.run(0.5);
  // Opening the list is enough to clear the mark for new tasks.
  EXPECT_FALSE(GlobalData.m_tIsNew->get("bNewTask").truthy());
  Driver::tap("btnDone_CellTaskList");
  EXPECT_EQ(handedIn(server), 3);
}

TEST_F(TownHud, APressOnATaskFollowsThatTaskThoughTheListIsRenewedMeanwhile) {
  TestServer server;
  server.connect();
  playerRecord("PlayerInfoBase").set("PlayerId", 7);
  // A new table each time, as the renewed list would bring. The press therefore cannot rely on
  // finding the same table again.
  const auto first = [] { return task(1, MAINLINE, ACCEPTED, "警报"); };
  // Presses the button of the first task, renews the list while the finger is down and lifts it at
  // the same point. The point is worked out before the renewal, so another task may lie under the
  // finger by then.
  const auto pressWhile = [&](std::initializer_list<Value> renewed) {
    hold({first(), task(3, BRANCH, ACCEPTED, "委托")});
    WndTaskList::openWnd();
    town.run(0.5);
    const Point go = Driver::middleOf(*WndTaskList::instance()->root().getChildElement("btnGo_CellTaskList"));
    Touch::begin(0, go);
    hold(renewed);
    town.run(0.5);
    Touch::end(0, go);
    town.run(0.5);
  };
  town.enter();
  // Task 3 is finished now and moves to the top, under the finger. Lifting it must not hand in a
  // task that was never pressed.
  pressWhile({first(), task(3, BRANCH, FINISHED, "委托")});
  EXPECT_EQ(handedIn(server), nil) << "the other has moved to the top";
  WndTaskList::dealOutSide(OutSide::close);
  town.run(1);
  // The list is renewed with the same contents. The press must still count, although the renewal
  // came between its two halves.
  pressWhile({first(), task(3, BRANCH, ACCEPTED, "委托")});
  EXPECT_FALSE(WndTaskList::isExist()) << "the way leads out of the list";
}

// ---- messages

TEST_F(TownHud, SpecialMessagesRunFirst) {
  town.enter();
  auto* ticker = CellSystemBroadcastMsg::getScpObject();
  // The ordinary message is queued first, and the special one must still overtake it. After half a
  // second only the special queue is empty; the other gets its turn within the next ten seconds.
  ticker->m_tbMsgQueue.push_back(table({{"sMessage", "平常"}}));
  ticker->m_tbMsgQueueSpecial.push_back(table({{"sMessage", "特别"}}));
  town.run(0.5);
  EXPECT_TRUE(ticker->m_tbMsgQueueSpecial.empty());
  EXPECT_EQ(ticker->m_tbMsgQueue.size(), 1);
  town.run(10);
  EXPECT_TRUE(ticker->m_tbMsgQueue.empty());
}

// ---- other towns

TEST_F(TownHud, ThePlayerTravelsToTownsThatAreOpenToHim) {
  // The level decides whether a town can be entered: chapter 2 needs 9 and is open to this player,
  // chapter 3 needs 17 and is not.
  auto chapter = [](int id, int level) {
    return table({{"m_nSectionId", id}, {"m_nScenesId", id}, {"m_nNeedLevel", level}, {"m_bIsShow", true}});
  };
  GlobalData.m_tPlayerInfo->set(
      "MapSectionData",
      table({{"m_tMapPassSectionList", list({chapter(1, 1), chapter(2, 9), chapter(3, 17)})}}));

  town.enter();
  WndSelectBigMap::openWnd();
  town.run(0.5);
  for (double x : {240.0, 680.0}) Driver::tap({x, 400});  // he is there; not yet open
  EXPECT_TRUE(WndSelectBigMap::isExist());
  TestServer server;
  server.connect();
  // Chapter 2 lies halfway between the two places tapped before, (240 + 680) / 2 = 460. This tap
  // asks the server for the chapter and closes the map.
  Driver::tap({460, 400});
  server.run();
  EXPECT_EQ(server.received(ProtocolDefine::POINTS_GetChapterInfo).at(0)->get("nChapterId"), 2);
  EXPECT_FALSE(WndSelectBigMap::isExist());
}
