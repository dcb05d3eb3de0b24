// What a shooter gives his bullets on their way.
#pragma once

#include "Battle/Rules/ActorProperty.h"
#include "Battle/Rules/AttInf.h"
#include "core/ref.h"
#include "platform/ui/units.h"

struct ShotInf {
  /// Makes the shot data of a plain hit, with the shooter's camp and properties as they are now.
  static ShotInf of(const Actor& shooter);
  /// Lets the shot that leaves there fly as high as the middle of that actor; a little higher when its ground
  /// point would else lie in a wall close above the shooter, or beyond the map.
  void riseTo(const Actor& middle, const Actor& shooter, Point muzzle);

  Camp nCamp = CAMP_ROLE;
  ActorProperty tPro;
  /// What their hits have in common: type, element, speed of the knock-back, skill and buff.
  AttInf tAttInf;
  double nWeaponAddtional = 1;  // ten-thousandths, if above 1
  int nSplits = 0;              // how many bullets have burst before them, of which they are the fragments
  double nHeight = 0;           // above the ground, where walls stand
  /// The shooter, whose bullets may miss while he is blinded. Most but soldiers, pets and monsters leave it
  /// empty.
  Weak<Actor> tOwner;
};
