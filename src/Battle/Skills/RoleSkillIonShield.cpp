// A shield that takes the holder's hits, until it is spent or its time is over.
#include "Battle/Effects/Effects.h"
#include "Battle/Effects/Sides.h"
#include "Battle/Skills/RoleSkill.h"

namespace {
class RoleSkillIonShield : public RoleSkill {
 public:
  using RoleSkill::RoleSkill;

  void update(double clock) override {
    constexpr double DELAY_TIME = 3;
    const double duration = m_row.BuffTime > 0 ? m_row.BuffTime / 100 : DELAY_TIME;
    if (!m_armature || (clock - m_nStartStamp < duration && m_tSprite.isAbsorb())) return;
    Effects::remove(m_armature);
    m_tSprite.setAbsorb(0);
  }

 private:
  void doSkill() override {
    m_nStartStamp = world().clock;
    if (!m_armature)
      m_armature = Effects::addArmature(*m_tSprite.m_element, "ani_rskill_rskill011_1", {}, 100);
    Sides::tint(*m_armature, m_tSprite.m_nCamp);
    m_armature->play(0);
    m_armature->setAnimationFinishScpCallback(callback([](HXArmature& bubble) { bubble.play(1); }));
    m_tSprite.setAbsorb(m_nAbsorbValue);
    m_tSprite.showGeneralTetEffByImg(JumpFont::TEXT_HU_ZHAO, m_nAbsorbValue);
  }

  const double m_nAbsorbValue = amountByAttack();  // as the battle begins: no buff raises it
  double m_nStartStamp = 0;
  Ref<HXArmature> m_armature;  // while it is up
};
}  // namespace

ROLE_SKILL(RoleSkillIonShield)
