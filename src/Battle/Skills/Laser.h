// The beam of the laser cannon: it shoots out, burns and dies down. Its "col_box" is its length and
// thickness. It looks for nobody: each of its targets asks it, see Actor::checkLaserAndBlackHole.
#pragma once

#include "Battle/Bullets/Bullet.h"

class Role;

class Laser : public Bullet {
  SCP_CLASS(Laser, Bullet)

 public:
  enum Phase { ST_APPEAR = 20, ST_DAMAGE, ST_DISAPPEAR };

  Laser();
  /// Gives a soldier's laser cannon; null while he has none.
  static Laser* of(const Actor* soldier);

  void shoot(Point muzzle, double angle);
  bool checkHitEnemy(const Actor& target) const;
  /// Hits the target once, with what its holder's passive skills add.
  void burn(Actor& target);

  void updateMove(double clock) override;
  void handleActionOver() override;
  SpriteAction getActionId(int state, double /*faceAngle*/) override {
    return {std::max(0, state - ST_APPEAR)};
  }
  void dead() override;

  bool m_bBreakEnemyInvincible = false;

 private:
  Role* holder() const;
  void startBurning();
  void explode() override { setState(ST_DEAD); }

  double nStartDamegeStamp = 0;
};
