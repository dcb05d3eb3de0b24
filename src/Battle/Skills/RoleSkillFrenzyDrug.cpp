// A buff on the holder, which lasts the longer the less life he has left.
#include "Battle/Skills/RoleSkill.h"

namespace {
class RoleSkillFrenzyDrug : public RoleSkill {
 public:
  using RoleSkill::RoleSkill;

 private:
  void doSkill() override {
    const double missing = 1 - m_tSprite.getPro(PRO_HP) / m_tSprite.getPro(PRO_MAX_HP);
    playEffect("ani_rskill_rskill012_1");
    BuffFactory::createBuff(m_tSprite, m_row.BuffType,
                            {.nBuffTime = m_row.BuffTime + missing * m_row.Para1 * 100,
                             .nEffectParma1 = m_row.BuffPara1,
                             .nEffectParma2 = m_row.BuffPara2,
                             .sArmture = "ani_rskill_rskill012_2"});
  }
};
}  // namespace

ROLE_SKILL(RoleSkillFrenzyDrug)
