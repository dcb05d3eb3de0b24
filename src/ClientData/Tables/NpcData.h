// The people of the towns, by the numbers that tasks know them by.
#pragma once

#include <string>

namespace BattleUtil {
struct NpcData {
  std::string name, bodyImg;
};
/// Gives the name and picture of the template with this NpcID, which are the same in all towns; "" without
/// one.
NpcData getNpcDataByScene(int npcId);
}  // namespace BattleUtil
