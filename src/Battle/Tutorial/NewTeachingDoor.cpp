/*
 * Plays the door's animation and has the barriers create or delete their map blocks in the same
 * call, so that picture and passage agree.
 */
#include "Battle/Tutorial/NewTeachingDoor.h"

#include "Battle/Props/BattleBarrier.h"
#include "Battle/Tutorial/Cast.h"
#include "Battle/World/SpriteFactory.h"
#include "Battle/World/SpriteManage.h"

SCP_METHODS(NewTeachingDoor)
SPRITE_CLASS(NewTeachingDoor)

void NewTeachingDoor::onCreated() { cast().m_lightdoor = this; }

void NewTeachingDoor::setOn(bool on) {
  m_armature->play(on ? 0 : 1);
  world().sprites.forEach<BattleBarrier>(
      [on](BattleBarrier& barrier) { barrier.createOrDeleteMapBlock(on); });
}
