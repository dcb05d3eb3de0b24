// The soldier's trigger, whom he aims at, and how he shoots back while the player does nothing.
#include "Battle/BattleDesign.h"
#include "Battle/Guns/Weapon.h"
#include "Battle/Player/Role.h"
#include "Battle/Rules/PassPointStatistics.h"
#include "Battle/World/Camera.h"
#include "Battle/World/GameControllBase.h"
#include "Battle/World/SpriteManage.h"
#include "Battle/World/World.h"
#include "Global/Debug/Switches.h"
#include "Global/State/GlobalData.h"

// ---- the trigger

void Role::attack() {
  // Has to be asked before fire(), which renews the control stamp and so ends the idle state. A
  // target taken while shooting back is dropped, and the player's own shot starts with a fresh
  // choice.
  if (canUpdate() && _isNoCtrlState()) _stopAutoFightBack();
  fire();
}

void Role::fire() {
  if (!canUpdate()) return;
  m_nControlStamp = m_nTimeStamp;
  m_bControlShotting = true;
  setShotSwitch(true);
  if (isPlayer()) world().statistics.m_bIsUseGun = true;
}

void Role::attackStop() {
  // The control stamp stays, so letting go doesn't make him idle at once; _isNoCtrlState still
  // waits for its second to pass.
  m_bControlShotting = false;
  setShotSwitch(false);
}

void Role::setShotSwitch(bool open) {
  m_bShotSwitchOpen = open;
  if (Weapon* gun = gunInHand()) gun->m_bIsShotting = open;
}

void Role::takeShotPose() { setState(isWalking() ? ST_WALK_SHOT : ST_STAND_SHOT); }

// ---- the target

void Role::setShotMode(ShotMode mode) {
  GlobalData.m_tPlayerSysSetUp.sShotMode = mode == ShotMode::Auto ? "AUTO" : "MANU";
  // With manual aim _findNearestEnemy no longer replaces the target, so an old one would stay.
  if (mode != ShotMode::Auto) m_tTarget = nullptr;
}

// Any setting but "MANU" counts as automatic. Soldiers other than the player ignore the setting.
bool Role::isAutoAim() const { return !isPlayer() || GlobalData.m_tPlayerSysSetUp.sShotMode != "MANU"; }

void Role::aimAt(Actor* target) {
  m_tTarget = target;
  // Without a target he keeps facing the way he did.
  if (target) setFaceAngle(getAngleToTarget(*target));
}

/// An enemy, or else something to smash.
Actor* Role::nearestTarget(double radius) const {
  const SpriteManage& sprites = world().sprites;
  // The offset keeps him from flickering between two enemies: a target 300 away gives way only to
  // one nearer than 220.
  Actor* enemy =
      sprites.getNearestMonster(radius, world().design.FindCamp, m_tTarget.get(), FIND_ENEMY_OFFSET);
  return enemy
             ? enemy
             : sprites.getNearestSceneItem(radius, CAMP_ATTACKABLE_ITEM, m_tTarget.get(), FIND_ENEMY_OFFSET);
}

void Role::_findNearestEnemy() {
  constexpr double anywhere = 1e9, justBeyondScreen = Camera::DESIGN_WIDTH / 2 + 200;
  // Ends shooting back once the attacker is gone or dying. It comes first because the closed
  // switch then makes automatic aim clear the target below.
  if (m_bShotSwitchOpen && _isNoCtrlState() && (!m_tTarget || m_tTarget->isDying())) _stopAutoFightBack();
  // The automatic battle looks at any distance and whether or not he shoots, since it needs a
  // target to walk to.
  if (world().ctrl.m_nBattleType == BT_TYPE_AUTO)
    aimAt(world().sprites.getNearestMonster(anywhere, world().design.FindCamp, m_tTarget.get(),
                                            FIND_ENEMY_OFFSET));
  else if (isAutoAim())
    aimAt(m_bShotSwitchOpen ? nearestTarget(std::max(justBeyondScreen, m_tWeapon->m_nFireRange)) : nullptr);
}

Actor* Role::turnToNearestEnemy() {
  Actor* target = m_tTarget.get();
  // Turns him without changing m_tTarget, so a skill doesn't disturb whom his gun aims at.
  if (!target || target->m_nCamp != CAMP_MONSTER) target = nearestTarget(Camera::DESIGN_WIDTH);
  if (target) setFaceAngle(getAngleToTarget(*target));
  return target;
}

// ---- shooting back

bool Role::_isNoCtrlState() const {
  constexpr double NO_CONTROL_TIME = 1;
  // A held trigger never counts as idle. After a last command at 10.0 he is idle once the clock
  // has passed 11.0.
  return !m_bControlShotting && m_nTimeStamp - m_nControlStamp > NO_CONTROL_TIME;
}

void Role::_startAutoFightBack(Actor* attacker) {
  if (GOLBLE_SWITCH::DEBUG_ROLE_FANJI_CLOSE || !attacker || !attacker->canBeAttack()) return;
  world().statistics.m_bIsUseGun = true;
  aimAt(attacker);
  // Opens the switch directly instead of through fire(), which would stamp this as a command from
  // the player; _isNoCtrlState would turn false and the shooting back could no longer be told
  // apart.
  setShotSwitch(true);
}

void Role::_stopAutoFightBack() {
  m_tTarget = nullptr;
  setShotSwitch(false);
}
