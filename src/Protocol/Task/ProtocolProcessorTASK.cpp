// The messages of the task service: its requests, and what the replies make of the task records.
#include <algorithm>

#include "Global/Save/ServerRows.h"
#include "Global/State/GlobalDefine.h"
#include "Global/State/ThePlayer.h"
#include "Global/Text/Text.h"
#include "Global/Util/Modules.h"
#include "Global/View/Tips.h"
#include "Protocol/Groups.h"
#include "Protocol/Player/PlayerItems.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "Protocol/Task/TaskProcess.h"
#include "SDK/juxStatistic.h"
#include "core/registry.h"

namespace {
using namespace GlobalDefine;
using namespace ProtocolDefine;
using ProtocolProcessorCommon::send_ProtocolProcessor;
using TaskProcess::TaskNews;

// The page is begun in mergeTasks and ended in commitTaskCallBack. Both take the name from here,
// so that it is the same text.
std::string pageOf(const Value& taskId) { return "任务_" + taskId.toText(); }

// ---- the lists of a message

Ref<Table> tasksOf(const Table& message) {
  // A name standing alone gets its usual member name, as vnTaskId becomes m_nTaskId. The pairs are
  // those whose member is called differently.
  auto tasks = ServerRows::fromLists(message, {"vnTaskId",
                                               "vsTaskName",
                                               "vnTaskType",
                                               "vsTaskIcon",
                                               "vsTaskDesc",
                                               "vsTaskNpcText",
                                               "vsTaskPlayerText",
                                               "vnTaskTextPriority",
                                               {"vsTaskReceiveNpcText", "m_sTaskCompleteNpcText"},
                                               {"vsTaskReceivePlayerText", "m_sTaskCompletePlayerText"},
                                               {"vnTaskReceiveTextPriority", "m_nTaskCompleteTextPriority"},
                                               "vsTaskGuideValue",
                                               {"vsOpenFunction", "m_sTaskOpenFunction"},
                                               "vsNextTaskIds",
                                               "vsReceiveNpcCode",
                                               "vsSubmitNpcCode",
                                               "vnTaskStatus",
                                               {"vnNpcId", "m_nBattleNpcId"},
                                               "vsBattleNpcContent",
                                               "vsBattlePlayerContent",
                                               "vsBattleControrler"});
  // The message's own count decides how many of the rows are tasks.
  return Groups(tasks).next(message["nTaskCount"]);
}

// The targets of all tasks in the message stand in one list. The result remembers how far it has
// been read, so the caller takes out one task's share after another.
Groups targetsOf(const Table& message) {
  return Groups(
      ServerRows::fromLists(message, {"vsTargetText", "vsTargetValue", {"vbTargetIsFinish", "m_bIsFinish"}}));
}

// Read in the same way as the targets, with vnTaskItemCount giving the shares.
Groups rewardsOf(const Table& message) {
  return Groups(ServerRows::fromLists(message, {{"vnTaskItemId", "m_nItemId"},
                                                {"vsTaskItemName", "m_sItemName"},
                                                {"vsTaskItemIcon", "m_sItemIcon"},
                                                {"vnTaskItemDays", "m_nItemDays"},
                                                {"vnTaskItemNums", "m_nItemCount"}}));
}

/// A goal's rewards are named without the stone that they come in.
void shortenRewardNames(const Table& rewards) {
  constexpr std::string_view stone = "灵魂石:";
  for (const Value& reward : rewards.items()) {
    const std::string name = reward["m_sItemName"].textOr("");
    // Cuts everything up to the end of the mark, so "灵魂石:A" becomes "A"; a name without the mark
    // stays whole. Position and size both count bytes, so the wide characters do no harm.
    if (const size_t at = name.find(stone); at != name.npos)
      reward.table().set("m_sItemName", name.substr(at + stone.size()));
  }
}

// Nil stands for none so far, so the first id is always taken. The ids 12, 7, 9 leave 12, then 7,
// then 7.
void keepLowest(Value& lowest, const Value& id) {
  if (lowest.isNil() || id.number() < lowest.number()) lowest = id;
}

void addGranted(const Table& message, TaskNews& news) {
  // A message without items is normal and leaves both lists empty, which commitTaskCallBack takes
  // as nothing to show.
  if (!message.has("vnItemId")) return;
  const Ref<Table> items = PlayerProcess::formatItemList(message);
  for (int i = 1; i <= items->length(); ++i) {
    const Ref<Table> item = &items->get(i).table();
    news.granted.push_back(Record::create("ItemBase", item));
    // The flag is found by the item's index, so the formatted items must have the order of the
    // message. The entry refers to the same table as the record made from it above.
    if (message.has("vbIsStronger")) news.stronger.push_back({message["vbIsStronger"][i].truthy(), item});
  }
}

// ---- a task has been handed in

/// Takes the new tasks in and the committed one out.
void mergeTasks(const TaskNews& news, const Value& committed) {
  // The first tasks may come while the player has no task record yet. It is made here with no new
  // marks, and markAsNew relies on it afterwards.
  if (!findPlayerRecord("PlayerTask")) playerRecord("PlayerInfo").setIn("PlayerTask", "PlayerNewTask", "");
  Record& held = playerRecord("PlayerTask");
  const Ref<Table> tasks = &news.playerTask->get("m_tPlayerTaskInfoList").table();
  held.insertList("PlayerTaskInfoList", tasks);
  for (const Value& task : tasks->items()) juxStatistic::beginLogPageView(pageOf(task["m_nTaskId"]));
  // The reply carries only the new tasks, so the one handed in has to be taken out here. Pointers
  // to it from getTaskById must not be used after this.
  held.removeData("PlayerTaskInfoList", {committed});
  // Nil says that the reply brought no task of this kind, and the current id then stays as it was.
  // The same holds for the goal below.
  if (!news.mainId.isNil()) held.set("PlayerCurTaskId", news.mainId);
  if (!news.goalId.isNil()) held.set("PlayerCurGuildTaskId", news.goalId);
}

void markAsNew(const std::vector<int>& sideIds) {
  Record& held = playerRecord("PlayerTask");
  std::string marks = held.get("PlayerNewTask").textOr("");
  // Puts each id between commas, so that a search for ",5," does not hit 15. From an empty text, 5
  // and 8 make ",5,8,"; adding 9 later makes ",5,8,,9,", where the doubled comma does no harm to
  // such a search.
  for (int id : sideIds) marks.append(",").append(std::to_string(id));
  held.set("PlayerNewTask", marks + ",");
  GlobalFunc::chgNew("bNewTaskNotice", true);
}

/// Opens the reward window, and makes what is queued wait for it.
void openRewardWindow(const TaskNews& news, const Value& taskName) {
  constexpr int beforeAll = -9999, ofTask = 2;
  // The entry waits for the window under the name of the call that opens it, and its very low
  // index is to place it ahead of the others. It is moved into the queue, so it must be complete
  // before that line.
  PopupEntry wait = waitForWindow("WndGetReward");
  wait.sName = "WndGetReward:onOpenGetReward";
  wait.nIndex = beforeAll;
  GlobalFuncOrder::insertRecordSpecial(std::move(wait));
  if (Object* window = Modules::tell("WndGetReward:onOpenGetReward").objectOrNull())
    window->call("setWndData", table({{"tRewardList", listOf(news.granted)}, {"sMark", taskName}}), ofTask);
}

void showGranted(const TaskNews& news, const Value& taskName) {
  // Decided by whether the reply brings a new goal, not by the type of the task handed in. With a
  // goal every item is shown singly and there is no reward window; otherwise the window lists them
  // all, and only those that chkIsNeedShow picks are shown singly as well.
  const bool ofGoal = !news.goalId.isNil();
  if (!ofGoal) openRewardWindow(news, taskName);
  for (const Ref<Record>& item : news.granted)
    if (ofGoal || PlayerProcess::chkIsNeedShow(*item))
      Modules::tell("WndGetRareItem:openWnd", "RecordAll", item);
  // The stronger items are added to the shared list before the offer is queued, so they are there
  // when its turn comes. The offer is queued even if this reply adds none.
  std::ranges::copy(news.stronger, std::back_inserter(GlobalData.m_tStrongerList));
  constexpr const char* offer = "WndGetEquip:doShowGetEquip";
  GlobalFuncOrder::insertRecordSpecial(
      {.sName = offer, .work = NamedFunctions::find(offer), .DataIn = "insertRecordSpecial", .nIndex = 0});
}

void parse_TASK_GetTaskListOk(const Table& reply) {
  if (reply["bHasNew"].truthy()) GlobalFunc::chgNew("bNewTaskNotice", true);
  // The records are replaced first, and isPointTask runs only after that and only if the list has
  // a main task.
  if (!TaskProcess::setPlayerTaskList(reply).mainId.isNil()) TaskProcess::isPointTask();
}

ON_LOAD(ProtocolProcessorCommon::addProcessor(
            "TASK", {{TASK_GetTaskListOk, callback<&parse_TASK_GetTaskListOk>()},
                     {TASK_ReceiveTaskOk, callback<&TaskProcess::receiveTaskCallBack>()},
                     {TASK_CommitTaskOk, callback<&TaskProcess::commitTaskCallBack>()},
                     {TASK_StatusChanged, callback<&TaskProcess::statusChangedCallBack>()}});)
}  // namespace

// ---- requests

void TaskProcess::requestTaskList() {
  const Record* player = findPlayerRecord("PlayerInfoBase");
  // Before the player's id is known there is nobody to ask for, so nothing is sent.
  if (player && !player->get("PlayerId").isNil())
    send_ProtocolProcessor(TASK_GetTaskList, table({{"nPlayerId", ThePlayer::id()}}), false, true);
}

void TaskProcess::receiveTask(int playerId, int taskId) {
  send_ProtocolProcessor(TASK_ReceiveTask, table({{"nPlayerId", playerId}, {"nTaskId", taskId}}));
}

void TaskProcess::commitTask(const Record& task) {
  // Collects one member from all rewards. Each column goes through the same list in the same
  // order, so index i means the same reward in all five. A task without rewards sends empty lists.
  auto column = [&](std::string_view member) {
    auto values = list();
    for (const Value& reward : task.get("TaskItem").itemsOrNone())
      values->append(Record::from(reward)->get(member));
    return values;
  };
  send_ProtocolProcessor(TASK_CommitTask, table({{"nPlayerId", ThePlayer::id()},
                                                 {"nTaskId", task.get("TaskId")},
                                                 {"vnItemId", column("ItemId")},
                                                 {"vsItemName", column("ItemName")},
                                                 {"vsItemIcon", column("ItemIcon")},
                                                 {"vnDays", column("ItemDays")},
                                                 {"vnCount", column("ItemCount")}}));
}

void TaskProcess::finishTalkTask(std::string_view npcCode) {
  // Takes the number behind the first underscore: "npc_12" gives 12. Without an underscore find
  // gives npos, which plus 1 wraps to 0, so the whole code is read and "12" gives 12 too. If what
  // is left is no number, nothing is sent.
  const Value id = Value(npcCode.substr(npcCode.find('_') + 1)).toNumber();
  if (id.isNumber())
    send_ProtocolProcessor(TASK_FinishTalkTask, table({{"nPlayerId", ThePlayer::id()}, {"nNpcId", id}}));
}

// ---- replies

TaskNews TaskProcess::formatPlayerTask(const Table& message) {
  // Changes no records: it only sorts the message into news. So the list reply can replace the
  // player's tasks with it, while the reply to a commit merges it into them.
  TaskNews news;
  const Ref<Table> tasks = tasksOf(message);
  // Both are read on from task to task, so each task must take its share exactly once and in
  // order. With target counts of 2 and 1, the first task gets rows 1 and 2 and the second row 3.
  Groups targets = targetsOf(message), rewards = rewardsOf(message);
  for (int i = 1; i <= tasks->length(); ++i) {
    Table& task = tasks->get(i).table();
    const std::string opens(Util::trim(task["m_sTaskOpenFunction"].textOr("")));
    // A text of nothing but blanks becomes nil, so that a task which opens nothing can be told by
    // that alone.
    task.set("m_sTaskOpenFunction", opens.empty() ? nil : Value(opens));
    task.set("m_tTaskTarget", targets.next(message["vnTargetCount"][i]));
    task.set("m_tTaskItem", rewards.next(message["vnTaskItemCount"][i]));

    const Value &id = task["m_nTaskId"], &type = task["m_nTaskType"];
    // Of several main tasks the one with the lowest id becomes the current one, and likewise for
    // goals. Side tasks have no current one, so all their ids are collected.
    if (type == TaskType::MAINLINE) keepLowest(news.mainId, id);
    if (type == TaskType::BRANCH) news.sideIds.push_back(id.integer());
    if (type == TaskType::GUILDGET) {
      // Works on the rewards set just above, so it must stay behind that step.
      shortenRewardNames(task["m_tTaskItem"].table());
      keepLowest(news.goalId, id);
    }
  }
  // Built after the loop, since the lowest ids are certain only when all tasks have been seen.
  news.playerTask = table({{"m_tPlayerTaskInfoList", tasks},
                           {"m_nPlayerCurTaskId", news.mainId},
                           {"m_nPlayerCurGuildTaskId", news.goalId}});
  addGranted(message, news);
  return news;
}

// Puts the message's list in place of the whole task record, so it fits only a message that holds
// all tasks.
TaskNews TaskProcess::setPlayerTaskList(const Table& message) {
  TaskNews news = formatPlayerTask(message);
  playerRecord("PlayerInfo").set("PlayerTask", news.playerTask);
  return news;
}

void TaskProcess::receiveTaskCallBack(const Table& reply) {
  // A refusal shows the server's message and leaves the task's status alone.
  if (!reply["bIsSuccess"].truthy()) return Tips::openBox(Tips::Yes, reply["sMessage"].textOr(""), {}, true);
  if (Record* task = getTaskById(reply["nTaskId"])) task->set("TaskStatus", TaskStatus::ACCEPTED);
}

/// An open task list follows the records by itself.
void TaskProcess::commitTaskCallBack(Table& reply) {
  constexpr int stepsOfTaskList = 55;
  const Value committed = reply["nCommitTaskId"];
  const Record* task = getTaskById(committed);
  // The name is taken now because mergeTasks removes the task, and the reward window needs it
  // after that. It is nil if the task is not among the records.
  const Value name = task ? task->get("TaskName") : nil;
  juxStatistic::endLogPageView(pageOf(committed));
  GlobalFunc::dealItemBuffOtherInfo(reply);
  if (GlobalData.m_tTeach.m_nCurStep == stepsOfTaskList) Modules::tell("CellTeach:nextTeach");
  const TaskNews news = formatPlayerTask(reply);
  // Comes before the steps below, which build on the merged records: markAsNew writes into the
  // task record that this call makes if it is missing. The windows are brought up to date last,
  // when all of that is done.
  mergeTasks(news, committed);
  if (!news.sideIds.empty()) markAsNew(news.sideIds);
  if (!news.granted.empty()) showGranted(news, name);
  if (!news.mainId.isNil()) isPointTask();
  GlobalFunc::updateWndStuff();
}

void TaskProcess::statusChangedCallBack(const Table& push) {
  Record* task = getTaskById(push["nTaskId"]);
  if (!task) return;
  // A push without a count changes only the status, and the targets stay. With one, all its rows
  // belong to this single task, so one share is taken.
  if (!push["nTargetCount"].isNil()) task->set("TaskTarget", targetsOf(push).next(push["nTargetCount"]));
  task->set("TaskStatus", push["nTaskStatus"]);
  // Asked only after targets and status are both set, so that the answer rests on the new state.
  if (isFinished(*task)) GlobalFunc::chgNew("bNewTask", true);
}
