// A boomerang: it flies a short way out and straight back.
#include "Battle/Bullets/Bullet.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/World/SpriteFactory.h"

namespace {
class ConvolutionBullet : public Bullet {
 public:
  void updateMove(double clock) override {
    // The base's updateMove() would also handle the map's edge; fly() leaves that out.
    fly(clock);
    if (isDying()) return;
    const Point way = m_position - m_initPosition;
    if (hasTurned_) {
      // It is caught in a square around its start, 20 to each side. This is tested only after the
      // turn, or it would end right at the muzzle.
      if (std::abs(way.x) < caughtWithin && std::abs(way.y) < caughtWithin) setState(ST_DEAD);
    } else if (!BattleUtil::isNearerThan({}, way, m_nConVolutionDis)) {
      hasTurned_ = true;
      setMoveAngle(m_nMoveAngle + BattleUtil::PI);
      setRotation(m_nMoveAngle);
    }
  }

 private:
  static constexpr double m_nConVolutionDis = 100, caughtWithin = 20;
  bool hasTurned_ = false;
};
}  // namespace

SPRITE_CLASS(ConvolutionBullet)
