// A monster that is hit answers with a ring of sparks, one in each frame.
#include "Battle/Abilities/FeatureSkill.h"
#include "Battle/Bullets/BulletManage.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/World/SpriteFactory.h"
#include "Battle/World/World.h"
#include "core/random.h"

namespace {
using Electric = Bullet;
SPRITE_CLASS(Electric)

class FeatureSkillDisCharge : public FeatureSkill {
  using FeatureSkill::FeatureSkill;

  // Hurt events inside the cooldown are dropped, not saved up. The stamp starts at 0, so no ring
  // comes before the world clock reaches CdTime. An accepted hit only sets up the ring; update
  // fires it.
  void onEvent(SkillEvent event) override {
    if (event != SKILL_EVENT_HURT || world().clock - m_nChargeStamp < m_row.CdTime) return;
    m_nChargeStamp = world().clock;
    left_ = m_nElectricNum;
    angle_ = BattleUtil::toRadians(Random::whole(0, 360));
  }
  void update(double) override {
    if (left_ == 0) return;
    --left_;
    AttInf hit = skillHit();
    // Zeroes the rate that skillHit took from PercentHurt.
    hit.nSkillDamegeRate = 0;
    if (Bullet* spark = world().bullets.createBullet(m_row.BulletId, shotOf(hit)))
      spark->launch(ownersMiddle() + BattleUtil::direction(angle_) * 60, angle_, 1000);
    // Twelve sparks stand 30 degrees apart. The angle moves on even if no bullet was made, which
    // leaves a gap.
    angle_ += 2 * BattleUtil::PI / m_nElectricNum;
  }

  const int m_nElectricNum = m_row.Para3 >= 1 ? countOf(1) : 12;
  int left_ = 0;
  double m_nChargeStamp = 0, angle_ = 0;
};
FEATURE_SKILL(FeatureSkillDisCharge)
}  // namespace
