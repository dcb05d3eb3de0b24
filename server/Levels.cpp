#include "server/Levels.h"

#include <algorithm>

#include "server/DataFiles.h"
#include "server/LevelPlan.h"

Ref<Table> Levels::map(const Table& stage, std::string_view world, const Value& ownTime) {
  const std::string file = "levels/" + stage["file"].toText() + ".json";
  // The world says which monsters come, so all three files count.
  const std::string time = std::max({DataFiles::updateTimeOf(file), DataFiles::updateTimeOf(world),
                                     DataFiles::updateTimeOf(LevelPlan::signsFile)});
  const bool isNewer = ownTime != time;
  return table({{"bHasData", isNewer},
                {"vbyPointsData", isNewer ? Value(LevelPlan::expand(*DataFiles::read(file), stage)) : nil},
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
