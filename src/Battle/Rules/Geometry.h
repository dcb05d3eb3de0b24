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

/// The squared distance.
inline double GetDisBetweenPoint(Point a, Point b) {
  Point d = b - a;
  return d.x * d.x + d.y * d.y;
}
/// Whether the points are at most that far apart.
inline bool isWithin(Point a, Point b, double reach) { return GetDisBetweenPoint(a, b) <= reach * reach; }
/// Whether the points are less than that far apart.
inline bool isNearerThan(Point a, Point b, double reach) { return GetDisBetweenPoint(a, b) < reach * reach; }
inline double distance(Point a, Point b) { return std::sqrt(GetDisBetweenPoint(a, b)); }
/// Radians from 0 up to 2 pi; 0 when the points coincide.
double GetAngleBetweenPoint(Point from, Point to);
inline Point GetPointByAngle(double degrees, Point from, double distance) {
  return from + direction(toRadians(degrees)) * distance;
}
/// Draws a point, whole steps away, in the square that reaches that far to each side.
Point GetPointInCircle(Point centre, double reach);

/// Boxes that only touch overlap.
inline bool CheckRectCollision(Rect a, Rect b) {
  return a.x <= b.x + b.w && a.x + a.w >= b.x && a.y + a.h >= b.y && a.y <= b.y + b.h;
}
std::optional<Rect> getTwoRectCollisionRect(Rect a, Rect b);
/// A point on an edge is outside; for Rect::contains it is inside.
inline bool CheckPointInRect(Rect box, Point p) {
  return p.x > box.x && p.x < box.x + box.w && p.y > box.y && p.y < box.y + box.h;
}
/// Whether the segments a1-a2 and b1-b2 meet, their ends included.
bool CheckLineIntersect(Point a1, Point a2, Point b1, Point b2);
bool CheckLineCrossBox(Point from, Point to, Rect box);
/// A beam from that point: whether its edges or its middle line do.
bool CheckBandCrossBox(Point from, double radians, Size band, Rect box);
/// Tries a point every 10 units of the ray, every 30 of one longer than 200.
bool CheckLineCrossBoxNew(double radians, double length, Point start, Rect box);
/// Checks a ray along a unit vector, for whoever tries many boxes.
bool CheckLineCrossBoxNew(Point direction, double length, Point start, Rect box);
/// Touching a corner counts, touching a side doesn't.
bool checkCircleCrossBox(Point centre, double radius, Rect box);
}  // namespace BattleUtil
