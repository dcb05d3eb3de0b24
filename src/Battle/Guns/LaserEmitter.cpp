#include "Battle/Guns/LaserEmitter.h"

#include "Battle/Effects/Effects.h"
#include "Battle/Effects/Sides.h"
#include "Battle/Guns/Weapon.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/SpriteFactory.h"
#include "Battle/World/SpriteManage.h"
#include "Battle/World/World.h"

using namespace BattleUtil;

SPRITE_CLASS(LaserEmitter)

/// What the beam would cover at its full length.
struct LaserEmitter::Band {
  Point muzzle;
  double degrees, length;

  bool meets(const Actor& enemy) const {
    constexpr double CHECK_COLLIDE_LASER_WIDTH = 10;
    return CheckBandCrossBox(muzzle, toRadians(degrees), {length, CHECK_COLLIDE_LASER_WIDTH},
                             enemy.colRect());
  }
};

LaserEmitter::LaserEmitter() {
  m_bHasShadow = m_bShowShadow = false;
  m_nForceZOrder = GameMap::Z_ORDER_BULLET_ROLE;
}

void LaserEmitter::onCreated() {
  m_armature->setAnchorPointScpTo(0, 0.5);
  m_attackEffectArmature = Effects::addArmature(*m_element, "ani_bullet_bul008", {}, 1);
  setVisibleState(false);
}

void LaserEmitter::setVisibleState(bool open) {
  if (m_nState == ST_DEAD) return;
  m_bOpen = open;
  if (open && m_tWeapon) Sides::tint(*m_element, m_tWeapon->m_tRole.m_nCamp);
  if (!open) m_element->setVisible(false);  // it shows once it is laid out
}

bool LaserEmitter::updateLogic(double clock) {
  const Weapon* gun = m_tWeapon.get();
  if (!gun || gun->m_tRole.isDying()) setState(ST_DEAD);
  // A gun that is no longer updated, because its holder is stunned or busy, can't switch it off.
  if (m_nState != ST_DEAD && clock - gun->m_nShotStamp > 2 * gun->getFireInterval()) m_bOpen = false;
  m_element->setVisible(m_nState != ST_DEAD && m_bOpen);
  if (!m_element->getVisible()) return false;

  constexpr double facings = 22.5;  // degrees between those of a soldier
  const Band band{Weapon::getRoleGunPoint(gun->m_tRole).onMap,
                  std::ceil(toDegrees(gun->m_nShotAngle) / facings - 0.5) * facings, gun->m_nFireRange};
  Actor* target = findTarget(band);
  setLaserAngleAndLength(band.muzzle, band.degrees,
                         target ? distance(band.muzzle, getTargetCenterPoint(*target)) : band.length);
  if (target && (!m_nLastTime || clock - *m_nLastTime >= gun->getFireInterval())) {
    m_nLastTime = clock;
    hit(*target);
  }
  return true;
}

Actor* LaserEmitter::findTarget(const Band& band) const {
  if (m_tWeapon->m_holder.isAutoAim()) {
    Actor* aimedAt = m_tWeapon->m_tRole.m_tTarget.get();
    return aimedAt && band.meets(*aimedAt) ? aimedAt : nullptr;
  }
  const auto farness = [&](const Actor& enemy) {
    return GetDisBetweenPoint(band.muzzle, getTargetCenterPoint(enemy));
  };
  Actor* nearest = nullptr;
  for (Actor* enemy : world().sprites.getActiveRoleTargetList())
    if (canHit(*enemy) && band.meets(*enemy) && (!nearest || farness(*enemy) <= farness(*nearest)))
      nearest = enemy;
  return nearest;
}

/// The beam ends on the side of the enemy that is turned to the holder.
Point LaserEmitter::getTargetCenterPoint(const Actor& enemy) const {
  const double above = m_tWeapon->m_tRole.m_position.y - enemy.m_position.y, height = enemy.m_colSize.h;
  return enemy.m_position + Point{0, above > 50 ? height - 15 : above < -50 ? 0 : height / 2};
}

void LaserEmitter::setLaserAngleAndLength(Point muzzle, double degrees, double length) {
  setPosition(muzzle);
  m_element->setRotation(-degrees);
  m_armature->setScaleX(length / std::max(1.0, m_armature->getContentSize().w));
  m_attackEffectArmature->setPosition(length, 0);
  if (m_attackEffectArmature->getTimeLeft() == 0) m_attackEffectArmature->play(1);
}

AttInf LaserEmitter::getAttInf() {
  Actor& holder = m_tWeapon->m_tRole;
  holder.m_nWeaponAddtional = m_tWeapon->m_nHurtAddition;
  AttInf hit = holder.getAttInf();
  hit.nHitBackSpeed = 200;
  hit.nHitBackAngle = holder.m_nFaceAngle;
  hit.bHurtToBlood = true;
  return hit;
}
