// How the battle modes differ.
#pragma once

#include <string_view>

struct BattleDesign {
  // Save files of the mode's maps and of the times at which the server changed them. Empty when its maps are
  // not kept.
  std::string_view MapFileName, MapFileUpTime;

  /// The row of one of BattleMode; any other is a script error.
  static const BattleDesign& of(int mode);
};
