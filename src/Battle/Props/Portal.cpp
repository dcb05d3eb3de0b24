/*
 * Follows the player's position frame by frame and sends a script message when he goes in.
 * updateLogic picks the watcher by NPC id, and both watchers use isCanEnterMap as a latch, so that
 * one visit sends one message. The big map's portal starts with the latch set; the level portal's
 * is set once the player has been far enough away, or from outside.
 */
#include "Battle/Props/Portal.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "Battle/Sprite/Actor.h"
#include "Battle/World/AutoMoveCtrl.h"
#include "Battle/World/SpriteFactory.h"
#include "Battle/World/SpriteManage.h"
#include "Battle/World/World.h"
#include "ClientData/Tables/ServerTables.h"
#include "Global/Util/Modules.h"

SCP_METHODS(Portal)
SPRITE_CLASS(Portal)

Portal* Portal::getInstance(bool bBigMap) {
  if (!World::current()) return nullptr;
  return dynamic_cast<Portal*>(
      world().sprites.getNPCSpriteById(bBigMap ? PORTAL_BIGMAP_NPC_ID : PORTAL_LEVEL_NPC_ID));
}

void Portal::initByTemplateId(const NpcTemplate& row) {
  m_bHasShadow = false;
  isCanEnterMap = isBigMap_ = row.NpcID == PORTAL_BIGMAP_NPC_ID;
  if (isBigMap_) m_nForceZOrder = -1;
  GameSprite::initByTemplateId(row);
}

SpriteAction Portal::getActionId(int state, double) {
  return {state == PORTAL_ADDSPEED_STATUS, isBigMap_ ? -1.0 : 1};
}

bool Portal::updateLogic(double clock) {
  m_nTimeStamp = clock;
  if (isBigMap_) watchBigMapPortal(world().role->m_position);
  if (m_row->NpcID == PORTAL_LEVEL_NPC_ID) watchLevelPortal(*world().role);
  return true;
}

void Portal::watchLevelPortal(const GameSprite& player) {
  constexpr double inside = 55, near = 100;
  const auto distanceOf = [this](Point place) {
    const Point way = place - entrance();
    // The larger of the two offsets makes the zones squares around the entrance, not circles.
    return std::max(std::abs(way.x), std::abs(way.y));
  };
  const double away = distanceOf(player.m_position);
  const auto goal = player.m_tAutoMoveCtrl ? player.m_tAutoMoveCtrl->goal() : std::nullopt;
  const int state = away >= inside && away < near ? PORTAL_ADDSPEED_STATUS : int(ST_STAND);
  if (state != m_nState) setState(state);
  if (away >= near) isCanEnterMap = true;
  const bool passes = goal && distanceOf(*goal) >= inside;  // then it stays shut, even if he stops in here
  // The exchange comes before the test of passes, so walking through uses up the opening. With a
  // goal 80 away nothing is told, and the portal stays shut until he has been 100 away.
  if (away < inside && std::exchange(isCanEnterMap, false) && !passes)
    Modules::tell("GameSceneTown:createMap");
}

/// Opens for whoever passes it to the left, at any height.
void Portal::watchBigMapPortal(Point player) {
  const bool isPast = player.x <= m_position.x + 5;
  // This fires on the step across: with the portal at x 300, a player at 306 sets the latch and at
  // 305 opens the window, once.
  if (std::exchange(isCanEnterMap, !isPast) && isPast) Modules::tell("WndSelectBigMap:openWnd", true);
}
