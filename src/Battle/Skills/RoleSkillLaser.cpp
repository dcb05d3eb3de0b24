// The laser cannon: the holder turns to his target and stands still for as long as the beam lasts.
#include "Battle/Bullets/BulletManage.h"
#include "Battle/Guns/Weapon.h"
#include "Battle/Skills/Laser.h"
#include "Battle/Skills/RoleSkill.h"

namespace {
class RoleSkillLaser : public RoleSkill {
 public:
  using RoleSkill::RoleSkill;

  void upgrade(const PlayerSkillLevel& passive) override {
    m_bBreakInvincible = true;
    m_row.Para2 += passive.Para2;
  }

 private:
  void doSkill() override {
    constexpr int bulletId = 10053;
    auto* beam = world().bullets.create<Laser>(bulletId, skillShot());
    if (!beam) return;
    m_tSprite.stand();
    m_tSprite.m_tLaser = beam;
    m_tSprite.turnToNearestEnemy();
    m_tSprite.setState(Role::ST_LASER_SHOT);
    const Weapon::Muzzle muzzle = Weapon::getRoleGunPoint(m_tSprite);
    m_tSprite.m_flashes.resetLaserFirePos(muzzle.inArmature, m_tSprite.m_nFaceAngle);
    beam->m_bBreakEnemyInvincible = m_bBreakInvincible;
    beam->shoot(muzzle.onMap, m_tSprite.m_nFaceAngle);
  }

  bool m_bBreakInvincible = false;
};
}  // namespace

ROLE_SKILL(RoleSkillLaser)
