// A shell that any hit ends, and that bursts into fragments at a wall.
#include "Battle/Bullets/Bullet.h"
#include "Battle/World/SpriteFactory.h"

namespace {
class SplitBullet : public Bullet {
  void afterBlock() override {
    split();
    setState(ST_DIE);
  }
  /// Its blast doesn't spare the target.
  void afterHitTarget(Actor& /*target*/) override {
    m_bHitEnemy = true;
    setState(ST_DIE);
  }
  void split() override {
    constexpr int fragments = 1001;
    fireGroup(fragments);
  }
};
}  // namespace

SPRITE_CLASS(SplitBullet)
