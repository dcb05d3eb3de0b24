#include "UI/BattleHud/WithinReach.h"

#include "UI/BattleHud/WndBattlePause.h"
#include "UI/Talk/WndTalking.h"
#include "UI/Teach/CellTeach.h"

bool isWithinReach(const View& control) {
  return control.root().getVisible() && !GlobalFunc::isSceneCovered() && !WndBattlePause::isExist() &&
         !WndTalking::isExist() && !CellTeach::keepsFingersAway();
}
