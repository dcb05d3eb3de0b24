#include "server/Campaign.h"

#include <algorithm>

#include "platform/io/json.h"
#include "server/Bag.h"
#include "server/Battles.h"
#include "server/DataFiles.h"
#include "server/Growth.h"
#include "server/Items.h"
#include "server/Levels.h"
#include "server/Roles.h"
#include "server/TaskBook.h"

namespace {
std::span<const Value> stagesOf(const Value& chapter) { return chapter["stages"].table().items(); }
constexpr int quickSeconds = Levels::seconds / 2;

/// In place of what the role has on there, if it is gear for its level.
void wear(Table& role, const Value& id) {
  const Ref<Table> item = Items::ofKind(id);
  if (!Items::isGear(*item) || item->get("useLevel").number() > role["nPlayerLevel"].number()) return;
  Roles::addItem(role, id.integer(), 1);
  Bag::putOn(role, role["lastItem"]);
}

/// What the stage drops, and what the goal gives that it meets.
void wearGainsOf(Table& role, const Value& stage) {
  for (const Value& drop : stage["drops"].table().items()) wear(role, drop["id"]);
  for (const Value& task : TaskBook::all())
    if (task["type"] == "goal" && task["targets"][1]["stage"] == stage["id"])
      for (const Value& reward : task["reward"].table().items()) wear(role, reward["id"]);
}

/// Raises all that is worn alike: as far as the role's level allows, then by stars.
void forgeUpTo(Table& role, int combat) {
  constexpr int mostStars = 5;
  for (auto [member, most] : {std::pair("level", role["nPlayerLevel"].integer()), {"rank", mostStars}})
    for (int step = 2; step <= most && Growth::bonusOf(role).combat() < combat; ++step)
      for (const Value& worn : Bag::worn(role).items()) worn.table().set(member, step);
}
}  // namespace

Campaign::Campaign(Table& role) : role_(role), world_(DataFiles::read(file)) {}

// ---- what there is

std::string Campaign::updateTime() const {
  static const std::string tasks = toJson(listOf(TaskBook::all()));
  return DataFiles::timeFrom(toJson(world_) + tasks);
}

std::span<const Value> Campaign::forecast(const Table& chapter) const {
  return world_->get("forecasts")[chapter["id"].toText()].itemsOrNone();
}

const Table& Campaign::chapter(const Value& id) const {
  for (const Value& chapter : chapters())
    if (chapter["id"] == id) return chapter.table();
  refuse("没有这个章节");
}

const Table& Campaign::stage(const Value& id) const {
  for (const Value& chapter : chapters())
    for (const Value& stage : stagesOf(chapter))
      if (stage["id"] == id) return stage.table();
  for (const Value& elite : elites())
    if (elite["id"] == id) return elite.table();
  refuse("没有这个关卡");
}

const Table* Campaign::chapterOf(const Table& stage) const {
  for (const Value& chapter : chapters())
    if (std::ranges::any_of(stagesOf(chapter), [&](const Value& own) { return own["id"] == stage["id"]; }))
      return &chapter.table();
  return nullptr;
}

const Table* Campaign::next(const Table& stage) const {
  bool found = false;
  for (const Value& chapter : chapters())
    for (const Value& each : stagesOf(chapter)) {
      if (found) return &each.table();
      found = each["id"] == stage["id"];
    }
  return nullptr;
}

const Table& Campaign::playable(const Value& id) const {
  const Table& wanted = stage(id);
  if (chapterOf(wanted) && id.number() > role_["nCurrPointsId"].number()) refuse("关卡未开放");
  if (wanted["level"].number() > role_["nPlayerLevel"].number()) refuse("等级不足");
  if (const Table* task = neededTask(wanted); task && !TaskBook(role_).holds(*task))
    refuse("需要先接取任务“" + task->get("name").toText() + "”");
  return wanted;
}

const Table* Campaign::neededTask(const Table& stage) const { return TaskBook(role_).neededFor(stage["id"]); }

int Campaign::suggestedCombat(const Table& stage) {
  return stage["combat"].integerOr(950 + 210 * stage["level"].integer() + (stage["boss"].truthy() ? 100 : 0));
}

void Campaign::advanceTo(const Table& goal) {
  role_.set("nPlayerLevel", goal["level"]);
  Growth::trainVeteran(role_);
  for (const Value& chapter : chapters())
    for (const Value& stage : stagesOf(chapter)) {
      role_.set("nCurrChapterId", chapter["id"]);
      role_.set("nCurrPointsId", stage["id"]);
      if (stage["id"] == goal["id"] || stage["level"].number() > goal["level"].number())
        return forgeUpTo(role_, goal["combat"].integerOr(0));
      role_["stars"].table().set(stage["id"].toText(), 1);
      wearGainsOf(role_, stage);
    }
}

void Campaign::goOn() {
  const Value reached = role_["nCurrPointsId"];
  const Table* next = nullptr;
  for (const Value& chapter : chapters())
    for (const Value& stage : stagesOf(chapter))
      if (!next || next->get("id").number() < reached.number() || stars(*next) > 0) next = &stage.table();
  if (next->get("id") == reached) return;
  role_.set("nCurrPointsId", next->get("id"));
  role_.set("nCurrChapterId", chapterOf(*next)->get("id"));
}

Ref<Table> Campaign::detail(const Table& stage) const {
  constexpr int normalStage = 1, eliteStage = 2;
  const Table* chapter = chapterOf(stage);
  const bool passed = stars(stage) > 0;
  const Value& best = Roles::part(role_, "conditions")[stage["id"].toText()];
  const Table* task = neededTask(stage);
  return table(
      {{"bIsClearance", passed},
       {"nStar", stars(stage)},
       {"nConsume", stage["cost"]},
       {"sMaybeDropRemark", "可能掉落"},
       {"items", stage["drops"]},
       {"sRemark", stage["remark"]},
       {"sName", stage["name"]},
       {"sIcon", stage["icon"]},
       {"sCoordinate", stage["at"]},
       {"sMonsterIcon", stage["icon"]},
       {"sMonsterRemark", stage["boss"].truthy() ? "1" : ""},
       {"nPointsType", chapter ? normalStage : eliteStage},
       {"nChapterId", chapter ? chapter->get("id") : Value(0)},
       {"bIsStarReceive", canClaim(stage)},
       {"nNeedLevel", stage["level"]},
       {"nNeedTaskId", task ? task->get("id") : Value(-1)},
       {"sTaskName", task ? task->get("name") : Value("")},
       {"vbFinishStatus", best.isTable() ? best : list({passed, stars(stage) > 1, stars(stage) > 2})},
       {"vsFinishContent", conditions()}});
}

// ---- stars

int Campaign::starsIn(const Table& chapter) const {
  int sum = 0;
  for (const Value& stage : chapter["stages"].table().items()) sum += stars(stage.table());
  return sum;
}

bool Campaign::isPassed(const Table& chapter) const {
  return stars(chapter["stages"].table().items().back().table()) > 0;
}

Ref<Table> Campaign::conditions() {
  return list({"通关", "剩余生命不低于一半", "用时不超过" + std::to_string(quickSeconds) + "秒"});
}

Ref<Table> Campaign::conditionsMet(const Table& result) const {
  const double seconds = result["nConsumeTime"].number();
  return list(
      {true, result["nHp"].number() * 2 >= role_["nHp"].number(), seconds >= 0 && seconds <= quickSeconds});
}

int Campaign::noteVictory(const Table& stage, const Ref<Table>& met) {
  const int won = static_cast<int>(std::ranges::count(met->items(), Value(true)));
  if (won >= stars(stage)) {
    role_["stars"].table().set(stage["id"].toText(), won);
    Roles::part(role_, "conditions").set(stage["id"].toText(), met);
  }
  return won;
}

// ---- tries

int Campaign::triesLeft(const Table& stage) const {
  return Battles::triesLeft(role_, stage["id"], triesPerDay);
}

void Campaign::spendRuns(const Table& stage, int runs) {
  Battles::spendTry(role_, stage["id"], triesPerDay, stage["cost"].integer(), runs);
}
