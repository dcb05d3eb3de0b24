/*
 * Turns a path from the finder into one moveTo after another. findPath stores the cells and sends
 * the sprite off; each later call of setAutoMoveTarget sends it one cell further.
 */
#include "Battle/World/AutoMoveCtrl.h"

#include <cmath>

#include "Battle/Rules/Geometry.h"
#include "Battle/Sprite/GameSprite.h"
#include "Battle/World/DeveloperAids.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/World.h"
#include "Global/Debug/Switches.h"

bool AutoMoveCtrl::findPath(Point target, bool thorough) {
  constexpr double nearCorner = 20;
  GameMap& map = world().map;
  const Point here = sprite_.m_position;
  const auto& found = map.finder.placeTarget(here, target, thorough);
  path_.assign(found.begin(), found.end());
  if (path_.empty()) return false;
  if constexpr (GOLBLE_SWITCH::DEBUG_DRAW_PATH) DeveloperAids::drawPath(map, path_);
  // It first walks to the centre of its own cell, unless it is well placed already.
  const Point fromCorner = here - map.cornerOf(path_[0]);
  const bool skipsFirst = (std::abs(fromCorner.x) < nearCorner && std::abs(fromCorner.y) < nearCorner) ||
                          BattleUtil::distance(here, map.centreOf(path_[0])) <= 1;
  next_ = skipsFirst;
  // If the path is just the sprite's own cell and that is skipped, no step is left: the path is
  // cleared and findPath gives false.
  if (!setAutoMoveTarget()) path_.clear();
  return hasPath();
}

std::optional<Point> AutoMoveCtrl::goal() const {
  return hasPath() ? std::optional(world().map.centreOf(path_.back())) : std::nullopt;
}

bool AutoMoveCtrl::setAutoMoveTarget() {
  // The path isn't cleared here, so hasPath and goal still hold while the sprite walks to the last
  // cell.
  if (next_ >= path_.size()) return false;
  sprite_.moveTo(world().map.centreOf(path_[next_++]));
  return true;
}
