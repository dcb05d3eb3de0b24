/*
 * Feeds task replies, written as JSON, through the regular dispatch and checks the records, dots
 * and windows that result. hear turns the JSON into a full message, and the registered processors
 * then update the PlayerTask record. The checks read that record through TaskProcess and the
 * helpers held and part. A list reply replaces all tasks, while commits and status changes alter
 * the tasks already held.
 */
#include <gtest/gtest.h>

#include "Global/State/GlobalDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "Protocol/Task/TaskProcess.h"
#include "UI/Common/WndShowTip.h"
#include "UI/Item/WndGetRareItem.h"
#include "UI/Item/WndGetReward.h"
#include "platform/io/json.h"
#include "tests/support/scene.h"
#include "tests/support/server.h"

namespace {
using namespace ProtocolDefine;
using namespace TaskProcess;

struct TaskReplies : testing::Test {
  // The player must exist before replies arrive, since the tasks are stored below his record. His
  // level of 20 matters for the guild task.
  TaskReplies() {
    GlobalData.m_tPlayerInfo = Record::create(
        "PlayerInfo", table({{"m_tPlayerInfoBase", table({{"m_nPlayerId", 5}, {"m_nPlayerLevel", 20}})}}));
    showScene("SceneTown");
    ProtocolProcessorCommon::regAllProcessors();
  }
  static void hear(MessageId message, std::string_view json) {
    const Value fields = parseJson(json);
    // The count of tasks is taken from the list, so the JSON can leave it out. The counts of
    // targets and rewards inside a task must be written there by hand.
    if (fields["tasks"].isTable()) fields.table().set("nTaskCount", fields["tasks"].table().length());
    ProtocolProcessorCommon::dispatch(
        message, Replies::complete(*ProtocolSToC::get(message), {&fields.table()}, nullptr));
  }
  static const Value& held(std::string_view member) { return playerRecord("PlayerTask").get(member); }
  // The index counts from 1, and the task must be held, because the result of getTaskById is used
  // unchecked.
  static const Value& part(int taskId, std::string_view list, int index, std::string_view member) {
    return Record::from(getTaskById(taskId)->get(list)[index])->get(member);
  }
};

TEST_F(TaskReplies, TheListDealsTargetsAndRewardsOut) {
  hear(TASK_GetTaskListOk, R"({"bHasNew": true, "tasks": [
    {"nTaskId": 35, "nTaskType": 0, "sOpenFunction": " Pet ", "sTaskGuideValue": "[{\"isPoint\": \"1\"}]",
     "nTargetCount": 2, "targets": [{"sTargetText": "a", "bTargetIsFinish": true}, {"sTargetText": "b"}],
     "nTaskItemCount": 1, "rewards": [{"nTaskItemId": 1, "sTaskItemName": "灵魂石:甲"}]},
    {"nTaskId": 31, "nTaskType": 0, "sOpenFunction": " ", "sReceiveNpcCode": "1_2", "nTaskStatus": 2},
    {"nTaskId": 7, "nTaskType": 4, "nTaskStatus": 2, "sSubmitNpcCode": "1_3",
     "nTargetCount": 1, "targets": [{"sTargetText": "c"}],
     "nTaskItemCount": 1, "rewards": [{"nTaskItemId": 1, "sTaskItemName": "高级灵魂石:乙"}]}]})");
  // Two tasks have type 0, and 31 is the main one although 35 comes first in the list.
  EXPECT_EQ(mainTask(), getTaskById(31));
  EXPECT_EQ(goalTask(), getTaskById(7));
  // Targets are numbered within their task: "c" is the third in the message but the first of task
  // 7.
  EXPECT_EQ(part(7, "TaskTarget", 1, "TargetText"), "c");
  EXPECT_EQ(part(35, "TaskItem", 1, "ItemName"), "灵魂石:甲");
  // The reward of task 7 loses the part up to its colon, while that of task 35 keeps its whole
  // name.
  EXPECT_EQ(part(7, "TaskItem", 1, "ItemName"), "乙");
  EXPECT_EQ(getTaskById(35)->get("TaskOpenFunction"), "Pet");
  // Spaces around the name are dropped, and a name of nothing but spaces becomes nil.
  EXPECT_TRUE(getTaskById(31)->get("TaskOpenFunction").isNil());
  // The first target of 35 is finished, so the second is the open one. A task without targets
  // gives a count of -1.
  EXPECT_EQ(getNotFinishIndex(*getTaskById(35)).first, 2);
  EXPECT_EQ(getNotFinishIndex(*getTaskById(31)).count, -1);
  EXPECT_EQ(getTaskListByNpcId("1_2", {.CanAccept = true}).size(), 1u);
  EXPECT_FALSE(isTaskFinishedByNpcId("1_3")) << "goals aren't handed in at people";
  EXPECT_TRUE(GlobalData.m_tTeach.m_bKeep);
  EXPECT_TRUE(GlobalData.m_tIsNew->get("bNewTaskNotice").truthy());
  EXPECT_TRUE(isNeedGetGuildTask());
  // One level higher, at 21, the guild task is no longer asked for.
  playerRecord("PlayerInfoBase").set("PlayerLevel", 21);
  EXPECT_FALSE(isNeedGetGuildTask());

  // A reply without tasks is still a whole list, so it clears the held tasks and the current one.
  hear(TASK_GetTaskListOk, "{}");
  EXPECT_TRUE(heldTasks().empty());
  EXPECT_TRUE(held("PlayerCurTaskId").isNil());
}

TEST_F(TaskReplies, CommitsMergeAlsoWhereThereIsNoListYet) {
  hear(TASK_CommitTaskOk, R"({"nCommitTaskId": 1, "tasks": [
    {"nTaskId": 2, "nTaskType": 0}, {"nTaskId": 5, "nTaskType": 1}, {"nTaskId": 6, "nTaskType": 1}]})");
  hear(TASK_CommitTaskOk, R"({"nCommitTaskId": 2, "tasks": [{"nTaskId": 7, "nTaskType": 1}]})");
  // The second commit removes task 2 and adds 7, which leaves 5, 6 and 7.
  EXPECT_EQ(heldTasks().size(), 3u);
  // Each commit appends its new ids between commas, hence the double comma where two commits meet.
  // Task 2 is of type 0 and isn't noted.
  EXPECT_EQ(held("PlayerNewTask"), ",5,6,,7,");
  // The current id stays at 2 after that task is gone, so mainTask finds nothing.
  EXPECT_EQ(held("PlayerCurTaskId"), 2);
  EXPECT_FALSE(mainTask());
  EXPECT_EQ(GlobalFuncOrder::getCountRecordSpecial(), 0) << "nothing was granted";
}

TEST_F(TaskReplies, RewardsShowInTheirWindowButAGoalsOneByOne) {
  hear(TASK_CommitTaskOk, R"({"items": [{"id": 6001}]})");
  EXPECT_TRUE(WndGetReward::isExist() && WndGetRareItem::isClosed());
  // The first window must go, or the check that it is closed would fail after the second reply.
  GlobalFunc::clearAllWnd();
  hear(TASK_CommitTaskOk, R"({"tasks": [{"nTaskId": 8, "nTaskType": 4}], "items": [{"id": 6001}]})");
  EXPECT_TRUE(WndGetReward::isClosed() && WndGetRareItem::isExist());
}

TEST_F(TaskReplies, AcceptingAndProgressChangeOneTask) {
  hear(
      TASK_GetTaskListOk,
      R"({"tasks": [{"nTaskId": 3, "nTaskStatus": 0, "nTargetCount": 1, "targets": [{"sTargetText": "a"}]}]})");
  // Without bIsSuccess the reply is a refusal: its message shows as a tip and the task keeps its
  // status.
  hear(TASK_ReceiveTaskOk, R"({"nTaskId": 3, "sMessage": "no"})");
  EXPECT_TRUE(WndShowTip::isExist());
  EXPECT_EQ(getTaskById(3)->get("TaskStatus"), GlobalDefine::TaskStatus::CANACCEPT);
  hear(TASK_ReceiveTaskOk, R"({"nTaskId": 3, "bIsSuccess": true})");
  EXPECT_EQ(getTaskById(3)->get("TaskStatus"), GlobalDefine::TaskStatus::ACCEPTED);

  hear(TASK_StatusChanged, R"({"nTaskId": 4, "nTaskStatus": 2})");
  EXPECT_FALSE(GlobalData.m_tIsNew->get("bNewTask").truthy()) << "he doesn't hold it";
  hear(TASK_StatusChanged, R"({"nTaskId": 3, "nTaskStatus": 2})");
  EXPECT_TRUE(GlobalData.m_tIsNew->get("bNewTask").truthy());
  // The status change brought no targets, so those of the task are gone as well.
  EXPECT_TRUE(getTaskById(3)->get("TaskTarget").isNil());
}
}  // namespace
