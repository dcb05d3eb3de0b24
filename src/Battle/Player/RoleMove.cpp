// A soldier's states, the poses that show them, and how he walks.
#include "Battle/Guns/Weapon.h"
#include "Battle/Player/Role.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/Rules/PassPointStatistics.h"
#include "Battle/World/AutoMoveCtrl.h"
#include "Battle/World/GameControllBase.h"
#include "Battle/World/World.h"

using BattleUtil::PI;

namespace {
/// For so many seconds after a shot the gun stays raised.
constexpr double SHOT_HOLD_TIME = 1.5;
constexpr double HEAVY_GUN_SHOT_TIME = 1;
}  // namespace

// ---- states

bool Role::canUpdate() const {
  return !m_tLaser && !m_bIsStun && !m_bStartTransfer && !world().ctrl.isPaused();
}

void Role::setState(int state) {
  if (state == ST_DIE) state = ST_DEAD;  // he has no animation for it
  if (state == m_nState || m_nState == ST_DEAD) return;
  if (m_nState == ST_LASER_SHOT && m_tLaser && state != ST_DEAD) return;
  m_nState = state;
  if (!isWalking()) forgetWay();
  setCurSpeed(_getCurSpeedByState(state));
  if (state == ST_DEAD) return dead();
  updateActionId();
}

double Role::_getCurSpeedByState(int state) const {
  if (isPlayer()) world().statistics.setHighestMoveSpeed(m_nMoveSpeed);
  return state == ST_WALK || state == ST_RUN || state == ST_WALK_SHOT ? m_nMoveSpeed : 0;
}

void Role::setSpeedScale(double scale) {
  m_tMoveCtrl.changeSpeedScale(scale - std::exchange(m_nOwnSpeedScale, scale));
}

void Role::handleActionOver() {
  if (m_nState == ST_STAND_SHOT) setState(ST_STAND_SHOT_WAIT);
  if (m_nState == ST_WALK_SHOT) setState(ST_WALK);
}

double Role::sinceLastShot() const { return m_nTimeStamp - gunInHand()->m_nShotStamp; }

void Role::updateShotWait() {
  if (m_nState == ST_STAND_SHOT_WAIT && sinceLastShot() > SHOT_HOLD_TIME) setState(ST_STAND);
}

// ---- poses

RoleLook::Pose Role::poseOf(int state, double faceAngle) const {
  using enum RoleLook::Pose;
  auto byGun = [this](RoleLook::Pose heavy, RoleLook::Pose laser, RoleLook::Pose other) {
    return !m_tWeapon ? other : gunInHand()->isHeavyGun() ? heavy : m_tWeapon->isLaserGun() ? laser : other;
  };
  if (state == ST_WALK) return m_look.rides() ? STAND : WALK;
  if (state == ST_STAND_SHOT_WAIT) return GUN_RAISED;
  if (state == ST_LASER_SHOT) return LASER_CANNON;
  if (state != ST_STAND_SHOT && state != ST_WALK_SHOT) return STAND;
  if (state == ST_STAND_SHOT || m_look.rides()) return byGun(HEAVY_SHOT, LASER_SHOT, SHOT);
  const bool backwards =
      std::abs(std::remainder(m_nMoveAngle - faceAngle, 2 * PI)) > BattleUtil::toRadians(100);
  return backwards ? byGun(HEAVY_BACK_SHOT, LASER_BACK_SHOT, BACK_SHOT) : WALK_SHOT;
}

SpriteAction Role::getActionId(int state, double faceAngle) {
  return {RoleLook::actionOf(poseOf(state, faceAngle), faceAngle), RoleLook::mirrorOf(faceAngle)};
}

void Role::updateActionId() {
  if (m_nState == ST_DEAD) return;
  const SpriteAction action = getActionId(m_nState, m_nFaceAngle);
  m_look.setMirror(action.scaleX);
  if (std::exchange(m_nActionId, action.id) != action.id) playAction();
}

void Role::playAction() {
  double speed = m_nAniPlayScale;
  if (const Weapon* gun = gunInHand();
      gun && m_nState == ST_STAND_SHOT && gun->isHeavyGun() && gun->getFireInterval() < HEAVY_GUN_SHOT_TIME)
    speed = HEAVY_GUN_SHOT_TIME / gun->getFireInterval();  // one recoil between two shots
  m_look.play(m_nActionId, speed);
}

void Role::setFaceAngle(double angle) {
  if (angle == m_nFaceAngle) return;
  m_nFaceAngle = angle;
  updateActionId();
  if (Weapon* gun = gunInHand()) gun->m_nShotAngle = angle;
}

void Role::setMoveAngle(double angle) {
  Actor::setMoveAngle(angle);
  if (m_nState == ST_WALK_SHOT) updateActionId();
}

// ---- walking

void Role::move(double angle) {
  if (!canUpdate()) return;
  if (_isNoCtrlState()) _stopAutoFightBack();
  forgetWay();
  steer(angle);
}

void Role::steer(double angle) {
  if (m_nState == ST_DEAD) return;
  if (m_tBufferMgr.isExist(BUFF_CONFUSION)) angle = std::fmod(angle + PI, 2 * PI);
  m_nControlStamp = m_nSteerStamp = m_nTimeStamp;
  if (m_nState != ST_WALK_SHOT || (isAutoAim() && sinceLastShot() > SHOT_HOLD_TIME)) setState(ST_WALK);
  setMoveAngle(angle);
  const bool keepsAim = m_tTarget || (!isAutoAim() && m_bShotSwitchOpen);
  if (!keepsAim) setFaceAngle(angle);
}

void Role::moveTo(Point place) {
  if (!canUpdate()) return stand();
  m_tMoveCtrl.setMoveToPos(place);
  steer(BattleUtil::GetAngleBetweenPoint(m_position, place));
}

void Role::moveToDone() { stand(); }

void Role::walkTo(Point place) {
  if (!m_tAutoMoveCtrl) return moveTo(place);
  if (!m_tAutoMoveCtrl->findPath(place, true)) moveToDone();
}

void Role::forgetWay() {
  if (world().isTown()) setShowAutoRoute(false);
  m_tMoveCtrl.moveToCancel();
  if (m_tAutoMoveCtrl) m_tAutoMoveCtrl->_resetFindPathTableAndCount();
}

void Role::stand() {
  forgetWay();
  setCurSpeed(0);  // a black hole drags him without his walking
  if (isWalking()) setState(ST_STAND);
}

void Role::resetPosition(Point place) {
  setPosition(place);
  m_tPetManager.resetPosition();
}

// ---- the camera

void Role::updateCamera() {
  if (m_bStartTransfer) return;
  const auto* opponent = static_cast<const Role*>(world().pvpRole);
  const Actor* dragsHim = m_bAttractByBlackHole && opponent ? opponent->m_tBlackHole.get() : nullptr;
  m_cameraFollow.update(*this, dragsHim ? dragsHim->m_position : m_position);
}
