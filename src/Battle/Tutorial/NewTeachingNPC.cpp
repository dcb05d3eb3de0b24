/*
 * Lets the companion stand, fire bursts and run away. startShot fills a counter that updateLogic
 * empties bullet by bullet, and moveOutCamera drops the shots that are left and sends him off.
 */
#include "Battle/Tutorial/NewTeachingNPC.h"

#include "Battle/Effects/Effects.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/Tutorial/Cast.h"
#include "Battle/Tutorial/NewTeachingBullet.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/SpriteFactory.h"
#include "Battle/World/SpriteManage.h"
#include "core/random.h"

SCP_METHODS(NewTeachingNPC)
SPRITE_CLASS(NewTeachingNPC)

namespace {
enum Action { NPC_STATE_RUN = 3, NPC_STATE_STAND, NPC_STATE_BACK_SHOT };
constexpr double NPC_BULLET_INTERVAL = 0.08, NPC_SHOT_INTERVAL = 0.4;
}  // namespace

void NewTeachingNPC::onCreated() {
  cast().m_npc = this;
  _runActionById(NPC_STATE_STAND);
}

bool NewTeachingNPC::updateLogic(double clock) {
  if (clock <= nextShot_) return true;
  if (m_nShotCount > 0) {
    playShotAction();
    // From 30, the first two shots leave 29 and 28 and wait 0.08 seconds; the third leaves 27, a
    // multiple of three, and waits 0.4.
    nextShot_ = clock + (--m_nShotCount % 3 == 0 ? NPC_SHOT_INTERVAL : NPC_BULLET_INTERVAL);
  } else if (m_nActionId == NPC_STATE_BACK_SHOT) {
    _runActionById(NPC_STATE_STAND);
  }
  return true;
}

void NewTeachingNPC::playShotAction() {
  _runActionById(NPC_STATE_BACK_SHOT);
  const auto sight = m_armature->GetBoneRect("sight");
  const Point muzzle =
      sight ? Effects::convert(*m_armature, sight->low, world().map.getObjLayer()) : m_position;
  if (auto* bullet = world().sprites.create<NewTeachingBullet>(NewTeachingBullet::TEMPLATE, {.at = muzzle}))
    bullet->launch(BattleUtil::toRadians(156 + Random::whole(-2, 2)));
}

void NewTeachingNPC::moveOutCamera() {
  // Zombies look him up here, so from now on they no longer choose him, though he is still
  // running.
  cast().m_npc = nullptr;
  m_nShotCount = 0;
  m_bCheckBlock = false;
  _runActionById(NPC_STATE_RUN);
  moveTo(m_position + Point{-310, -240});
}

void NewTeachingNPC::_runActionById(int action) {
  // An action that already runs isn't started anew, so the shots of a burst share one animation.
  if (std::exchange(m_nActionId, action) != action) m_armature->play(action);
}
