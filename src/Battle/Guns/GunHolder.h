// What guns and bullets ask of a soldier. Whoever holds a Weapon is an Actor and one of these.
#pragma once

#include <string>

#include "core/ref.h"
#include "platform/ui/units.h"

class Actor;
class Weapon;
struct AttInf;

class GunHolder {
 public:
  /// Is called when a shot leaves. He shoots standing or walking, and his armature shows it at once.
  virtual void takeShotPose() = 0;
  /// Shows the flashes at the muzzle and on the ground below it. The point is one of his armature.
  virtual void showShotFlash(Point muzzle, double angle) = 0;
  /// Takes his own gun again when the one that he picked up is empty.
  virtual void changOriginalDress() = 0;
  /// Takes the next of the carried guns, ready for use, with its armature.
  virtual void takeCarriedGun(const Ref<Weapon>& weapon, const std::string& sGunAni) = 0;
  /// Tells whether he aims by himself; a beam then meets his target only.
  virtual bool isAutoAim() const = 0;

  /// Gives a gun that was just made what his passive skills do for each gun.
  virtual void upgradeGun(Weapon& /*gun*/) const {}

  // Asked of the player's soldier, for the bullets of his side.
  /// Writes nPassiveSkillAtt and nPassiveSkillCritRate for a hit on that target.
  virtual void addPassiveSkills(AttInf& /*hit*/, const Actor& /*target*/) const {}
  /// Gives what stronger bullets add to the damage, once he has picked them up: Weapon::getGroup2AddDamage of
  /// his own gun.
  virtual double getBulletGroup2AddDamage() const { return 0; }

 protected:
  ~GunHolder() = default;
};
