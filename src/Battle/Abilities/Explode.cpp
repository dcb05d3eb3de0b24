// A spider blows itself up beside the soldier.
#include "Battle/Abilities/FeatureSkill.h"
#include "Battle/Monsters/BlastEnemy.h"
#include "Battle/World/World.h"

namespace {
class FeatureSkillExplode : public FeatureSkill {
  using FeatureSkill::FeatureSkill;

  void update(double) override {
    constexpr double near = 50;
    if (!m_tSprite.isNearerThan(*world().role, near)) return;
    auto* spider = dynamic_cast<BlastEnemy*>(&m_tSprite);
    if (!spider) return;
    // The share of his life that it takes, and its buff, stay those of whoever summoned it.
    spider->m_nAOERange = m_row.Range;
    spider->m_tAttInf.nSkillPara1 = m_row.Para1;
    spider->m_tAttInf.nSkillPara2 = m_row.Para2;
    spider->setPro(PRO_HP, 0);
    spider->setState(ST_DIE);
  }
};
FEATURE_SKILL(FeatureSkillExplode)
}  // namespace
