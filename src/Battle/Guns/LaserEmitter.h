// The beam of a laser gun. It reaches from the muzzle to the first enemy on it, whom it hits as often as the
// gun shoots. The gun switches it on and off, and it ends with the gun.
#pragma once

#include "Battle/Sprite/Actor.h"

class Weapon;

class LaserEmitter : public Actor {
 public:
  LaserEmitter();

  void onCreated() override;
  bool updateLogic(double clock) override;
  void updateMove(double /*clock*/) override {}
  void setHideSwitch(bool /*hide*/) override {}
  bool canBeAttack() const override { return false; }
  /// Makes a hit of the gun's holder.
  AttInf getAttInf() override;

  void setVisibleState(bool open);

  Weak<Weapon> m_tWeapon;

 private:
  struct Band;
  Actor* findTarget(const Band& band) const;
  Point getTargetCenterPoint(const Actor& enemy) const;
  void setLaserAngleAndLength(Point muzzle, double degrees, double length);

  bool m_bOpen = false;
  std::optional<double> m_nLastTime;  // of a hit
  Ref<HXArmature> m_attackEffectArmature;
};
