// A blast at the place where it is put.
#include "Battle/Bullets/Bullet.h"
#include "Battle/World/SpriteFactory.h"

namespace {
class TargetBullet : public Bullet {
  void updateMove(double /*clock*/) override { setState(ST_DIE); }
};
}  // namespace

SPRITE_CLASS(TargetBullet)
