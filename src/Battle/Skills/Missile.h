// Comes out of the sky at a slant, over all walls, and blasts whoever stands around the place where it lands.
#pragma once

#include "Battle/Bullets/Bullet.h"

class Missile : public Bullet {
  SCP_CLASS(Missile, Bullet)

 public:
  Missile();

  /// Sends a missile that starts so far from its impact.
  static void drop(const ShotInf& shot, Point impact, double distance, double blastRadius);
  /// Drops the missile that a critical hit may bring; it hits like a plain shot.
  static void dropCritBomb(const Actor& soldier);

  /// Finds the nearest one of these camps whom the soldier may hit; null when none is in view.
  static const Actor* getNearestInView(const Actor& soldier, std::initializer_list<Camp> camps);
  /// Gives where a missile goes: to the target, or ahead of the soldier without one.
  static Point aim(const Actor& soldier, const Actor* target);

  void detectEnemy() override {}
  /// Makes a hit that is no gun shot: it draws no life, and stronger bullets add nothing.
  AttInf getAttInf() override { return Actor::getAttInf(); }
  void moveToDone() override;

 private:
  void blast() override;
  void wipeOutAll();
  void groundSplit() const;

  Point m_explodePosition;
};
