// How the battle modes differ.
#pragma once

#include <string_view>

#include "Battle/BattleDefine.h"

/// What the dead leave.
enum class Drops { Nothing, AsInStage, Elite, Endless, Barrels, FirstBattle, Limits };
/// Where the automatic battle looks for the next monsters.
enum class Waves { InOrder, Anywhere };

struct BattleDesign {
  // Save files of the mode's maps and of the times at which the server changed them. Empty when its maps are
  // not kept.
  std::string_view MapFileName, MapFileUpTime;
  Camp FindCamp;  // whom the player's side hunts
  std::string_view BgMusicName;
  Drops drops = Drops::Nothing;
  Waves waves = Waves::Anywhere;
  bool MonsterSount = true;  // monsters roar only where it is off
  bool ChangeGun = true;     // off: the server hands out the one gun

  /// Gives the row of one of BattleMode. Any other mode is a script error.
  static const BattleDesign& of(int mode);
};
