// Calls a missile down on the nearest enemy.
#include "Battle/Buffs/EffPoolManager.h"
#include "Battle/Skills/Missile.h"
#include "Battle/Skills/RoleSkill.h"
#include "Battle/World/Camera.h"
#include "Battle/World/SpriteManage.h"
#include "Global/State/GlobalDefine.h"

namespace {
class RoleSkillStorm : public RoleSkill {
 public:
  RoleSkillStorm(Role& holder, const PlayerSkillLevel& row) : RoleSkill(holder, row) {
    // Added to the skill's own copy of the row, so it counts in each missile's hit.
    m_row.Para2 += holder.getEffPoolProperty(EP_ADD_MISSILE_HURT);
  }

  void update(double clock) override {
    constexpr double SKILL_DELAY_TIME = 0.15, MIN_MISSILE_HEIGHT = 500;
    // doSkill() only notes the time; the missile falls here, 0.15 seconds later.
    if (!m_nStartStamp || clock - *m_nStartStamp < SKILL_DELAY_TIME) return;
    // Cleared before the drop, so one use brings one missile.
    m_nStartStamp.reset();
    // Shot and aim are made now, not at the use, so the target and the holder's properties of this
    // moment count. Without a target, aim() picks a place ahead of him.
    Missile::drop(skillShot(), Missile::aim(m_tSprite, findTarget()), MIN_MISSILE_HEIGHT, m_row.Range);
    world().playSound(GlobalDefine::tAudioDefine::FIGHT_SKILL_001);
  }

 private:
  void doSkill() override { m_nStartStamp = world().clock; }

  /// An enemy, or else something to smash.
  const Actor* findTarget() const {
    if (const Actor* enemy = Missile::getNearestInView(m_tSprite, {CAMP_MONSTER, CAMP_PVP_PLAYER, CAMP_ROLE}))
      return enemy;
    // Scene items are searched for only when no enemy is in view.
    return world().sprites.getNearestSceneItem(Camera::DESIGN_WIDTH * 3 / 5, CAMP_ATTACKABLE_ITEM,
                                               m_tSprite.m_tTarget.get(), Role::FIND_ENEMY_OFFSET);
  }

  std::optional<double> m_nStartStamp;  // of the use whose missile is still to come
};
}  // namespace

ROLE_SKILL(RoleSkillStorm)
