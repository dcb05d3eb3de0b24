/*
 * Sends a shot 500 units along one angle and spends it on the first zombie it can hurt. Each
 * update tests the bullet's position against the zombies' boxes, and both a hit and the end of the
 * flight lead to vanish.
 */
#include "Battle/Tutorial/NewTeachingBullet.h"

#include "Battle/Rules/Geometry.h"
#include "Battle/Tutorial/NewTeachingEnemy.h"
#include "Battle/World/SpriteFactory.h"
#include "Battle/World/SpriteManage.h"
#include "Battle/World/World.h"

SCP_METHODS(NewTeachingBullet)
SPRITE_CLASS(NewTeachingBullet)

void NewTeachingBullet::launch(double angle) {
  m_element->setRotation(-BattleUtil::toDegrees(angle));
  moveTo(m_position + BattleUtil::direction(angle) * 500);
}

bool NewTeachingBullet::updateLogic(double) {
  // After vanish the bullet must not strike again while its end animation plays.
  if (isDying()) return false;
  for (Actor* monster : world().sprites.getActiveMonsterList()) {
    auto* zombie = dynamic_cast<NewTeachingEnemy*>(monster);
    if (!zombie || zombie->m_bIsCollide || !zombie->canBeAttack() || !zombie->colRect().contains(m_position))
      continue;
    AttInf blow{.tAttacker = this, .nHitBackSpeed = 30, .nHitBackAngle = m_nMoveAngle};
    zombie->beAttack(blow);
    vanish();
    break;
  }
  return true;
}

void NewTeachingBullet::vanish() {
  m_tMoveCtrl.moveToCancel();
  setState(ST_DIE);
  m_armature->play(1);
  reportActionOver(*m_armature);
}
