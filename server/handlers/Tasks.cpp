// Tasks are listed, accepted and handed in, and the client hears of every change in them.
#include "Global/State/GlobalDefine.h"
#include "Protocol/ProtocolDefine.h"
#include "platform/io/json.h"
#include "server/Features.h"
#include "server/Items.h"
#include "server/Roles.h"
#include "server/TaskBook.h"

namespace {
using namespace ProtocolDefine;
using namespace GlobalDefine;

constexpr int askForTasksAgain = 1;

// ---- tasks as messages tell them

/// Nil in place of an empty list of rows.
Value orNone(const Ref<Table>& rows) { return rows->empty() ? nil : Value(rows); }

Ref<Table> statusOf(const TaskBook& book, const Table& task) {
  auto targets = list();
  for (const Value& target : task["targets"].itemsOrNone()) {
    const TaskBook::Progress progress = book.progressOf(task, target.table());
    targets->append(
        table({{"sTargetText", target["text"]},
               {"sTargetValue", std::to_string(progress.done) + "/" + std::to_string(progress.wanted)},
               {"bTargetIsFinish", progress.isMet()}}));
  }
  return table({{"nTaskId", task["id"]},
                {"nTaskStatus", book.statusOf(task)},
                {"nTargetCount", targets->length()},
                {"targets", orNone(targets)}});
}

void addRewards(const Table& task, Table& row) {
  auto rewards = list();
  for (const Value& reward : task["reward"].itemsOrNone()) {
    const Ref<Table> kind = Items::ofKind(reward["id"]);
    rewards->append(table({{"nTaskItemId", reward["id"]},
                           {"sTaskItemName", kind->get("name")},
                           {"sTaskItemIcon", kind->get("icon")},
                           {"nTaskItemDays", -1},
                           {"nTaskItemNums", reward["count"].integerOr(1)}}));
  }
  row.set("nTaskItemCount", rewards->length());
  row.set("rewards", orNone(rewards));
}

void addTalks(const Table& task, Table& row) {
  auto part = [&](const char* talk, const char* name) {
    return task[talk].isTable() ? task[talk][name] : nil;
  };
  auto firstSpeaker = [&](const char* talk) { return part(talk, "playerFirst").truthy() ? 1 : 0; };
  row.set("sTaskNpcText", part("offer", "npc").textOr(""));
  row.set("sTaskPlayerText", part("offer", "player").textOr(""));
  row.set("nTaskTextPriority", firstSpeaker("offer"));
  row.set("sTaskReceiveNpcText", part("handIn", "npc").textOr(""));
  row.set("sTaskReceivePlayerText", part("handIn", "player").textOr(""));
  row.set("nTaskReceiveTextPriority", firstSpeaker("handIn"));
  row.set("nNpcId", part("meeting", "who").integerOr(-1));
  row.set("sBattleNpcContent", part("meeting", "npc").textOr(""));
  row.set("sBattlePlayerContent", part("meeting", "player").textOr(""));
  row.set("sBattleControrler", std::to_string(firstSpeaker("meeting")));
}

std::string followUpsOf(const Table& task) {
  std::string ids;
  for (const Value& other : TaskBook::all())
    if (other["after"] == task["id"]) ids.append(ids.empty() ? "" : "|").append(other["id"].toText());
  return ids;
}

Ref<Table> rowOf(const TaskBook& book, const Table& task) {
  const Ref<Table> row = statusOf(book, task), script = book.scriptOf(task);
  row->set("sTaskName", task["name"]);
  row->set("nTaskType", TaskBook::typeOf(task));
  row->set("sTaskIcon", "");
  row->set("sTaskDesc", task["desc"]);
  row->set("sTaskGuideValue", script->empty() ? "" : toJson(script));
  row->set("sNextTaskIds", followUpsOf(task));
  row->set("sReceiveNpcCode", task["from"].textOr(""));
  row->set("sSubmitNpcCode", task["to"].textOr(""));
  row->set("sOpenFunction", task["opens"].textOr(""));
  addTalks(task, *row);
  addRewards(task, *row);
  return row;
}

// ---- what the client knows

/// The status of each task, by its id, as it was told last.
Table& told(Table& role) { return Roles::part(role, "tasksTold"); }

/// Gives whether the client knew something else.
bool noteTold(Table& role, const TaskBook& book, const Table& task) {
  const std::string id = task["id"].toText(), status = toJson(statusOf(book, task));
  if (told(role)[id] == status) return false;
  told(role).set(id, status);
  return true;
}

std::vector<const Table*> untold(Table& role, const TaskBook& book) {
  auto tasks = book.held();
  std::erase_if(tasks, [&](const Table* task) { return told(role).has(task->get("id").toText()); });
  return tasks;
}

Ref<Table> tell(Table& role, const TaskBook& book, const std::vector<const Table*>& tasks) {
  auto rows = list();
  for (const Table* task : tasks) {
    rows->append(rowOf(book, *task));
    noteTold(role, book, *task);
  }
  return table({{"nTaskCount", rows->length()}, {"tasks", rows}});
}

/// New tasks and rewards that wait light the red dot.
Ref<Table> taskList(Visitor& visitor, const Table&) {
  Table& role = *visitor.role;
  const TaskBook book(role);
  const auto isFinished = [&](const Table* task) { return book.statusOf(*task) == TaskStatus::FINISHED; };
  const bool hasNew = !untold(role, book).empty() || std::ranges::any_of(book.held(), isFinished);
  told(role).clear();
  Ref<Table> reply = tell(role, book, book.held());
  reply->set("bHasNew", hasNew);
  return reply;
}

/// Tasks that a level or a new day brings come with the whole list; progress comes task by task.
void pushChanges(Visitor& visitor) {
  Table& role = *visitor.role;
  if (!role.has("tasksTold")) return;
  const TaskBook book(role);
  if (!untold(role, book).empty()) return visitor.push(TASK_GetTaskListOk, taskList(visitor, *table()));
  for (const Table* task : book.held())
    if (noteTold(role, book, *task)) visitor.push(TASK_StatusChanged, statusOf(book, *task));
}

// ---- requests

Ref<Table> receiveTask(Visitor& visitor, const Table& request) {
  TaskBook book(*visitor.role);
  const Table* task = TaskBook::find(request["nTaskId"]);
  const bool isOffered = task && book.holds(*task);
  if (isOffered) {
    book.accept(*task);
    told(*visitor.role).set(task->get("id").toText(), "");  // it may be finished already: a push follows
  }
  return table({{"nTaskId", request["nTaskId"]},
                {"bIsSuccess", isOffered},
                {"sMessage", isOffered ? "" : "现在不能接取这个任务"}});
}

Ref<Table> finishTalk(Visitor& visitor, const Table& request) {
  TaskBook(*visitor.role).noteTalk(request["nNpcId"].integer());
  return table();
}

/// Pays from the server's own data. The same request again gets the same answer and nothing more.
Ref<Table> commitTask(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  TaskBook book(role);
  const Table* task = TaskBook::find(request["nTaskId"]);
  Table& last = Roles::part(role, "lastTask");
  visitor.isRepeat = task && book.isDone(*task) && last["id"] == request["nTaskId"];
  if (!visitor.isRepeat) {
    if (!task || !book.holds(*task)) refuse("没有这个任务", askForTasksAgain);
    if (book.statusOf(*task) != TaskStatus::FINISHED) refuse("任务尚未完成", askForTasksAgain);
    book.markDone(*task);
    told(role).remove(task->get("id").toText());
    last.set("id", task->get("id"));
    last.set("items", Roles::give(role, task->get("reward").table()));
    Roles::reward(visitor, 0, 0);  // experience among the items may bring a level
  }
  Ref<Table> reply = tell(role, book, untold(role, book));
  reply->set("nCommitTaskId", last["id"]);
  reply->set("items", last["items"]);
  return reply;
}

const Feature tasks({.watch = pushChanges});

const Answers answers = {
    {TASK_GetTaskList, taskList},
    {TASK_ReceiveTask, receiveTask},
    {TASK_FinishTalkTask, finishTalk},
    {TASK_CommitTask, commitTask},
};
}  // namespace
