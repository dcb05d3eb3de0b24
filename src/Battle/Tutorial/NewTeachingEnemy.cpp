/*
 * Runs a zombie that dies by a count of hits instead of by damage. beAttack counts down,
 * updateLogic looks for the car, and both end in toDie.
 */
#include "Battle/Tutorial/NewTeachingEnemy.h"

#include "Battle/Effects/Effects.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/Tutorial/Cast.h"
#include "Battle/Tutorial/NewTeachingCar.h"
#include "Battle/Tutorial/NewTeachingNPC.h"
#include "Battle/World/SpriteFactory.h"
#include "core/random.h"

SCP_METHODS(NewTeachingEnemy)
SPRITE_CLASS(NewTeachingEnemy)

void NewTeachingEnemy::initExtendParams(const Table& params) {
  Super::initExtendParams(params);
  // The parameter can only switch the flag on; one set earlier stays.
  m_bIsCollide |= params["isCollide"].toNumber() == 1;
  m_bLeavesSkull = !m_bIsCollide;
}

/// It needs no light, and acts at once.
void NewTeachingEnemy::initAppearAni() {
  if (!m_bIsExSprite) return;
  m_armature->setOpacity(0);
  m_armature->runUIAction(Effects::fadeTo(0.3, 255));
}

void NewTeachingEnemy::setAIType(int) {
  m_nTraceInterval = 0.8;
  m_nTraceRadius = 10;
}

/// The companion, for as long as the soldier isn't there.
bool NewTeachingEnemy::_findTarget() {
  m_tTarget = world().role->m_element->getVisible() ? world().role : cast().m_npc;
  return bool(m_tTarget);
}

bool NewTeachingEnemy::updateLogic(double clock) {
  const bool goesOn = Super::updateLogic(clock);
  if (isDying() || !isUnderCar()) return goesOn;
  toDie();
  return false;
}

bool NewTeachingEnemy::isUnderCar() const {
  if (!cast().m_roleCar || cast().m_roleCar->hasBlownUp()) return false;
  constexpr double spared = 50;
  const auto [x, y, w, h] = cast().m_roleCar->colRect();
  // The car's box is trimmed, so a mere brush doesn't kill: 300 by 200 at x 100 becomes 250 by 150
  // at x 125, with y unchanged.
  return BattleUtil::CheckRectCollision(colRect(), {x + spared / 2, y, w - spared, h - spared});
}

bool NewTeachingEnemy::beAttack(AttInf& hit, int) {
  if (!canBeAttack()) return false;
  hit.bIsCri = hit.bIsBaoTou = false;
  // This number doesn't decide about life or death. The sixth hit brings m_nBeAttackCount from 1
  // to 0 and kills, however small the damage shown.
  hit.nAtt = Random::whole(600, 900);
  showHit(hit);
  if (--m_nBeAttackCount == 0) {
    toDie();
    return true;
  }
  setState(ST_HURT);
  beAttackDo();
  if (isHitBack() && m_nHitBackSpeed > 0) beHitBack(hit);
  return true;
}

void NewTeachingEnemy::toDie() {
  setPro(PRO_HP, 0);
  setState(ST_DIE);
}

void NewTeachingEnemy::startDying() {
  m_bBeKill = cast().m_bShowKillCount;
  Super::startDying();
}
