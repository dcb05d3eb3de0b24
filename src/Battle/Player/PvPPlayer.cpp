/*
 * Runs the opponent of a duel, a soldier who aims, walks, shoots and uses skills by himself
 * against the player's soldier. enlist enters him as the world's only opponent and reads his kit
 * from the battle data, and onCreated then adds his pets and lets his skills go off by themselves.
 * From there updateLogic drives each step: it looks for the soldier in range, approaches if he is
 * not, and fires or holds fire accordingly.
 */
#include "Battle/Player/PvPPlayer.h"

#include "Battle/Guns/Weapon.h"
#include "Battle/Modes/GameControllBattleBase.h"
#include "Battle/World/BattleHud.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/SpriteFactory.h"
#include "Battle/World/World.h"
#include "Global/State/GlobalData.h"

SCP_METHODS(PvPPlayer)
SPRITE_CLASS(PvPPlayer)

PvPPlayer* PvPPlayer::current() {
  return World::current() ? static_cast<PvPPlayer*>(world().pvpRole) : nullptr;
}

RoleKit PvPPlayer::enlist() {
  check(world().battle && world().role, "an opponent needs a battle with a soldier");
  check(!m_bIsExSprite && !world().pvpRole, "an opponent comes with the level, and alone");
  world().pvpRole = this;
  m_bIsAddObjToGrid = true;
  RoleKit kit = RoleKit::ofOpponent(world().battleData());
  // Reading the flag also clears it, so the easier terms below hold for one duel only. His attack
  // falls to a tenth, for example from 2000 to 200.
  m_bFirstArena = std::exchange(GlobalData.m_bFirstArena, false);
  if (m_bFirstArena) {
    kit.attack *= 0.1;
    world().role->changePro(PRO_DEF, 1000);
  }
  return kit;
}

void PvPPlayer::initAfterAddToMap() {
  Role::initAfterAddToMap();
  addHpBar({0, 198}, {0.5, 0.6});
}

void PvPPlayer::onCreated() {
  Role::onCreated();
  m_tPetManager.init(m_kit.pets);
  m_tRoleSkillManager.m_bCanAutoUse = true;
}

bool PvPPlayer::updateLogic(double clock) {
  // NOLINTNEXTLINE(bugprone-parent-virtual-call): the soldier's own step obeys the player
  if (world().battle->isRoleDie() || !Actor::updateLogic(clock)) return false;
  m_tRoleSkillManager.update(clock);
  if (checkLaserAndBlackHole(world().role) || !canUpdate()) return true;
  // The target has to be set first, because moveToRole starts no new walk while there is one.
  aimAt(checkRoleInFireRange());
  moveToRole();
  m_tWeapon->update(clock);
  if (m_tTarget && !m_bShotSwitchOpen) stand();  // the rest of his way would lead into the soldier
  m_tTarget ? fire() : attackStop();
  _roleEludeEnemyByPoint();
  updateShotWait();
  return true;
}

Actor* PvPPlayer::checkRoleInFireRange() const {
  Actor& soldier = *world().role;
  return !soldier.isDying() && isNearerThan(soldier, m_tWeapon->m_nFireRange) ? &soldier : nullptr;
}

/// A soldier who is pressed against a wall is approached from the open side.
void PvPPlayer::moveToRole() {
  if (m_tTarget || isWalking() || m_bAttractByBlackHole) return;
  const BlockInf& block = world().role->m_tMoveCtrl.m_block;
  // Each part points away from the blocked side, and left wins if both sides are blocked. With
  // cells of 40, a soldier at (500, 300) with a wall to his left is approached at (540, 300). With
  // nothing blocked the aim is his own place.
  const Point aside{block.left ? 1.0 : -double(block.right), block.up ? -1.0 : double(block.down)};
  const Point place = world().role->m_position + aside * world().map.cellSize();
  // If that place is blocked, he stays where he is and a later step tries again.
  if (!world().map.isBlockAt(place)) walkTo(place);
}

bool PvPPlayer::beAttack(AttInf& hit, int hits) {
  // NOLINTNEXTLINE(bugprone-parent-virtual-call): the soldier's own counts it against the player
  if (!Actor::beAttack(hit, hits)) return false;
  // Hits that Actor::beAttack turns down have returned by now and are not counted.
  ++m_nBeAttackTimes;
  cry();
  world().hud.roleHurtScreenEffect();
  return true;
}

void PvPPlayer::_hpChangeUpdate() {
  Role::_hpChangeUpdate();
  world().hud.updateBossHp(*this);
}

Actor* PvPPlayer::turnToNearestEnemy() {
  setFaceToRole();
  return world().role;
}

// Stops shot and walk, forgets the target and keeps his skills from starting by themselves.
void PvPPlayer::ceaseFire() {
  attackStop();
  stand();
  m_tTarget = nullptr;
  m_tRoleSkillManager.m_bCanAutoUse = false;
}
