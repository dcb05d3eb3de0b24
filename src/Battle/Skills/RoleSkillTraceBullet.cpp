// While the player shoots, a homing bullet leaves his gun whenever the skill has cooled down.
#include "Battle/Bullets/BulletManage.h"
#include "Battle/Guns/Weapon.h"
#include "Battle/Skills/RoleSkill.h"
#include "core/random.h"

namespace {
class RoleSkillTraceBullet : public RoleSkill {
 public:
  using RoleSkill::RoleSkill;

 private:
  void doSkill() override {
    constexpr int bulletId = 10056;
    const double anyWay = m_tSprite.m_nFaceAngle + Random::whole(-20, 20);  // radians
    if (Bullet* bullet = world().bullets.createBullet(bulletId, skillShot()))
      bullet->launch(Weapon::getRoleGunPoint(m_tSprite).onMap, anyWay);
  }
};
}  // namespace

ROLE_SKILL(RoleSkillTraceBullet)
