// One slow ball of fire or ice, roughly the way the monster faces. The icy one carries the row's buff.
#include "Battle/Abilities/FeatureSkill.h"
#include "Battle/Bullets/BulletManage.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/World/World.h"
#include "core/random.h"

namespace {
template <bool withBuff>
class BallSkill : public FeatureSkill {
  using FeatureSkill::FeatureSkill;

  void doSkill() override {
    ShotInf shot = shotOf(withBuff ? skillHitWithBuff() : skillHit());
    shot.tOwner = &m_tSprite;
    if (Bullet* ball = world().bullets.createBullet(m_row.BulletId, shot))
      ball->launch(ownersMiddle(), m_tSprite.m_nFaceAngle + BattleUtil::toRadians(Random::whole(-20, 20)));
  }
};

using FeatureSkillHellFireBall = BallSkill<false>;
FEATURE_SKILL(FeatureSkillHellFireBall)

using FeatureSkillIceBall = BallSkill<true>;
FEATURE_SKILL(FeatureSkillIceBall)
}  // namespace
