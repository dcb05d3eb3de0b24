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

  /// The pets of the first four PetInfo records take the place of those he has. He must stand on the map.
  void init(std::span<const Ref<Record>> records);
  void releasePet();

  /// Hidden ones do nothing. It also holds for those that come later.
  void setPetVisible(bool visible);
  /// Their owner has been put somewhere else.
  void resetPosition() const;
  void setFaceAngle(double angle) const;
  /// Their owner's target; the player's pets else find one for themselves, anywhere on the map.
  Actor* findTarget() const;

  Actor& m_tOwner;
  std::vector<Ref<Pet>> m_tPetList;

 private:
  bool m_bVisible = true;
  double m_nPetAngerDelta = 0;  // by this fraction one pet's effect speeds the anger of all
};
