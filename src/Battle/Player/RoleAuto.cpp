// The automatic battle: the soldier looks for enemies, closes in, shoots and sidesteps.
#include "Battle/BattleDesign.h"
#include "Battle/Guns/Weapon.h"
#include "Battle/Modes/GameControllBattleBase.h"
#include "Battle/Player/Role.h"
#include "Battle/Player/RoleEludePointManger.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/World/AutoMoveCtrl.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/SpriteManage.h"
#include "Battle/World/World.h"
#include "Global/State/BattleMode.h"

namespace {
bool leadsPast(Point from, Point to, Point enemy) {
  const Point before = from - enemy, after = to - enemy;
  return before.x * after.x + before.y * after.y < 0;
}

/// Whom to make for while nobody can be hit: one who is still appearing, or sleeps far away.
const Actor* anyMonster() {
  const Actor* found = nullptr;
  world().sprites.forEach<Actor>([&found](const Actor& actor) {
    if (actor.m_nCamp != CAMP_MONSTER || actor.isDying() || actor.m_bCantBeActive) return;
    if (!found || actor.m_bIsActive || !found->m_bIsActive) found = &actor;
  });
  return found;
}
}  // namespace

void Role::setAutoBattle(bool on) {
  m_tRoleSkillManager.m_bCanAutoUse = on;
  setShowAutoRoute(on);
  if (on) return;
  forgetWay();
  m_tTarget =
      nullptr;  // while he has one he doesn't turn, and a player who aims himself would never be rid of it
}

void Role::autoBattle() {
  if (world().ctrl.m_nBattleType != BT_TYPE_AUTO || world().isBattleEnd()) return;
  // A step to the next cell that takes this long has met something, or has gone astray.
  constexpr double longestStep = 1;
  if (isWalking() && m_nTimeStamp - m_nSteerStamp > longestStep) stand();
  const bool isClear = world().battle->m_nEnemyNum <= 0 && !(m_tTarget && m_tTarget->m_bExEnemy);
  if (isClear || !m_tTarget) attackStop();
  if (isClear && seekNextWave()) return;
  if (const Actor* enemy = m_tTarget ? m_tTarget.get() : anyMonster()) engage(*enemy);
}

/// False when there is nowhere to go.
bool Role::seekNextWave() {
  if (isWalking()) return true;
  const auto place = world().design.waves == Waves::InOrder ? world().battle->getNextMainEnemyPoint()
                                                            : world().battle->getRandomEnemyPoint();
  if (place) walkTo(*place);
  return place.has_value();
}

void Role::engage(const Actor& enemy) {
  const double range = std::min(m_tWeapon->m_nFireRange, gunInHand()->m_nFireRange);
  if (!isWithin(enemy, range) || !enemy.m_bIsActive) {
    attackStop();
    if (!isWalking()) walkTo(enemy.m_position);
    return;
  }
  const bool wasClosingIn = !m_bShotSwitchOpen;
  if (m_tTarget) fire();
  if (world().map.wallBetween(m_position, enemy.m_position)) {
    if (!isWalking()) walkTo(enemy.m_position);
  } else if (wasClosingIn) {
    stand();  // the rest of his way would lead into the crowd
  } else if (m_nState == ST_STAND_SHOT) {
    const auto aside = RoleEludePointManger::randomEludeAngle(*this, enemy.m_position, range);
    if (aside && !leadsPast(m_position, *aside, enemy.m_position)) walkTo(*aside);
  }
  setFaceAngle(getAngleToTarget(enemy));
}

void Role::_roleEludeEnemyByPoint() {
  constexpr double tooNear = 200;
  constexpr int m_nEludeTimes = 3;
  if ((world().mode() != BT_MODE_ARENA && world().mode() != BT_MODE_CONSORTIA) || !m_tTarget) return;
  if (!isNearerThan(*m_tTarget.get(), tooNear) && m_nBeAttackTimes < m_nEludeTimes) return;
  if (m_tAutoMoveCtrl && m_tAutoMoveCtrl->hasPath()) return;
  if (auto place = RoleEludePointManger::getEludePoint()) walkTo(*place);
}
