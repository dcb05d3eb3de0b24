// How an actor is held by the laser cannon of the other side's soldier, and dragged by his black hole.
#include "Battle/Effects/Effects.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/Skills/BlackHole.h"
#include "Battle/Skills/Laser.h"
#include "Battle/World/AutoMoveCtrl.h"
#include "Battle/World/World.h"

bool Actor::checkLaserAndBlackHole(Actor* user) {
  if (!user || m_bImmuneControl) return false;
  // The laser goes first. An actor that the beam holds is not asked about the hole, so it stands
  // still instead of being dragged.
  if (!_doCheckLaser(user, 0.26)) {
    const bool standsAtHisBeam = this == world().pvpRole && Laser::of(this);  // the player doesn't ask then
    return !standsAtHisBeam && _doCheckBlackHole(user);
  }
  // The speed is cleared separately because setState returns early when the state doesn't change,
  // and a dying actor keeps its state here.
  setCurSpeed(0);
  if (!isDying()) setState(hasHurtState() ? ST_HURT : ST_STAND);
  return true;
}

bool Actor::_doCheckLaser(const Actor* user, double interval) {
  Laser* beam = Laser::of(user);
  if (!beam) return m_bAttackByLaser = false;
  if (!m_bAttackByLaser) {
    if (!beam->checkHitEnemy(*this)) return false;
    m_bAttackByLaser = true;
    if (beam->m_bBreakEnemyInvincible && m_tBufferMgr.isExist(BUFF_UNBEATABLE)) breakInvincible();
  } else if (world().clock - m_nHurtByLayserStamp < interval) {
    return true;
  }
  m_nHurtByLayserStamp = world().clock;
  beam->burn(*this);
  return true;
}

/// Its shards fly in front of it and behind it, and go by themselves.
void Actor::breakInvincible() {
  m_tBufferMgr.stopBuff(BUFF_UNBEATABLE);
  Effects::addLayout(*m_element, "ani_rskill_par009_2", {}, 1);
  Effects::addLayout(*m_element, "ani_rskill_par009_1", {}, -1);
}

bool Actor::_doCheckBlackHole(const Actor* user) {
  constexpr double reach = 500;
  const BlackHole* hole = BlackHole::openOf(user);
  // The caller has already let go whoever has the field m_bImmuneControl set. This asks the
  // virtual immuneControl(), which a derived class may answer in another way.
  const bool pulled = hole && isWithin(*hole, reach) && (!immuneControl() || hole->m_bCanAttractBoss);
  // The old value shows the moment the pull ends. That one call stops the actor and cancels its
  // move; later ones leave it alone.
  const bool wasPulled = std::exchange(m_bAttractByBlackHole, pulled);
  if (!pulled && !wasPulled) return false;
  // Must come before moveToBlackHole, as entering ST_STAND sets the speed to 0.
  setState(ST_STAND);
  if (pulled) {
    m_tBufferMgr.clearImprisonBuff();
    moveToBlackHole(BattleUtil::GetPointInCircle(hole->m_position, 50));
    return true;
  }
  setCurSpeed(0);
  m_tMoveCtrl.moveToCancel();
  return false;
}

void Actor::moveToBlackHole(Point place) {
  m_tMoveCtrl.setMoveToPos(place);
  if (BattleUtil::isWithin(m_position, place, 1)) return;
  setCurSpeed(2 * m_nMoveSpeed);
  setMoveAngle(BattleUtil::GetAngleBetweenPoint(m_position, place));
  if (m_tAutoMoveCtrl) m_tAutoMoveCtrl->_resetFindPathTableAndCount();
}
