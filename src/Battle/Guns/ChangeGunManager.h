// The guns that the player's soldier carries, up to three, which take turns in his hand. Each keeps its
// bullets and goes on recovering them while it waits.
#pragma once

#include <string>
#include <vector>

#include "core/value.h"

class Actor;
class Weapon;

class ChangeGunManager {
 public:
  struct CarriedGun {
    int DataIndex = 0;
    std::string Animation_index_code, ItemIcon;
    double Attack = 0, Defense = 0;
    Ref<Weapon> weapon;  // from its first turn on
  };

  ChangeGunManager();
  ~ChangeGunManager();

  /// The player's ChgGunInfo records, and the weapon in his hand, which is the first of them. With two or
  /// more, and in a mode that allows it, the HUD shows them and they take turns.
  void init(const Ref<Weapon>& inHand, const Table* carried);
  /// The next one comes into his hand, and his attack and defence follow it.
  void notifyChangeGun();
  /// After the update of the gun in hand. The automatic battle changes an empty one.
  void update(double clock);

 private:
  std::vector<CarriedGun> guns_;  // empty while they don't take turns
  size_t current_ = 0;
};
