// The guns that the player's soldier carries, which take turns in his hand. Each keeps its bullets and goes
// on recovering them while it waits.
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

  /// Takes the player's ChgGunInfo records, and the weapon in his hand, which is the first of them. With two
  /// or more, and in a mode that allows it, the HUD shows them and they take turns.
  void init(const Ref<Weapon>& inHand, const Table* carried);
  /// Puts the next gun into his hand, and changes his attack and defence accordingly.
  void notifyChangeGun();
  /// Recovers the bullets of the waiting guns. The automatic battle also changes an empty gun here. Call it
  /// after the update of the gun in hand.
  void update(double clock);

 private:
  std::vector<CarriedGun> guns_;  // empty while they don't take turns
  size_t current_ = 0;
};
