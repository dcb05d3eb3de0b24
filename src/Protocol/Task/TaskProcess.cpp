// Questions about the held tasks, and the rules that read their guide scripts.
#include "Protocol/Task/TaskProcess.h"

#include <algorithm>

#include "Global/Config/Config.h"
#include "Global/State/GlobalDefine.h"
#include "Global/State/ThePlayer.h"
#include "Protocol/Stages/MapProcess.h"
#include "platform/io/json.h"

namespace {
using namespace GlobalDefine;

// Null stands for a missing PlayerTask record as well as for a record without a list. The pointer
// is borrowed from the tree, so don't keep it beyond a change of the list.
const Table* taskList() {
  const Record* tasks = findPlayerRecord("PlayerTask");
  return tasks ? tasks->get("PlayerTaskInfoList").tableOrNull() : nullptr;
}

// The member holds an id, not the task itself, so each call looks the task up among the held ones
// and gives null for an id that isn't there.
Record* currentTask(std::string_view idMember) {
  const Record* tasks = findPlayerRecord("PlayerTask");
  return tasks ? TaskProcess::getTaskById(tasks->get(idMember)) : nullptr;
}

std::vector<Ref<Record>> tasksOfType(int type) {
  auto tasks = TaskProcess::heldTasks();
  // Erases from the fresh vector of heldTasks, so the player's own list stays as it is.
  std::erase_if(tasks, [type](const Ref<Record>& task) { return task->get("TaskType") != type; });
  return tasks;
}

Ref<Table> firstEntryOf(const Record& task) { return TaskProcess::entryOf(TaskProcess::scriptOf(task)); }
}  // namespace

// ---- the held tasks

std::vector<Ref<Record>> TaskProcess::heldTasks() {
  std::vector<Ref<Record>> held;
  if (const Table* tasks = taskList())
    for (const auto& [id, task] : *tasks) held.push_back(Record::from(task));
  return held;
}

Record* TaskProcess::getTaskById(const Value& taskId) {
  const Table* tasks = taskList();
  return tasks ? Record::from(tasks->get(taskId)) : nullptr;
}

Record* TaskProcess::mainTask() { return currentTask("PlayerCurTaskId"); }
Record* TaskProcess::goalTask() { return currentTask("PlayerCurGuildTaskId"); }

bool TaskProcess::isFinished(const Record& task) { return task.get("TaskStatus") == TaskStatus::FINISHED; }

bool TaskProcess::isAnotherToDo(const Record& task, const Value& taskId) {
  return !isFinished(task) && task.get("TaskId") != taskId;
}

// Fewer tasks of this type than tasks in all means that another type is held: 2 of 3 gives true, 0
// of 0 gives false.
bool TaskProcess::isOtherTaskByType(int type) { return tasksOfType(type).size() < heldTasks().size(); }

std::vector<Ref<Record>> TaskProcess::getTaskListByNpcId(std::string_view npcCode, NpcRoles roles) {
  auto tasks = heldTasks();
  // One fitting role is enough to keep a task. With only Accepted set, a task received at "2_24"
  // and submitted at "2_30" is kept for "2_30" alone.
  std::erase_if(tasks, [&](const Ref<Record>& task) {
    const bool offers = roles.CanAccept && task->get("ReceiveNpcCode") == npcCode;
    const bool takes = (roles.Accepted || roles.Finished) && task->get("SubmitNpcCode") == npcCode;
    return !offers && !takes;
  });
  return tasks;
}

Record* TaskProcess::isTaskFinishedByNpcId(std::optional<std::string_view> npcCode) {
  for (const Ref<Record>& task : heldTasks())
    if (task->get("TaskType") != TaskType::GUILDGET && isFinished(*task) &&
        (!npcCode || task->get("SubmitNpcCode") == *npcCode))
      return task.get();
  return nullptr;
}

TaskProcess::OpenTargets TaskProcess::getNotFinishIndex(const Record& task) {
  OpenTargets open;
  for (int index = 0; const Value& target : task.get("TaskTarget").itemsOrNone()) {
    ++index;
    if (Record::from(target)->get("IsFinish").truthy()) continue;
    // The first open target lifts both values from -1. Targets that are met, open, open give {2,
    // 0}, and the count then rises to 1 and 2.
    if (open.first < 0) open = {index, 0};
    ++open.count;
  }
  return open;
}

// ---- guide scripts

Ref<Table> TaskProcess::entryOf(std::string_view script, int index) {
  const Value entries = tryParseJson(script);
  // The parsed script goes away with this function; the returned Ref keeps the entry alive.
  return entries.isTable() ? entries[index].tableOrNull() : nullptr;
}

std::string TaskProcess::scriptOf(const Record& task) { return task.get("TaskGuideValue").textOr(""); }

std::string TaskProcess::townOf(std::string_view npcCode) {
  // Without an underscore, find gives npos and the whole code is returned.
  return std::string(npcCode.substr(0, npcCode.find('_')));
}

bool TaskProcess::isForceTeach(const Record& task) {
  constexpr int forced = 3;
  const Ref<Table> entry = firstEntryOf(task);
  return entry && entry->get("type") == forced;
}

void TaskProcess::isPointTask() {
  // Without a list the flag keeps its last value, whereas a list with no matching main task clears
  // it.
  if (!taskList()) return;
  GlobalData.m_tTeach.m_bKeep = std::ranges::any_of(tasksOfType(TaskType::MAINLINE), [](const auto& task) {
    const Ref<Table> entry = firstEntryOf(*task);
    return entry && entry->get("isPoint").toNumber() == 1;
  });
}

bool TaskProcess::isNeedGuildTask() {
  const auto tasks = tasksOfType(TaskType::MAINLINE);
  // Only the first main task counts here, while isPointTask asks for any.
  return !tasks.empty() && isForceTeach(*tasks.front());
}

bool TaskProcess::isNeedGetGuildTask() {
  // A player exactly at the configured level still counts as a beginner.
  if (ThePlayer::level() > Config::get("m_nGetGuildTaskLevel").integer()) return false;
  if (!findPlayerRecord("PlayerTask")) requestTaskList();
  const auto goals = tasksOfType(TaskType::GUILDGET);
  return !goals.empty() && isFinished(*goals.front());
}

bool TaskProcess::chkMainFirstSection(int sceneId) {
  for (const Ref<Record>& task : tasksOfType(TaskType::MAINLINE)) {
    const Ref<Table> entry = firstEntryOf(*task);
    if (!entry) continue;
    // An entry without the mark ends the search, but a marked one for another town lets it go on.
    // Scene 2 matches a code such as "2_24".
    if (entry->get("bShowFirstSection").toText() != "1") return false;
    if (townOf(entry->get("NPCId").textOr("")) == std::to_string(sceneId)) return true;
  }
  return false;
}

// A missing id and a stored -1 both mean that there is no talk.
bool TaskProcess::hasBattleTalk(const Record& task) { return task.get("BattleNpcId").integerOr(-1) != -1; }

std::optional<TaskProcess::MainTalk> TaskProcess::chkMainTalking(const Value& chapterId,
                                                                 const Value& stageId) {
  const Record* stage = MapProcess::getPoint(chapterId.toNumber(), stageId.toNumber());
  if (!stage || stage->get("Star").integerOr(0) > 0) return {};
  for (const Ref<Record>& task : tasksOfType(TaskType::MAINLINE)) {
    // A main task without a talk ends the search, and one without a readable entry is passed over.
    // The first task with both decides, so a later one for this stage isn't reached.
    if (!hasBattleTalk(*task)) return {};
    const Ref<Table> entry = firstEntryOf(*task);
    if (!entry) continue;
    // Both sides are compared as text, so that a number matches a text of the same digits.
    if (entry->get("chapterId").toText() != chapterId.toText() ||
        entry->get("pointsId").toText() != stageId.toText())
      return {};
    return MainTalk{task->get("BattleNpcId").integer(), task->get("BattleNpcContent").textOr(""),
                    task->get("BattlePlayerContent").textOr(""), task->get("BattleControrler").toNumber()};
  }
  return {};
}
