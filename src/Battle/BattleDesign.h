// How the battle modes differ.
#pragma once

#include <string_view>

#include "Battle/BattleDefine.h"

struct BattleDesign {
  // Save files of the mode's maps and of the times at which the server changed them. Empty when its maps are
  // not kept.
  std::string_view MapFileName, MapFileUpTime;
  Camp FindCamp;  // whom the player's side hunts
  std::string_view BgMusicName;
  bool MonsterSount = true;  // monsters roar only where it is off
  bool ChangeGun = true;     // off: the server hands out the one gun

  /// Gives the row of one of BattleMode. Any other mode is a script error.
  static const BattleDesign& of(int mode);
};
