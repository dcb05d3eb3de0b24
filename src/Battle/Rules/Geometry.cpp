/*
 * Answers the hit tests by plain arithmetic on points and boxes, without any state. The band test
 * tries three lines with CheckLineCrossBox, which tries the four sides with CheckLineIntersect;
 * the ray test samples points instead, and the circle test measures to the nearest point of the
 * box.
 */
#include "Battle/Rules/Geometry.h"

#include <algorithm>

#include "core/random.h"

namespace {
double cross(Point a, Point b) { return a.x * b.y - a.y * b.x; }

// The ends of each range may come in either order.
bool rangesMeet(double a1, double a2, double b1, double b2) {
  return std::min(a1, a2) <= std::max(b1, b2) && std::min(b1, b2) <= std::max(a1, a2);
}
}  // namespace

double BattleUtil::GetAngleBetweenPoint(Point from, Point to) {
  double angle = std::atan2(to.y - from.y, to.x - from.x);
  if (angle < 0) angle += 2 * PI;
  // Adding 2 pi to a tiny negative angle can round to 2 pi itself, which must become 0.
  return angle < 2 * PI ? angle : 0;
}

Point BattleUtil::GetPointInCircle(Point centre, double reach) {
  // The fraction is dropped, so a reach of 2.7 draws from -2 to 2; a negative reach gives the
  // centre.
  int steps = static_cast<int>(std::clamp(reach, 0.0, 1e6));
  return centre + Point{double(Random::whole(-steps, steps)), double(Random::whole(-steps, steps))};
}

std::optional<Rect> BattleUtil::getTwoRectCollisionRect(Rect a, Rect b) {
  if (!CheckRectCollision(a, b)) return {};
  double x = std::max(a.x, b.x), y = std::max(a.y, b.y);
  // Boxes that only touch give a rectangle without width or height, not none.
  return Rect{x, y, std::min(a.x + a.w, b.x + b.w) - x, std::min(a.y + a.h, b.y + b.h) - y};
}

bool BattleUtil::CheckLineIntersect(Point a1, Point a2, Point b1, Point b2) {
  constexpr double nothing = 1e-6;
  Point a = a2 - a1, b = b1 - b2, between = b1 - a1;
  double slant = cross(a, b);
  if (std::abs(slant) <= nothing) {
    // Parallel segments meet only if they lie on one line and their ranges overlap. One axis is
    // enough to compare: x, or y when the line is vertical.
    if (std::abs(cross(a, between)) > nothing) return false;
    return a.x != 0 ? rangesMeet(a1.x, a2.x, b1.x, b2.x) : rangesMeet(a1.y, a2.y, b1.y, b2.y);
  }
  // These are the shares of each segment up to the crossing. For (0,0)-(4,0) and (1,-1)-(1,1) they
  // are 0.25 and 0.5, both within 0 to 1, so the segments meet.
  double alongA = cross(between, b) / slant, alongB = cross(a, between) / slant;
  return alongA >= 0 && alongA <= 1 && alongB >= 0 && alongB <= 1;
}

bool BattleUtil::CheckLineCrossBox(Point from, Point to, Rect box) {
  if (from == to) return box.contains(from);  // a point is parallel to every side
  const Point corners[] = {
      {box.x, box.y}, {box.x + box.w, box.y}, {box.x + box.w, box.y + box.h}, {box.x, box.y + box.h}};
  for (int side = 0; side < 4; ++side)
    if (CheckLineIntersect(from, to, corners[side], corners[(side + 1) % 4])) return true;
  // A segment wholly inside crosses no side, so its start decides.
  return CheckPointInRect(box, from);
}

bool BattleUtil::CheckBandCrossBox(Point from, double radians, Size band, Rect box) {
  // The band's w is its length and h its full thickness: with h 20 the outer lines run 10 to each
  // side.
  const Point along = direction(radians), toEdge = Point{-along.y, along.x} * (band.h / 2);
  for (Point start : {from - toEdge, from + toEdge, from})
    if (CheckLineCrossBox(start, start + along * band.w, box)) return true;
  return false;
}

bool BattleUtil::CheckLineCrossBoxNew(double radians, double length, Point start, Rect box) {
  return CheckLineCrossBoxNew(direction(radians), length, start, box);
}

bool BattleUtil::CheckLineCrossBoxNew(Point direction, double length, Point start, Rect box) {
  const double step = length > 200 ? 30 : 10;
  // It goes from the far end back: a length of 100 tries 100, 90 and so on to 10, and the start
  // last. The direction must have length 1, or the distances are wrong.
  for (double along = length; along > 0; along -= step)
    if (box.contains(start + direction * along)) return true;
  return box.contains(start);
}

bool BattleUtil::checkCircleCrossBox(Point centre, double radius, Rect box) {
  // Sorting the edges admits boxes of negative width or height.
  const double left = std::min(box.x, box.x + box.w), right = std::max(box.x, box.x + box.w),
               bottom = std::min(box.y, box.y + box.h), top = std::max(box.y, box.y + box.h);
  const bool isBeside = centre.x <= left || centre.x > right, isOver = centre.y >= top || centre.y < bottom;
  if (!isBeside && !isOver) return true;
  double away =
      GetDisBetweenPoint(centre, {std::clamp(centre.x, left, right), std::clamp(centre.y, bottom, top)});
  // Both sides are squared. With radius 5, a corner 3 and 4 away gives 25 <= 25 and meets, while a
  // side exactly 5 away fails 25 < 25.
  return isBeside && isOver ? away <= radius * radius : away < radius * radius;
}
