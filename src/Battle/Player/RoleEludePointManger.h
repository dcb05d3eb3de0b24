// Where a soldier whom nobody steers goes to get out of the line of fire.
#pragma once

#include <optional>

#include "platform/ui/units.h"

class GameSprite;

// These draw once, and give none when what they drew is no place to go.
namespace RoleEludePointManger {
/// Draws one of the dodge points of the scene file.
std::optional<Point> getEludePoint();
/// Draws a place in the picture from which a gun of that range still hits the target.
std::optional<Point> randomEludeAngle(const GameSprite& soldier, Point target, double range);
}  // namespace RoleEludePointManger
