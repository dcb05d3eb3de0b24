// A projectile that opens where it is stopped: it grows, holds and shrinks, and blasts once a second
// meanwhile. Those whom it pulls come by themselves, see Actor::checkLaserAndBlackHole.
#pragma once

#include "Battle/Bullets/Bullet.h"

class Role;

class BlackHole : public Bullet {
  SCP_CLASS(BlackHole, Bullet)

 public:
  BlackHole();
  /// Gives a soldier's black hole while it is open and pulls; else null.
  static const BlackHole* openOf(const Actor* soldier);

  void shoot(Point muzzle, double angle);
  void updateMove(double clock) override;
  void detectEnemy() override;
  void moveToDone() override { changeToBlackHole(); }
  void dead() override;

  /// Whether it also pulls those whose kind is immune to control.
  bool m_bCanAttractBoss = false;

 private:
  Role* holder() const;
  Point groundPoint() const;
  void changeToBlackHole();
  void updateOpen(double clock);
  void setToDie();
  void explode() override;
  void blast() override;
  void stopThePulled() const;

  Ref<HXUIElement> m_elementExplode;  // while it is open
  double m_nAttractStamp = 0;         // when it opened
  double m_nDuration = 0;             // between growing and shrinking
  std::optional<double> m_nAttackStamp;
  bool m_bGrown = false;
};
