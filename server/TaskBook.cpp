#include "server/TaskBook.h"

#include <algorithm>

#include "Global/State/GlobalDefine.h"
#include "core/error.h"
#include "server/Bag.h"
#include "server/DataFiles.h"
#include "server/Deeds.h"
#include "server/Items.h"
#include "server/Roles.h"

namespace {
using namespace GlobalDefine;

constexpr int forced = 3;  // a type of guide

const Table& rows() { return DataFiles::kept("server/tasks.json")["tasks"].table(); }

/// Marks stand under the task's id as a text, which is how they come back from the file.
std::string keyOf(const Table& task) { return task["id"].toText(); }
std::string talkKey(const Table& task, const Table& target) {
  return keyOf(task).append(" ").append(target["talk"].text());
}

std::span<const Value> targetsOf(const Table& task) { return task["targets"].itemsOrNone(); }
/// The stage of the first target, or nil.
Value stageOf(const Table& task) { return targetsOf(task).empty() ? nil : task["targets"][1]["stage"]; }

/// A stage and a talk need no guide of their own; what they have is added to the usual one.
Ref<Table> guideOf(const Table& target, bool isVeteran) {
  constexpr int toNpc = 0, toStage = 1, nothing = 2, stagesPerChapter = 1000;
  auto entry = table({{"type", nothing}});
  if (const Value& stage = target["stage"]; !stage.isNil())
    entry =
        table({{"type", toStage}, {"chapterId", stage.integer() / stagesPerChapter}, {"pointsId", stage}});
  if (target.has("talk")) entry = table({{"type", toNpc}, {"NPCId", target["talk"]}});
  const Value usualType = entry->get("type");
  if (const Table* own = target["guide"].tableOrNull())
    for (const auto& [name, value] : *own) entry->set(name, value);
  if (isVeteran && entry->get("type") == forced && usualType != nothing) entry->set("type", usualType);
  return entry;
}

/// Whether it only shows a feature, by forced steps.
bool isLesson(const Table& task) {
  return !targetsOf(task).empty() && guideOf(task["targets"][1].table(), true)->get("type") == forced;
}

bool hasLevelFor(const Table& role, const Table& task) {
  return role["nPlayerLevel"].integer() >= task["level"].integerOr(1);
}

/// The highest "level" or "rank" among the role's items of that type, worn or in the bag.
int highest(const Table& role, int itemType, std::string_view member) {
  int most = 0;
  for (const Table* items : {&Bag::worn(role), &Bag::of(role)})
    for (const Value& owned : items->items())
      if (const Ref<Table> item = Items::whole(owned.table()); item->get("type") == itemType)
        most = std::max(most, item->get(member).integer());
  return most;
}
}  // namespace

TaskBook::TaskBook(Table& role) : role_(role) {
  if (!role.has("tasks")) catchUp();
}

/// The main line goes on at the stage that the role has reached. One that starts above level 1 needs no
/// lessons on what it has already, and goals that lie behind it pay nothing.
void TaskBook::catchUp() {
  const bool isVeteran = role_["nPlayerLevel"] != 1;
  role_.set("tasks", table({{"isVeteran", isVeteran}}));
  const int reached = role_["nCurrPointsId"].integer();
  bool isBehind = true;
  for (const Value& row : all()) {
    const Table& task = row.table();
    const bool isMain = typeOf(task) == TaskType::MAINLINE;
    if (isMain && stageOf(task).integerOr(0) >= reached) isBehind = false;
    const bool isKnown = isVeteran && isLesson(task) && hasLevelFor(role_, task);
    if ((isMain && isBehind) || isKnown || (typeOf(task) == TaskType::GUILDGET && isMet(task)))
      markDone(task);
  }
}

// ---- what there is

std::span<const Value> TaskBook::all() { return rows().items(); }

const Table* TaskBook::find(const Value& id) { return rowWhere(rows(), "id", id); }

int TaskBook::typeOf(const Table& task) {
  for (auto [name, type] : {std::pair("main", TaskType::MAINLINE),
                            {"side", TaskType::BRANCH},
                            {"daily", TaskType::DAILY},
                            {"goal", TaskType::GUILDGET}})
    if (task["type"] == name) return type;
  fail("tasks.json: task " + keyOf(task) + " has an unknown type");
}

Ref<Table> TaskBook::scriptOf(const Table& task) const {
  auto script = list();
  for (const Value& target : targetsOf(task))
    script->append(guideOf(target.table(), role_["tasks"]["isVeteran"].truthy()));
  return script;
}

// ---- how far the role is

Table& TaskBook::marks(std::string_view kind) const { return Roles::part(role_["tasks"].table(), kind); }

Table& TaskBook::doneOnes(const Table& task) const {
  return typeOf(task) == TaskType::DAILY ? Roles::part(Roles::today(role_), "tasks") : marks("done");
}

bool TaskBook::isDone(const Table& task) const { return doneOnes(task).has(keyOf(task)); }

std::vector<const Table*> TaskBook::held() const {
  std::vector<const Table*> tasks;
  bool hasMain = false, hasGoal = false;
  for (const Value& row : all()) {
    const Table& task = row.table();
    if (isDone(task)) continue;
    if (typeOf(task) == TaskType::MAINLINE && std::exchange(hasMain, true)) continue;
    if (typeOf(task) == TaskType::GUILDGET && std::exchange(hasGoal, true)) continue;
    if (hasLevelFor(role_, task) && (!task.has("after") || marks("done").has(task["after"].toText())))
      tasks.push_back(&task);
  }
  return tasks;
}

bool TaskBook::holds(const Table& task) const { return std::ranges::count(held(), &task) > 0; }

int TaskBook::statusOf(const Table& task) const {
  if (task.has("from") && !marks("accepted").has(keyOf(task))) return TaskStatus::CANACCEPT;
  return isMet(task) ? TaskStatus::FINISHED : TaskStatus::ACCEPTED;
}

bool TaskBook::isMet(const Table& task) const {
  return std::ranges::all_of(targetsOf(task),
                             [&](const Value& target) { return progressOf(task, target.table()).isMet(); });
}

TaskBook::Progress TaskBook::progressOf(const Table& task, const Table& target) const {
  const int wanted = target["count"].integerOr(1);
  return {std::min(countOf(task, target), wanted), wanted};
}

int TaskBook::countOf(const Table& task, const Table& target) const {
  if (target.has("stage")) return role_["stars"][target["stage"].toText()].integerOr(0);
  if (target.has("talk")) return marks("heard").has(talkKey(task, target));
  if (target.has("task")) return marks("done").has(target["task"].toText());
  if (target.has("deed"))
    return (typeOf(task) == TaskType::DAILY ? Deeds::today : Deeds::total)(role_, target["deed"].text());
  if (target["own"] == "level") return role_["nPlayerLevel"].integer();
  if (target["own"] == "worn") return Bag::worn(role_).length();
  if (target["own"] == "armourLevel") return highest(role_, ItemType::EQUIPMENT, "level");
  if (target["own"] == "stars")
    return std::max(highest(role_, ItemType::EQUIPMENT, "rank"), highest(role_, ItemType::GUN, "rank"));
  if (target["own"] == "carried")
    return static_cast<int>(std::ranges::count_if(Bag::of(role_).items(), [&](const Value& item) {
      return Bag::carriedAt(role_, item["playerItemId"]) != 0;
    }));
  fail("tasks.json: task " + keyOf(task) + " has a target of an unknown kind");
}

// ---- changes

void TaskBook::accept(const Table& task) { marks("accepted").set(keyOf(task), true); }

void TaskBook::markDone(const Table& task) { doneOnes(task).set(keyOf(task), true); }

void TaskBook::noteTalk(int npc) {
  for (const Table* task : held()) {
    if (statusOf(*task) != TaskStatus::ACCEPTED) continue;
    const Table& next = std::ranges::find_if(targetsOf(*task), [&](const Value& target) {
                          return !progressOf(*task, target.table()).isMet();
                        })->table();
    const std::string code = next["talk"].textOr("");
    if (code.substr(code.find('_') + 1) == std::to_string(npc))
      marks("heard").set(talkKey(*task, next), true);
  }
}

// ---- what waits for a task

const Table* TaskBook::neededFor(const Value& stageId) const {
  for (const Value& task : all())
    if (task["gate"].truthy() && stageOf(task.table()) == stageId && !isDone(task.table()))
      return &task.table();
  return nullptr;
}

bool TaskBook::withholds(Table& role, std::string_view feature) {
  const Table* task = rowWhere(rows(), "opens", feature);
  if (!task || !role.has("tasks")) return false;
  const TaskBook book(role);
  return !book.isDone(*task) && !(book.holds(*task) && book.statusOf(*task) != TaskStatus::CANACCEPT);
}
