// The pets of one owner: four places around him, and the target that they share.
#pragma once

#include <span>
#include <vector>

#include "core/ref.h"
#include "platform/ui/units.h"

class Actor;
class Pet;
class Record;

class PetManager {
 public:
  explicit PetManager(Actor& owner);
  ~PetManager();

  /// Calls the pets of the first four PetInfo records in place of those he has. The owner must stand on the
  /// map.
  void init(std::span<const Ref<Record>> records);
  void releasePet();

  /// Shows or hides the pets, also those that come later. Hidden ones do nothing.
  void setPetVisible(bool visible);
  /// Puts the pets beside their owner again, who has been put somewhere else.
  void resetPosition() const;
  void setFaceAngle(double angle) const;
  /// Gives their owner's target. When he has none, the player's pets find one for themselves, anywhere on the
  /// map.
  Actor* findTarget() const;

  Actor& m_tOwner;
  std::vector<Ref<Pet>> m_tPetList;

 private:
  bool m_bVisible = true;
  double m_nPetAngerDelta = 0;  // the fraction by which one pet's effect speeds the anger of all
};
