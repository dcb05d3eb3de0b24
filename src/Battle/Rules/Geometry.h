// Hit tests and measures. Which edges count as inside is part of the game's rules. Angles grow
// counter-clockwise from the right. What the walk grid knows about a place: World/WalkGrid.h.
#pragma once

#include <cmath>
#include <numbers>
#include <optional>

#include "platform/ui/units.h"

namespace BattleUtil {
inline constexpr double PI = std::numbers::pi;
constexpr double toRadians(double degrees) { return degrees * PI / 180; }
constexpr double toDegrees(double radians) { return radians * 180 / PI; }
/// Gives the vector of length 1 along the angle.
inline Point direction(double radians) { return {std::cos(radians), std::sin(radians)}; }

/// Gives the squared distance.
inline double GetDisBetweenPoint(Point a, Point b) {
  Point d = b - a;
  return d.x * d.x + d.y * d.y;
}
/// Tells whether the points are at most that far apart.
inline bool isWithin(Point a, Point b, double reach) { return GetDisBetweenPoint(a, b) <= reach * reach; }
/// Tells whether the points are less than that far apart.
inline bool isNearerThan(Point a, Point b, double reach) { return GetDisBetweenPoint(a, b) < reach * reach; }
inline double distance(Point a, Point b) { return std::sqrt(GetDisBetweenPoint(a, b)); }
/// Gives the direction from one point to another, in radians from 0 up to 2 pi; 0 when they coincide.
double GetAngleBetweenPoint(Point from, Point to);
inline Point GetPointByAngle(double degrees, Point from, double distance) {
  return from + direction(toRadians(degrees)) * distance;
}
/// Draws a point, whole units away, in the square that reaches that far to each side of the centre.
Point GetPointInCircle(Point centre, double reach);

/// Tells whether two boxes overlap, as those that only touch do.
inline bool CheckRectCollision(Rect a, Rect b) {
  return a.x <= b.x + b.w && a.x + a.w >= b.x && a.y + a.h >= b.y && a.y <= b.y + b.h;
}
std::optional<Rect> getTwoRectCollisionRect(Rect a, Rect b);
/// Tells whether a point is in a box. One on an edge isn't; for Rect::contains it is.
inline bool CheckPointInRect(Rect box, Point p) {
  return p.x > box.x && p.x < box.x + box.w && p.y > box.y && p.y < box.y + box.h;
}
/// Tells whether the segments a1-a2 and b1-b2 meet, their ends included.
bool CheckLineIntersect(Point a1, Point a2, Point b1, Point b2);
bool CheckLineCrossBox(Point from, Point to, Rect box);
/// Tells whether a beam from a point meets a box: its edges are tried, and its middle line.
bool CheckBandCrossBox(Point from, double radians, Size band, Rect box);
/// Tells whether a ray meets a box. It tries a point every 10 units, every 30 of a ray longer than 200.
bool CheckLineCrossBoxNew(double radians, double length, Point start, Rect box);
/// Checks a ray along a unit vector, for whoever tries many boxes.
bool CheckLineCrossBoxNew(Point direction, double length, Point start, Rect box);
/// Tells whether a circle meets a box. Touching a corner counts, touching a side doesn't.
bool checkCircleCrossBox(Point centre, double radius, Rect box);
}  // namespace BattleUtil
