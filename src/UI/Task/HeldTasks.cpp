/*
 * Reads the held tasks from the player's PlayerTask record and passes each action on them to
 * TaskProcess by name, through openFeature. Lookups go to the record anew each time, and a missing
 * record or list gives an empty vector or null.
 */
#include "UI/Task/HeldTasks.h"

#include "Global/State/GlobalData.h"
#include "Global/State/GlobalDefine.h"
#include "UI/Feature/OpenFeature.h"

namespace {
using namespace GlobalDefine;

// idMember names the field that holds a task's id; that id is then the key into
// PlayerTaskInfoList.
Record* taskById(std::string_view idMember) {
  const Record* tasks = findPlayerRecord("PlayerTask");
  const Table* all = tasks ? tasks->get("PlayerTaskInfoList").tableOrNull() : nullptr;
  return all ? Record::from(all->get(tasks->get(idMember))) : nullptr;
}
}  // namespace

std::vector<Ref<Record>> HeldTasks::all() {
  std::vector<Ref<Record>> held;
  const Record* tasks = findPlayerRecord("PlayerTask");
  if (const Table* list = tasks ? tasks->get("PlayerTaskInfoList").tableOrNull() : nullptr)
    for (const auto& [id, task] : *list) held.push_back(Record::from(task));
  return held;
}

Record* HeldTasks::main() { return taskById("PlayerCurTaskId"); }
Record* HeldTasks::goal() { return taskById("PlayerCurGuildTaskId"); }

bool HeldTasks::isFinished(const Record& task) { return task.get("TaskStatus") == TaskStatus::FINISHED; }

std::string HeldTasks::nextTarget(const Record& task) {
  const Table* targets = task.get("TaskTarget").tableOrNull();
  if (!targets) return task.get("TaskDesc").textOr("");
  std::string text;
  // Text is overwritten until the first unfinished target: with only the first of three finished
  // it stops at the second, with all finished it keeps the last.
  for (const Value& entry : targets->items()) {
    const Record* target = Record::from(entry);
    if (!target) continue;
    text = target->get("TargetText").textOr("") + " " + target->get("TargetValue").textOr("");
    if (!target->get("IsFinish").truthy()) break;
  }
  return text;
}

void HeldTasks::follow(Record& task) { openFeature("TaskProcess:doTask", &task); }

void HeldTasks::handInOrFollow(Record& task) {
  if (isFinished(task))
    openFeature("TaskProcess:commitTask", &task);
  else
    follow(task);
}
