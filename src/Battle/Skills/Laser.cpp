/*
 * Takes the beam through three phases: it appears, burns for 0.7 s and disappears. The end of an
 * animation leads out of the first and the last phase, through handleActionOver, while the clock
 * ends the burning in updateMove. At the end dead() gives the soldier his normal stance back.
 */
#include "Battle/Skills/Laser.h"

#include "Battle/Effects/ShaderManager.h"
#include "Battle/Modes/GameControllBattleBase.h"
#include "Battle/Player/Role.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/World/SpriteFactory.h"
#include "Battle/World/World.h"
#include "Global/State/GlobalDefine.h"

SCP_METHODS(Laser)
SPRITE_CLASS(Laser)

Laser::Laser() { m_nMyZOrder = 0; }

// The casts are unchecked: the actor must be a Role.
Laser* Laser::of(const Actor* soldier) {
  return soldier ? static_cast<Laser*>(static_cast<const Role*>(soldier)->m_tLaser.get()) : nullptr;
}

Role* Laser::holder() const { return dynamic_cast<Role*>(m_tOwner.get()); }

void Laser::shoot(Point muzzle, double angle) {
  m_nFaceAngle = angle;
  setPosition(muzzle);
  setRotation(angle);
  m_element->setScale(2);
  // Needs a holder, whose z-order puts the beam just behind him.
  m_element->setZOrder(holder()->m_element->getZOrder() - 1);
  setState(ST_APPEAR);
}

bool Laser::checkHitEnemy(const Actor& target) const {
  return BattleUtil::CheckBandCrossBox(m_position, m_nFaceAngle, m_colSize, target.colRect());
}

void Laser::burn(Actor& target) {
  if (holder()) holder()->addPassiveSkills(m_tAttInf, target);
  hit(target);
}

// ---- its phases

void Laser::handleActionOver() {
  // The end of an animation during ST_DAMAGE is ignored, as that phase ends by time.
  if (m_nState == ST_APPEAR)
    startBurning();
  else if (m_nState == ST_DISAPPEAR)
    setState(ST_DIE);
}

void Laser::startBurning() {
  setState(ST_DAMAGE);
  nStartDamegeStamp = world().clock;
  // toEdge is at right angles to the beam and half its thickness long. For a direction of (1, 0)
  // and a thickness of 40 it is (0, 20), so the two trails run along both edges.
  const Point along = BattleUtil::direction(m_nFaceAngle),
              toEdge = Point{-along.y, along.x} * (m_colSize.h / 2);
  ShaderManager::resetTrailShader();
  for (Point start : {m_position - toEdge, m_position + toEdge})
    ShaderManager::createTrailShader(start, start + along * m_colSize.w);
  world().playSound(GlobalDefine::tAudioDefine::FIGHT_SKILL_005);
}

void Laser::updateMove(double clock) {
  constexpr double DAMAGE_TIMER = 0.7;
  if (m_nState != ST_DAMAGE) return;
  world().battle->shakeScreen(0.01, 4);
  if (clock - nStartDamegeStamp < DAMAGE_TIMER) return;
  if (holder()) holder()->m_flashes.hideLaserFirePos();
  setState(ST_DISAPPEAR);
}

void Laser::dead() {
  ShaderManager::closeTrailShader();
  if (Role* soldier = holder()) {
    // Repeated here for a beam that is removed before its burning time is over.
    soldier->m_flashes.hideLaserFirePos();
    soldier->m_tLaser = nullptr;
    soldier->setState(ST_STAND);
  }
  Bullet::dead();
}
