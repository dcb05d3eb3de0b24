// Abilities that are a buff on the monster itself.
#include "Battle/Abilities/FeatureSkill.h"

namespace {
class FeatureSkillInvincible : public FeatureSkill {
  using FeatureSkill::FeatureSkill;
  void doSkill() override { BuffFactory::createBuff(m_tSprite, BUFF_UNBEATABLE, buffData()); }
};
FEATURE_SKILL(FeatureSkillInvincible)

class FeatureSkillRebound : public FeatureSkill {
  using FeatureSkill::FeatureSkill;
  // Passes no data, so the row's time and parameters play no part here.
  void doSkill() override { BuffFactory::createBuff(m_tSprite, BUFF_REBOUND); }
};
FEATURE_SKILL(FeatureSkillRebound)

template <BuffTypeDefine buff>
class LifelongBuff : public FeatureSkill {
  using FeatureSkill::FeatureSkill;
  // Needs no cast: start runs once when the monster gets the ability, and the buff is created with
  // time control off.
  void start() override { BuffFactory::createBuff(m_tSprite, buff, {.bTimeControll = false}); }
};

using FeatureSkillRecurred = LifelongBuff<BUFF_CURE>;
// The macro registers the alias's own spelling, so this is the name a row must use.
FEATURE_SKILL(FeatureSkillRecurred)

using FeatureSkillSpeedUp = LifelongBuff<BUFF_ADD_SPEED>;
FEATURE_SKILL(FeatureSkillSpeedUp)
}  // namespace
