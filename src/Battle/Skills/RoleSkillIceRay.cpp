// While the player shoots, a ray that carries the row's buff leaves his gun now and then.
#include "Battle/Bullets/BulletManage.h"
#include "Battle/Guns/Weapon.h"
#include "Battle/Skills/RoleSkill.h"
#include "core/random.h"

namespace {
class RoleSkillIceRay : public RoleSkill {
 public:
  using RoleSkill::RoleSkill;

 private:
  /// Drawn anew in each frame.
  bool canDoSkill() const override { return RoleSkill::canDoSkill() && Random::whole(1, 100) <= m_row.Para3; }

  void doSkill() override {
    constexpr int bulletId = 10057;
    ShotInf shot = skillShot();
    addBuff(shot.tAttInf);
    const Point start = Weapon::leaveGun(shot, m_tSprite);
    if (Bullet* ray = world().bullets.createBullet(bulletId, shot))
      ray->launch(start, m_tSprite.m_nFaceAngle);
  }
};
}  // namespace

ROLE_SKILL(RoleSkillIceRay)
