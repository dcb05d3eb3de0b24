// Fills the magazine of the holder's own gun, and heals him.
#include "Battle/Guns/Weapon.h"
#include "Battle/Skills/RoleSkill.h"

namespace {
class RoleSkillQuickStuff : public RoleSkill {
 public:
  using RoleSkill::RoleSkill;

 private:
  void doSkill() override {
    playEffect("ani_rskill_rskill013_1");
    m_tSprite.m_tWeapon->fullUpBulletNum();
    m_tSprite.showGeneralTetEffByImg(JumpFont::TEXT_BULLET_RECOVERY);
    const double heal = amountByAttack();
    m_tSprite.changePro(PRO_HP, heal);
    m_tSprite._hpChangeUpdate();
    m_tSprite.showGeneralTetEffByImg(JumpFont::TEXT_HP, heal);
  }
};
}  // namespace

ROLE_SKILL(RoleSkillQuickStuff)
