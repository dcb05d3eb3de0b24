#include "server/Levels.h"

#include "core/error.h"
#include "platform/io/json.h"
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

Ref<Table> Levels::map(const Table& stage, const Value& ownTime) {
  const Value scene = sceneOf("levels/" + stage["file"].toText() + ".json", stage);
  const std::string time = DataFiles::timeFrom(toJson(scene));
  const bool isNewer = ownTime != time;
  return table({{"bHasData", isNewer},
                {"vbyPointsData", isNewer ? scene : nil},
                {"sUpdateTime", time},
                {"sFileName", stage["file"].toText() + "_" + stage["id"].toText()}});
}

Ref<Table> Levels::start(const Table& stage, const Value& ownTime) {
  Ref<Table> reply = map(stage, ownTime);
  reply->set("nPointsTime", seconds);
  reply->set("items", stage["drops"]);
  reply->set("vbyPropertyAjust", stage["adjust"].textOr("0|0|0"));
  return reply;
}
