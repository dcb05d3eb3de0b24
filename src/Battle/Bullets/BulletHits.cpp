// Whom a bullet touches, what it does to him, and where it goes from there.
#include "Battle/Bullets/BulletManage.h"
#include "Battle/Guns/GunHolder.h"
#include "Battle/Modes/GameControllBattleBase.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/World/BattleProfile.h"
#include "Battle/World/GridManager.h"
#include "Battle/World/SpriteManage.h"
#include "Battle/World/World.h"
#include "ClientData/Tables/ServerTables.h"
#include "Global/Debug/Switches.h"
#include "Global/State/BattleMode.h"

using namespace BattleUtil;

namespace {
const GunHolder* playersSoldier() { return dynamic_cast<const GunHolder*>(world().role); }
}  // namespace

void Bullet::detectEnemy() {
  if (GOLBLE_SWITCH::DEBUG_NO_BULLET_DETECT || isDying() || world().isTown()) return;
  if (isOfPlayersSide())
    detectMonsters();
  else if (huntsSoldier())
    detectSoldiers();
}

/// It flies through those who can't be hit now.
void Bullet::detectMonsters() {
  const Profiled cost(BattleProfile::bulDetectRole);
  // Taken out of its place, since whoever dies of this bullet may fire others.
  std::vector<GameSprite*> candidates = std::move(world().bullets.spareCandidates_);
  world().grid.getObjInRect(m_position, m_position + facing_.of(m_nFaceAngle) * m_colSize.w, candidates);
  for (GameSprite* sprite : candidates) {
    Actor* target = sprite->asActor();
    if (!target || !touches(*target) || !canHit(*target) || GOLBLE_SWITCH::DEBUG_CLOSE_HURT_LOGIC) continue;
    if (const GunHolder* soldier = playersSoldier()) soldier->addPassiveSkills(m_tAttInf, *target);
    hit(*target);
    if (!isDying()) afterHitTarget(*target);
    if (isDying()) break;
  }
  world().bullets.spareCandidates_ = std::move(candidates);
}

/// It is spent also on one who can't be hit now.
void Bullet::detectSoldiers() {
  const World& here = world();
  if (!here.role) return;
  Actor* helper = here.mode() == BT_MODE_NORMAL ? here.battle->m_tRoleFriend.get() : nullptr;
  for (Actor* target : {here.role, helper}) {
    if (!target || !touches(*target)) continue;
    if (target->canBeAttack()) hit(*target);
    if (!isDying()) afterHitTarget(*target);
    return;
  }
}

/// Someone whom it hasn't hit yet.
bool Bullet::touches(const Actor& target) {
  constexpr double side = 30;
  const Rect box = target.colRect();
  const double reach = needLineCheck() ? m_colSize.w : side;
  const Rect around{m_position.x - reach, m_position.y - reach, 2 * reach, 2 * reach};
  if (!CheckRectCollision(around, box) || target.isDying() || hasHit(target)) return false;
  return needLineCheck() ? CheckLineCrossBoxNew(heading_.of(m_nMoveAngle), m_colSize.w, m_position, box)
                         : CheckRectCollision({m_position.x, m_position.y, side, side}, box);
}

bool Bullet::hasHit(const Actor& target) const {
  return std::ranges::any_of(m_tHitEnemys, [&](const Weak<Actor>& one) { return one.get() == &target; });
}

AttInf Bullet::getAttInf() {
  AttInf hit = Actor::getAttInf();
  hit.nHitBackAngle = m_nMoveAngle;
  hit.bHurtToBlood = m_nCamp == CAMP_ROLE || m_nCamp == CAMP_PVP_PLAYER;
  if (m_nCamp == CAMP_ROLE && hit.nAttType == ATT_TYPE_NORMAL)
    if (const GunHolder* soldier = playersSoldier())
      hit.nBulletGroup2AddDamage = soldier->getBulletGroup2AddDamage();
  return hit;
}

void Bullet::afterHitTarget(Actor& target) {
  m_bHitEnemy = true;
  m_tHitTarget = &target;
  if (m_nReboundCounter <= 0 && !m_bulletRow->isPenetrate) return setState(ST_DIE);
  m_tHitEnemys.emplace_back(&target);
  // Those whom it meets on its way to the chosen one don't turn it.
  if (m_nReboundCounter > 0 && (!m_tReboundTarget || m_tReboundTarget.get() == &target)) hitRebound();
}

void Bullet::hitRebound() {
  constexpr double reach = 400;
  --m_nReboundCounter;
  Actor* next = world().sprites.getFarestMonster(reach, CAMP_MONSTER, m_position, m_tHitEnemys);
  m_tReboundTarget = next;
  setMoveAngle(next ? getAngleToTarget(*next) : m_nMoveAngle + toRadians(120));
  setRotation(m_nMoveAngle);
}
