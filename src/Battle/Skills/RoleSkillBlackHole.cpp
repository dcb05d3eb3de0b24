// Shoots a black hole at the holder's target; one at a time.
#include "Battle/Bullets/BulletManage.h"
#include "Battle/Guns/Weapon.h"
#include "Battle/Skills/BlackHole.h"
#include "Battle/Skills/RoleSkill.h"

namespace {
class RoleSkillBlackHole : public RoleSkill {
 public:
  using RoleSkill::RoleSkill;

  void upgrade(const PlayerSkillLevel& passive) override {
    m_bAttractBoss = true;
    m_row.Para2 += passive.Para2;
  }

 private:
  // While the holder's link to a hole is set, no second one can be shot.
  bool canDoSkill() const override { return RoleSkill::canDoSkill() && !m_tSprite.m_tBlackHole; }

  void doSkill() override {
    constexpr int bulletId = 10052;
    // Turning comes first, because the hole flies along the face angle read below.
    m_tSprite.turnToNearestEnemy();
    m_tSprite.setState(Role::ST_STAND_SHOT);
    ShotInf shot = skillShot();
    const Point start = Weapon::leaveGun(shot, m_tSprite);
    auto* hole = world().bullets.create<BlackHole>(bulletId, shot);
    // Leaving here keeps the link unset, so the skill isn't blocked, though its cool-down already
    // runs.
    if (!hole) return;
    m_tSprite.m_tBlackHole = hole;
    // The passive's effect is handed over before the hole flies.
    hole->m_bCanAttractBoss = m_bAttractBoss;
    hole->shoot(start, m_tSprite.m_nFaceAngle);
  }

  bool m_bAttractBoss = false;
};
}  // namespace

ROLE_SKILL(RoleSkillBlackHole)
