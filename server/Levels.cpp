#include "server/Levels.h"

#include <algorithm>

#include "core/error.h"
#include "server/DataFiles.h"
#include "server/LevelPlan.h"

namespace {
/// Makes the scene file of a level. An error names the level's file.
Value sceneOf(const std::string& file, const Table& stage) {
  const Ref<Table> level = DataFiles::read(file);
  try {
    return LevelPlan::expand(*level, stage);
  } catch (const ScriptError& error) {
    fail("data/" + file + ": " + error.what());
  }
}
}  // namespace

Ref<Table> Levels::map(const Table& stage, std::string_view world, const Value& ownTime) {
  const std::string file = "levels/" + stage["file"].toText() + ".json";
  // The world says which monsters come, so all three files count.
  const std::string time = std::max({DataFiles::updateTimeOf(file), DataFiles::updateTimeOf(world),
                                     DataFiles::updateTimeOf(LevelPlan::signsFile)});
  const bool isNewer = ownTime != time;
  return table({{"bHasData", isNewer},
                {"vbyPointsData", isNewer ? sceneOf(file, stage) : nil},
                {"sUpdateTime", time},
                {"sFileName", stage["file"].toText() + "_" + stage["id"].toText()}});
}

Ref<Table> Levels::start(const Table& stage, std::string_view world, const Value& ownTime) {
  Ref<Table> reply = map(stage, world, ownTime);
  reply->set("nPointsTime", seconds);
  reply->set("items", stage["drops"]);
  reply->set("vbyPropertyAjust", stage["adjust"].textOr("0|0|0"));
  return reply;
}
