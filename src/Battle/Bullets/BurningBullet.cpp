// A burning patch on the ground: once a second it hurts and slows those who stand in it.
#include "Battle/Bullets/Bullet.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/World/SpriteFactory.h"
#include "Battle/World/SpriteManage.h"
#include "Battle/World/World.h"
#include "Global/Debug/Switches.h"

namespace {
class BurningBullet : public Bullet {
 public:
  BurningBullet() {
    m_nMyZOrder = -1;
    m_anchor = Point{0.5, 0.5};
  }

  // Replaces the flight altogether: the patch stays where it is, and after its time it goes
  // straight to ST_DEAD without a burst. Its life counts from the first frame, not from its
  // making.
  void updateMove(double clock) override {
    if (!m_nFirstStamp) m_nFirstStamp = clock;
    if (clock - *m_nFirstStamp >= LIFE_TIMER) return setState(ST_DEAD);
    if (GOLBLE_SWITCH::DEBUG_NO_BULLET_DETECT || isDying() || clock < m_nNextBurn) return;
    // m_nNextBurn starts at 0, so the first frame burns at once. With a second between burns there
    // are at most five, since the end at 5 s is tested first.
    m_nNextBurn = clock + DETECT_TIMER;
    burnAll();
  }
  void detectEnemy() override {}
  void setRotation(double /*angle*/) override {}

 private:
  static constexpr double DETECT_TIMER = 1, LIFE_TIMER = 5;

  void burnAll() {
    if (isOfPlayersSide()) {
      const std::vector<Actor*>& targets = world().sprites.getActiveRoleTargetList();
      for (size_t i = 0; i < targets.size(); ++i)
        if (canHit(*targets[i])) burn(*targets[i]);
    } else if (world().role && (m_nCamp == CAMP_MONSTER || m_nCamp == CAMP_PVP_PLAYER)) {
      burn(*world().role);
    }
  }

  // Whoever is out of reach or can't be attacked loses the slowing here, so one who steps out
  // keeps it until the next burn, up to about a second.
  void burn(Actor& target) {
    if (!isWithin(target, m_nBlastRage) || !target.canBeAttack())
      return target.m_tBufferMgr.stopBuff(BUFF_REDUCE_SPEED);
    hit(target);
    // The hit may have killed him, and a slowing that still runs isn't started a second time.
    if (!target.isDying() && !target.m_tBufferMgr.isExist(BUFF_REDUCE_SPEED))
      BuffFactory::createBuff(target, BUFF_REDUCE_SPEED, {.nBuffTime = 100});
  }

  std::optional<double> m_nFirstStamp;
  double m_nNextBurn = 0;
};
}  // namespace

SPRITE_CLASS(BurningBullet)
