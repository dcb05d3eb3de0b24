// A blast around the holder. Its buff takes even those who are immune to control.
#include "Battle/Skills/RoleSkill.h"

namespace {
class RoleSkillNitrogenFreeze : public RoleSkill {
 public:
  using RoleSkill::RoleSkill;

 private:
  void doSkill() override {
    playEffect("ani_rskill_rskill015_1", m_tSprite.m_position);
    AttInf blast = skillHit();
    addBuff(blast);
    blast.bIgnoreImmune = true;
    const AttInf usual = std::exchange(m_tSprite.m_tAttInf, blast);
    m_tSprite.AOEOnGround(m_tSprite.m_position, m_row.Range);
    m_tSprite.m_tAttInf = usual;
  }
};
}  // namespace

ROLE_SKILL(RoleSkillNitrogenFreeze)
