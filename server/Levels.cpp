#include "server/Levels.h"

#include <algorithm>

#include "server/DataFiles.h"

namespace {

/// The map of a stage, with its own monsters and their level. A boss comes with the last of them.
Ref<Table> mapOf(const Table& stage, const std::string& file) {
  Ref<Table> scene = DataFiles::read(file);
  Table* last = nullptr;
  for (const Value& object : scene->get("mapObjectLayer").table().items()) {
    Table* spawn = object["exparam"].tableOrNull();
    if (!spawn || !spawn->has("groupID")) continue;
    last = spawn;
    for (const char* level : {"level1", "level2", "level3"}) spawn->set(level, stage["level"]);
    spawn->set("template1", stage["monsters"][1]);
    spawn->set("template2", stage["monsters"][2]);
  }
  if (last && stage["boss"].isNumber()) {
    last->set("template3", stage["boss"]);
    last->set("num3", 1);
    scene->set("enemyNum", scene->get("enemyNum").integer() + 1);
  }
  return scene;
}

}  // namespace

Ref<Table> Levels::start(const Table& stage, std::string_view world, const Value& ownTime) {
  const std::string file = "scenes/" + stage["file"].toText() + ".json";
  // The world says which level the monsters have, so both files count.
  const std::string time = std::max(DataFiles::updateTimeOf(file), DataFiles::updateTimeOf(world));
  const bool isNewer = ownTime != time;
  return table({{"bHasData", isNewer},
                {"vbyPointsData", isNewer ? Value(mapOf(stage, file)) : nil},
                {"sUpdateTime", time},
                {"nPointsTime", seconds},
                // Clients keep maps by this name.
                {"sFileName", stage["file"].toText() + "_" + stage["id"].toText()},
                {"items", stage["drops"]},
                {"vbyPropertyAjust", "0|0|0"}});
}
