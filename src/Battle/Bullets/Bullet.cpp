// A bullet's life, from the muzzle to its burst. Whom it hits: BulletHits.cpp.
#include "Battle/Bullets/Bullet.h"

#include "Battle/Bullets/BulletManage.h"
#include "Battle/Effects/Effects.h"
#include "Battle/Effects/Sides.h"
#include "Battle/Guns/BulletGroup.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/SpriteFactory.h"
#include "Battle/World/World.h"

using namespace BattleUtil;

SCP_METHODS(Bullet)
SPRITE_CLASS(Bullet)

ShotInf ShotInf::of(const Actor& shooter) {
  ShotInf shot;
  shot.nCamp = shooter.m_nCamp;
  shot.tPro = shooter.m_tPro;
  return shot;
}

// Sets how high the bullet flies above the ground point that is checked for walls. Normally this
// is half the height of middle. If the ground point is blocked, off the map or cut off from the
// shooter's feet, it is the muzzle's height above the feet, up to 1.5 times that half: for a
// height of 80 and a muzzle 50 up, 50 instead of 40.
void ShotInf::riseTo(const Actor& middle, const Actor& shooter, Point muzzle) {
  nHeight = middle.m_colSize.h / 2;
  const GameMap& map = world().map;
  const Point feet = shooter.m_position, ground = muzzle - Point{0, nHeight};
  if (ground.y > map.getMapSize().h || map.isBlockAt(ground) ||
      !shooter.m_tMoveCtrl._checkThrougth(feet, ground))
    nHeight = std::min(muzzle.y - feet.y, 1.5 * nHeight);
}

// ---- coming to be

Bullet::Bullet() {
  m_colSize = {30, 30};
  m_bCheckHalfBlock = false;
  m_tMoveCtrl.m_bKeepInMap = true;
}

void Bullet::initBullet(const BulletRow& row, const ShotInf& shot) {
  // The row is kept by address, so it must outlive the bullet's use of it.
  m_bulletRow = &row;
  m_nMoveSpeed = row.speed;
  m_nShootRange = row.shootRange;
  m_nBlastRage = row.blastRage;
  m_nReboundCounter = row.reboundNum;
  // A negative cycleCount leaves m_bPlayOnce as it was.
  if (row.cycleCount >= 0) m_bPlayOnce = row.cycleCount == 1;

  m_nCamp = shot.nCamp;
  m_tPro = shot.tPro;
  m_tAttInf = shot.tAttInf;
  m_nAttributeType = shot.tAttInf.nAttributesType;
  m_nWeaponAddtional = shot.nWeaponAddtional;
  m_tOwner = shot.tOwner;
  m_nSplits = shot.nSplits;
  m_tMoveCtrl.m_nHeight = shot.nHeight;

  // Growth is measured from this stamp, so without it the first updateScale would count time from
  // before the shot.
  setTimeStamp(world().clock);
  // Must come before setState, which plays an animation on the armature that this creates.
  addToMap();
  setState(ST_STAND);
}

ShotInf Bullet::getShotInf() const {
  ShotInf shot = ShotInf::of(*this);
  shot.tAttInf = m_tAttInf;
  // Counts the generation of the fragments, which fireGroup limits and launch uses to tell them
  // from a first shot.
  shot.nSplits = m_nSplits + 1;
  shot.nHeight = m_tMoveCtrl.m_nHeight;
  return shot;
}

void Bullet::addToMap() {
  const GameMap& map = world().map;
  HXUIElement* const window = world().bullets.getUIContainer();
  // A bullet shown in a window has no walls to meet and casts no shadow.
  if (window) m_bCheckBlock = m_bShowShadow = false;
  HXUIElement& layer = window ? *window : map.getBulletLayer();
  // Those of one kind are drawn together.
  const int kind = m_nNpcTemplateId % 1'000'000;
  const int z = m_nMyZOrder.value_or(m_nCamp == CAMP_PET       ? GameMap::Z_ORDER_BULLET_PET + kind
                                     : m_nCamp == CAMP_MONSTER ? GameMap::Z_ORDER_BULLET_ENEMY + kind
                                                               : GameMap::Z_ORDER_BULLET_ROLE);
  // dead() only hides the element, so a bullet that is used again still has one and needs just its
  // z and visibility restored.
  if (!m_element) {
    m_element = HXUIElement::create();
    (m_nMyZOrder && !window ? map.getObjLayer() : layer).addChild(m_element, z);
  }
  if (m_element->getZOrder() != z) m_element->setZOrder(z);
  m_element->setVisible(true);

  initArmature(m_bulletRow->armature);
  Sides::tint(*m_armature, m_nCamp);
  const Point anchor = m_anchor.value_or(Point{0, 0.5});
  m_armature->setAnchorPointScpTo(anchor.x, anchor.y);
  reportActionOver(*m_armature);
  _initColBox();
  // The tail isn't the bullet's child: its sparks stay where they were left.
  if (!m_bulletRow->flyParticle.empty()) m_particalFly = Effects::addLayout(layer, m_bulletRow->flyParticle);
}

// ---- flight

void Bullet::launch(Point from, double angle, std::optional<double> distance) {
  setPosition(from);
  m_initPosition = from;
  // A negative speed gives the bullet no target to fly to.
  if (m_nMoveSpeed >= 0) moveTo(from + direction(angle) * distance.value_or(getMoveByDis()));
  if (m_bPlayOnce) setState(ST_PLAY_ONCE);
  setRotation(angle);
  if (m_particalFly) m_particalFly->setPosition(from);
  // Looks for walls before the first step, so that the out-of-map test below has a result to read.
  if (m_bCheckBlock) m_tMoveCtrl.checkCollision({});
  // Who holds his gun into a wall doesn't shoot through it. Fragments do leave the wall at which they were
  // made.
  const Point ground = from - Point{0, m_tMoveCtrl.m_nHeight};
  if (m_bCheckBlock && ground != from && m_nSplits == 0 && world().map.tileAt(ground).blocks(false))
    setState(ST_DIE);
  if (m_tMoveCtrl.m_block.outOfMap) {
    m_nSplitGroupId = 0;  // its fragments would be outside, too, and might split without end
    setState(ST_DIE);
  }
  // Catches an enemy who already stands at the muzzle, before the first frame of flight.
  detectEnemy();
}

void Bullet::setReflectInf(int turns, double angle, double leg, double moreSpeed) {
  m_nReflectCounter = turns;
  m_nReflectAngle = angle;
  m_nReflectDis = leg;
  m_tMoveCtrl.m_nScale += moreSpeed;
}

void Bullet::setRotation(double angle) { m_element->setRotation(-toDegrees(angle)); }

void Bullet::updateMove(double clock) {
  fly(clock);
  // Off the map the bullet goes at once, without waiting for the end of a death animation.
  if (m_tMoveCtrl.m_block.outOfMap) setState(ST_DEAD);
}

void Bullet::fly(double clock) {
  if (isDying()) return;
  updateScale(clock);
  detectEnemy();
  m_tMoveCtrl.update(clock);
  if (m_particalFly) m_particalFly->setPosition(m_position);
  // A bullet that has just ended on an enemy or at its target must not rebound as well.
  if (m_tMoveCtrl.m_block.any && !isDying()) afterBlock();
}

/// Only what shows of its flight grows.
void Bullet::updateScale(double clock) {
  // The exchange yields the time since the last call: a scale of 0.5 over 0.02 seconds adds 0.01.
  const double growth = m_bulletRow->scale * (clock - std::exchange(m_nTimeStamp, clock));
  if (growth != 0 && m_nState != ST_DIE) m_element->setScale(m_element->getScaleX() + growth);
}

// At the end of a leg the bullet dies, unless it has turns left; then it steps on a little and
// starts a new leg at an angle.
void Bullet::moveToDone() {
  constexpr double stepAtTurn = 54;
  if (m_nReflectCounter <= 0) return setState(ST_DIE);
  --m_nReflectCounter;
  setPosition(m_position + direction(m_nMoveAngle) * stepAtTurn);
  // The sign flips at each turn, which makes a zigzag: from a heading of 0 with 30 degrees, the
  // legs go at 30, 0, 30 and so on.
  const double angle = m_nMoveAngle + std::exchange(m_nReflectAngle, -m_nReflectAngle);
  moveTo(m_position + direction(angle) * m_nReflectDis);
  setRotation(angle);
}

void Bullet::afterBlock() {
  if (m_nReboundCounter > 0)
    blockReBound();
  else
    setState(ST_DIE);
}

void Bullet::blockReBound() {
  --m_nReboundCounter;
  BlockInf& block = m_tMoveCtrl.m_block;
  // A side wall mirrors the horizontal part: 30 degrees becomes 510, which is 150. A wall above or
  // below mirrors the vertical part, 30 becoming 330. In a corner only the side wall counts.
  if (block.left || block.right)
    setMoveAngle(3 * PI - m_nMoveAngle);
  else if (block.up || block.down)
    setMoveAngle(2 * PI - m_nMoveAngle);
  setRotation(m_nMoveAngle);
  block.any = false;  // or it would split at its next hit, as at a wall
}

// ---- states

void Bullet::setState(int state) {
  // States only move towards the end: ST_DIE gives way to nothing but ST_DEAD, and ST_DEAD to
  // nothing.
  if (state == m_nState || m_nState == ST_DEAD || (m_nState == ST_DIE && state != ST_DEAD)) return;
  // Set before explode runs, so that a further ST_DIE caused by the blast is refused above instead
  // of exploding again.
  m_nState = state;
  // Only ST_WALK moves, so a bullet in ST_PLAY_ONCE stays where it was launched.
  setCurSpeed(state == ST_WALK ? m_nMoveSpeed : 0);
  if (state == ST_DEAD) return dead();
  if (state == ST_DIE) explode();
  if (m_nState != ST_DEAD) updateActionId();
}

void Bullet::handleActionOver() {
  if (m_nState == ST_DIE)
    setState(ST_DEAD);
  else if (m_nState == ST_PLAY_ONCE)
    setState(ST_DIE);
}

void Bullet::updateActionId() {
  const int id = getActionId(m_nState, m_nFaceAngle).id;
  // An animation that is already playing is not started over.
  if (std::exchange(m_nActionId, id) == id) return;
  // Nothing would ever tell of the end of an animation that its armature lacks.
  if (!m_armature->play(id) && m_nState == ST_DIE) setState(ST_DEAD);
}

void Bullet::explode() {
  // Moved before the blast and the split, since both start from m_position. A bullet 30 wide goes
  // 30 forward, or 15 if it never left its starting point.
  if (needLineCheck())
    setPosition(m_position +
                heading_.of(m_nMoveAngle) * (m_colSize.w * (m_position == m_initPosition ? 0.5 : 1)));
  if (m_nBlastRage > 0) blast();
  // It splits at a wall, or at the end of a flight in which it hit nobody.
  if (m_nSplitGroupId > 0 && (m_tMoveCtrl.m_block.any || !m_bHitEnemy)) split();
  showDeath();
}

void Bullet::blast() {
  if (!world().isTown()) AOE(m_position, m_nBlastRage, m_tHitTarget.get());
}

void Bullet::split() { fireGroup(m_nSplitGroupId); }

void Bullet::fireGroup(int groupId) {
  constexpr int mostSplits = 3;  // groups may name each other in a circle
  // A first shot has 0 splits and its fragments 1, 2 and 3; the last of these fire no further
  // group.
  if (m_nSplits < mostSplits) BulletGroup::fire(groupId, m_position, m_nFaceAngle, getShotInf());
}

void Bullet::showDeath() {
  Effects::remove(m_particalFly);
  // Undoes the turn and growth of the flight, so that the burst shows upright and at its normal
  // size.
  m_element->setRotation(0);
  if (m_bulletRow->scale != 0) m_element->setScale(1);
  if (!m_anchor) m_armature->setAnchorPointScpTo(0.5, 0.5);
  if (!m_bulletRow->particular.empty()) Effects::addLayout(*m_element, m_bulletRow->particular);
}

void Bullet::dead() {
  // showDeath has done this for a bullet that exploded, but one that left the map may come here
  // without it.
  Effects::remove(m_particalFly);
  m_element->setVisible(false);
  m_armature->stop();
  // Comes last, because the factory may hand the bullet out again from here on.
  world().factory.recovery(this);
}

Point Bullet::Direction::of(double wanted) {
  // The unit vector is worked out again only when the angle changes, which spares a straight
  // flight the repeated trigonometry.
  if (std::exchange(angle, wanted) != wanted) unit = direction(wanted);
  return unit;
}
