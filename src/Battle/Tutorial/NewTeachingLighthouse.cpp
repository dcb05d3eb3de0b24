/*
 * Brings the lighthouse down in two steps: fallDown blocks the first third of the box at once, and
 * hitGround, 2.2 seconds later, turns the rest into shadow and shakes the screen.
 */
#include "Battle/Tutorial/NewTeachingLighthouse.h"

#include "Battle/Modes/GameControllBattleBase.h"
#include "Battle/Sprite/Actor.h"
#include "Battle/Tutorial/Cast.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/SpriteFactory.h"
#include "Global/State/GlobalDefine.h"

SCP_METHODS(NewTeachingLighthouse)
SPRITE_CLASS(NewTeachingLighthouse)

void NewTeachingLighthouse::onCreated() { cast().m_lighthouse = this; }

void NewTeachingLighthouse::fallDown() {
  m_armature->play(1);
  world().playSound(GlobalDefine::tAudioDefine::EFFECT_NEWTEACHING_LIGHTHOUSE_FALLDOWN);
  world().map.createObjectBlock(band(0, 1.0 / 3));  // at once: nobody gets under it
  after(2.2, [this] { hitGround(); });
}

void NewTeachingLighthouse::hitGround() {
  world().map.createObjectBlockShadow(band(1.0 / 3, 1));
  // The shadow may have appeared over a soldier who stands still, so he is checked at once.
  world().role->m_tMoveCtrl.checkInShadow();
  for (double seconds : {0.0, 0.08, 0.16}) after(seconds, [] { world().battle->shakeScreen(0.02, 25); });
}

Rect NewTeachingLighthouse::band(double from, double to) const {
  // For a box 300 high, the shares 1/3 and 1 give a band that starts 100 further up and is 200
  // high.
  const auto [x, y, w, h] = m_tActiveBox;
  return {m_position.x + x, m_position.y + y + h * from, w, h * (to - from)};
}
