/*
 * Builds scene file names from numbers padded to two digits, so 3 becomes "03" while 12 and 120
 * stay as they are.
 */
#include "Global/Scene/SceneNames.h"

#include "Global/State/BattleMode.h"
#include "core/error.h"

namespace {

std::string twoDigits(int id) { return (id < 10 ? "0" : "") + std::to_string(id); }

std::string prefix(int battleMode) {
  switch (battleMode) {
    case BT_MODE_NORMAL:
      return "map";
    case BT_MODE_ARENA:
      return "arena";
    case BT_MODE_TOWERDEFENSE:
      return "td";
    case BT_MODE_ROLL:
      return "roll";
    case BT_MODE_NEW:
      return "new";
  }
  fail("the battle mode " + std::to_string(battleMode) + " has no scene files of its own");
}
}  // namespace

std::string BattleUtil::getBattleFileName(int battleMode, int sceneId, std::optional<int> chapterId) {
  // Without a chapter the battle mode is not looked at, so a mode that prefix() would refuse does
  // no harm here.
  if (!chapterId) return "scene" + twoDigits(sceneId);
  return prefix(battleMode) + twoDigits(sceneId) + "_" + twoDigits(*chapterId);
}
