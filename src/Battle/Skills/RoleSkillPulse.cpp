// Sets down a turret that fires volleys all around it for a while; one at a time.
#include "Battle/Buffs/EffPoolManager.h"
#include "Battle/Bullets/Bullet.h"
#include "Battle/Effects/Sides.h"
#include "Battle/Guns/Weapon.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/Skills/RoleSkill.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/SpriteFactory.h"
#include "Battle/World/SpriteManage.h"
#include "Global/State/GlobalDefine.h"

namespace {
using namespace GlobalDefine::tAudioDefine;

class PluseBullet : public Bullet {
 public:
  // The element is set on the finished hit, so the shot data keeps its own.
  AttInf getAttInf() override {
    AttInf hit = Bullet::getAttInf();
    hit.nAttributesType = AttributeType::THUNDER;
    return hit;
  }
};

/// The turret: it unfolds, fires and folds again, whatever becomes of its owner.
class Pluse : public Actor {
 public:
  ShotInf m_shot;
  /// The passive skill by which each volley strengthens an owner who stands near.
  std::optional<PlayerSkillLevel> m_attackBuff;

  Pluse() { m_colSize.h = 90; }  // as a soldier's, so its shots fly as high as his

  void onCreated() override {
    // The end of an action drives the states: handleActionOver() turns unfolding into firing, and
    // folding into death.
    reportActionOver(*m_armature);
    setState(ST_APPEAR);
  }
  bool canBeAttack() const override { return false; }
  SpriteAction getActionId(int state, double) override {
    return {state == ST_ATTACK ? 2 : state == ST_DIE ? 3 : 0};
  }

  void handleActionOver() override {
    if (m_nState == ST_APPEAR)
      setState(ST_ATTACK);
    else if (m_nState == ST_DIE)
      setState(ST_DEAD);
  }

  bool updateLogic(double clock) override {
    constexpr double PLUSE_DURATION = 10, PLUSE_ATTACK_INTERVEL = 0.8;
    if (m_nState != ST_ATTACK) return false;
    // Time counts from the first volley, not from the creation, so unfolding takes nothing from
    // the ten seconds.
    if (volleys_ == 0) firstShotStamp_ = clock;
    const double firing = clock - firstShotStamp_;
    // Volley n is due at n times 0.8 seconds, counted from the first, so a late frame doesn't
    // shift those after it. With short frames the last one comes at 9.6, which makes 13; the next
    // would be due at 10.4, after the turret has begun to fold.
    if (firing >= volleys_ * PLUSE_ATTACK_INTERVEL) shot();
    if (firing > PLUSE_DURATION) setState(ST_DIE);
    return true;
  }

 private:
  void shot() {
    constexpr int groupId = 1004;
    // The tint waits for the first volley because doSkill() hands over m_shot, with its camp, only
    // after the turret is created.
    if (++volleys_ == 1) Sides::tint(*m_armature, m_shot.nCamp);
    playAction();
    world().playSound(FIGHT_SKILL_007);
    const Point start = Weapon::leaveGun(m_shot, *this);
    BulletGroup::fire(groupId, start, 0, m_shot);
    // The owner may be gone or dying by now. The volley is fired all the same; only the buff is
    // left out.
    Actor* owner = m_tOwner.get();
    if (m_attackBuff && owner && !owner->isDying()) strengthen(*owner, *m_attackBuff);
  }

  void strengthen(Actor& owner, const PlayerSkillLevel& passive) const {
    // Para3 is the radius around the turret, checked anew at each volley.
    if (!isWithin(owner, passive.Para3)) return;
    BuffFactory::createBuff(owner, passive.BuffType,
                            {.nBuffTime = passive.BuffTime,
                             .nEffectParma2 = passive.BuffPara2 == 0 ? std::nullopt : passive.BuffPara2});
  }

  int volleys_ = 0;
  double firstShotStamp_ = 0;
};

class RoleSkillPulse : public RoleSkill {
 public:
  RoleSkillPulse(Role& holder, const PlayerSkillLevel& row) : RoleSkill(holder, row) {
    // The pool's bonus is added to this skill's own copy of the row, once, so every later
    // skillShot() carries it.
    m_row.Para2 += holder.getEffPoolProperty(EP_ADD_PLUSE_ATT);
    // Its hits look like thunder, but no mastery counts for them.
    m_row.AttributeType = int(AttributeType::NONE);
  }
  // Only kept here; a turret gets its copy when it is set down, so one that already stands doesn't
  // change.
  void upgrade(const PlayerSkillLevel& passive) override { m_attackBuff = passive; }

 private:
  // One turret at a time: the skill stays shut while the link holds one.
  bool canDoSkill() const override { return RoleSkill::canDoSkill() && !m_tPluse; }

  void doSkill() override {
    constexpr int PLUSET_TEMPLATE_ID = 219;
    auto* turret = world().sprites.create<Pluse>(PLUSET_TEMPLATE_ID, {.at = findPlace(), .level = 1});
    if (!turret) return;
    m_tPluse = turret;
    turret->m_tOwner = &m_tSprite;
    // The shot is made once, so all volleys use the owner's properties as they were at this
    // moment.
    turret->m_shot = skillShot();
    turret->m_attackBuff = m_attackBuff;
    world().playSound(FIGHT_SKILL_006);
  }

  /// Ahead of him, where that is plain floor.
  Point findPlace() const {
    constexpr double PLUSE_CREATE_DISTANCE = 100;
    const GameMap& map = world().map;
    const Point ahead =
        m_tSprite.m_position + BattleUtil::direction(m_tSprite.m_nFaceAngle) * PLUSE_CREATE_DISTANCE;
    const GridCell cell = map.PointToRowCol(ahead);
    const bool inner = map.holds(cell) && cell.row < map.rows() && cell.col < map.columns();
    // Beyond the inner cells, or on a recorded tile, the turret is set down where the holder
    // stands.
    return inner && !map.tile(cell).isRecorded() ? ahead : m_tSprite.m_position;
  }

  Weak<Pluse> m_tPluse;
  std::optional<PlayerSkillLevel> m_attackBuff;
};
}  // namespace

SPRITE_CLASS(PluseBullet)
SPRITE_CLASS(Pluse)
ROLE_SKILL(RoleSkillPulse)
