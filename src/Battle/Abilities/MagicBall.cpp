// A ball rises near the soldier and sweeps a beam around itself, twice.
#include "Battle/Abilities/FeatureSkill.h"
#include "Battle/Abilities/Hazard.h"
#include "Battle/Effects/Effects.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/World/World.h"
#include "core/random.h"

namespace {
using namespace BattleUtil;

// Goes through two stages: the appearing animation plays without harm, and its end calls spin,
// which turns on the beam and sets the time of its end.
class MagicBall : public Hazard {
  enum { spins = 0, appears = 2 };
  static constexpr double m_nCheckTargetTimer = 0.1, m_nDoAttackTimer = 0.5, SPIN_TIME = 8;

  void onCreated() override {
    m_armature->setRotation(Random::whole(0, 360));
    m_armature->play(appears);
    m_armature->setAnimationFinishScpCallback(callback<&MagicBall::spin>(this));
  }
  void spin() {
    // The callback stays set while the spinning animation plays, so only its first call may start
    // the spin and the timer.
    if (std::exchange(m_bCanAttack, true)) return;
    m_armature->play(spins);
    // 720 degrees in 8 seconds is a quarter turn each second, in a random direction.
    m_armature->runUIAction(HXUIActionRotateBy::create(SPIN_TIME, Random::whole(0, 1) ? 720 : -720));
    after(SPIN_TIME, [this] { setState(ST_DEAD); });
  }

  bool updateLogic(double clock) override {
    if (!m_bCanAttack || clock - m_nAttackStamp < m_nCheckTargetTimer) return false;
    m_nAttackStamp = clock;
    Actor& soldier = *world().role;
    // Only a hit renews m_nDetectStamp. A soldier who has been out of the beam for a while is thus
    // struck at the next test, at most about 0.1 seconds after it reaches him, while one who stays
    // in it is struck about every 0.5 seconds.
    if (clock - m_nDetectStamp < m_nDoAttackTimer || !canHit(soldier) || !checkHitEnemy(soldier))
      return false;
    m_nDetectStamp = clock;
    hit(soldier);
    return false;
  }
  /// The beam is as long and as wide as its collision box.
  bool checkHitEnemy(const Actor& target) const {
    return CheckBandCrossBox(m_position, toRadians(-m_armature->getRotation()), m_colSize, target.colRect());
  }

  bool m_bCanAttack = false;
  double m_nAttackStamp = 0, m_nDetectStamp = 0;  // of the last test; of the last hit
};
SPRITE_CLASS(MagicBall)

class FeatureSkillMagicBall : public SpawningSkill {
 public:
  FeatureSkillMagicBall(Actor& owner, const PlayerSkillLevel& row) : SpawningSkill(owner, row, 1) {
    // The first ball comes with the next update instead of a tenth of a second later.
    startsAtOnce_ = true;
  }

 private:
  void spawn(int) override { leave<Hazard>(m_row.BulletId, GetPointInCircle(world().role->m_position, 100)); }
};
FEATURE_SKILL(FeatureSkillMagicBall)
}  // namespace
