// Names of scene files.
#pragma once

#include <optional>
#include <string>

namespace BattleUtil {
/// Gives the name of a scene file: "scene03" for a town; with a chapter, the battle's "td03_12".
std::string getBattleFileName(int battleMode, int sceneId, std::optional<int> chapterId = {});
}  // namespace BattleUtil
