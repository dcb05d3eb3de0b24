// Revenge: a ball of fire stays where the monster died, and bursts.
#include "Battle/Abilities/FeatureSkill.h"
#include "Battle/Abilities/Hazard.h"

namespace {
class FireBall : public Bomb {
  void explode() override { burst("ani_eskill_eskill004_1", 1); }
};
SPRITE_CLASS(FireBall)

class FeatureSkillFireBall : public FeatureSkill {
  using FeatureSkill::FeatureSkill;

  void onEvent(SkillEvent event) override {
    if (event != SKILL_EVENT_DIE) return;
    if (auto* ball = leave<Bomb>(m_row.BulletId, m_tSprite.m_position)) ball->initRange(m_row.Range);
  }
};
FEATURE_SKILL(FeatureSkillFireBall)
}  // namespace
