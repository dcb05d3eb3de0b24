/*
 * Holds a box of map cells half-blocked while closed_ is true; standsAt asks the closed barriers
 * whether a point lies in their boxes.
 */
#include "Battle/Props/BattleBarrier.h"

#include "Battle/World/GameMap.h"
#include "Battle/World/SpriteFactory.h"
#include "Battle/World/SpriteManage.h"
#include "Battle/World/World.h"

SCP_METHODS(BattleBarrier)
SPRITE_CLASS(BattleBarrier)

bool BattleBarrier::standsAt(Point place, double margin) {
  bool found = false;
  world().sprites.forEach<BattleBarrier>(
      [&](const BattleBarrier& barrier) { found |= barrier.closed_ && barrier.box(margin).contains(place); });
  return found;
}

Rect BattleBarrier::box(double margin) const {
  const auto [x, y, w, h] = m_tActiveBox;
  return {m_position.x + x - margin, m_position.y + y - margin, w + 2 * margin, h + 2 * margin};
}

void BattleBarrier::createOrDeleteMapBlock(bool bCreate) {
  // An opening by script and a later death thus free the cells once.
  if (std::exchange(closed_, bCreate) == bCreate) return;
  bCreate ? world().map.createObjectHalfBlock(box()) : world().map.deleteObjectHalfBlock(box());
}

void BattleBarrier::setState(int state) {
  // Dying opens the way, but the base class hears of ST_DEAD alone.
  if (state == ST_DIE || state == ST_DEAD) createOrDeleteMapBlock(false);
  if (state == ST_DEAD) Super::setState(state);
}
