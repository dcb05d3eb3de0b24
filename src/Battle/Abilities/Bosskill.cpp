// Lets a boss use his own attack of the row's id. While he is busy with one, the cast is lost.
#include "Battle/Abilities/FeatureSkill.h"
#include "Battle/Bosses/BattleBossBase.h"

namespace {
class Bosskill : public FeatureSkill {
  using FeatureSkill::FeatureSkill;

  void doSkill() override {
    if (auto* boss = dynamic_cast<BattleBossBase*>(&m_tSprite)) boss->useSkill(m_row.SkillId);
  }
};
FEATURE_SKILL(Bosskill)
}  // namespace
