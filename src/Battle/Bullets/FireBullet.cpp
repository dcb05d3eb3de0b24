// A flame: no wall stops it, and it goes out without a burst.
#include "Battle/Bullets/Bullet.h"
#include "Battle/World/SpriteFactory.h"

namespace {
class FireBullet : public Bullet {
 public:
  FireBullet() { m_bCheckBlock = false; }

 private:
  void explode() override {
    if (m_nBlastRage > 0) blast();
    setState(ST_DEAD);
  }
};
}  // namespace

SPRITE_CLASS(FireBullet)
