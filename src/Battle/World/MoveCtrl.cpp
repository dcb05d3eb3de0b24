/*
 * Moves a sprite step by step from its speed, heading and accelerations, and stops it at walls and
 * the map's edge. The speed and the angle are turned into velocity_, which is what a step uses. In
 * update() the step is worked out, cut short by checkCollision() and applied; only then are shadow
 * and arrival tested, since both need the new position. checkArrival() leads on to the next cell
 * of a path or reports that the walk is done.
 */
#include "Battle/World/MoveCtrl.h"

#include <algorithm>
#include <utility>

#include "Battle/Rules/Geometry.h"
#include "Battle/Sprite/GameSprite.h"
#include "Battle/World/AutoMoveCtrl.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/World.h"
#include "Global/Debug/Switches.h"

// ---- speed and heading

void MoveCtrl::aimVelocity() { velocity_ = BattleUtil::direction(angle_) * (speed_ * m_nScale); }

void MoveCtrl::setSpeed(double speed, std::optional<double> heightSpeed) {
  // Setting the same speed again leaves velocity_ alone, so a rebound isn't undone.
  if (std::exchange(speed_, speed) != speed) aimVelocity();
  if (heightSpeed) m_nVz = *heightSpeed * m_nScale;
}

void MoveCtrl::setAngle(double angle, std::optional<double> heightAngle) {
  if (std::exchange(angle_, angle) != angle && speed_ > 0) aimVelocity();
  if (heightAngle) m_nVz = std::sin(*heightAngle) * speed_ * 6 * m_nScale;
}

void MoveCtrl::changeSpeedScale(double by) {
  // The change is added, not multiplied: -0.25 turns a scale of 1 into 0.75, and adding 0.25
  // restores it.
  m_nScale += by;
  aimVelocity();
}

void MoveCtrl::setAxAy(double ax, double ay, std::optional<double> az) {
  axAy_ = {ax, ay};
  az_ = az.value_or(az_);
}

void MoveCtrl::reBound(bool flipX, bool flipY) {
  // angle_ keeps its value, so the new direction lasts only until aimVelocity() runs again.
  if (flipX) velocity_.x = -velocity_.x;
  if (flipY) velocity_.y = -velocity_.y;
}

// ---- a step

bool MoveCtrl::update(double clock) {
  constexpr double longestStep = 0.2;
  constexpr int firstBullet = 10000;
  GameSprite& sprite = *sprite_;
  if (GOLBLE_SWITCH::DEBUG_ENEMY_STOP && sprite.m_nCamp == CAMP_MONSTER &&
      sprite.m_nNpcTemplateId < firstBullet)
    return false;
  // The stamp advances even when the sprite then stands still, so a later start doesn't count the
  // wait. After a gap of a second, a speed of 300 gives a step of 60.
  const double dt = std::min(clock - std::exchange(m_nStamp, clock), longestStep);
  if ((velocity_ == Point{} && m_nAccelerate == 0) || dt == 0) return false;

  Point step = m_b3D ? fly(dt) : velocity_ * dt;
  // The step is already taken from the old velocity, so this acceleration shows from the next
  // update on.
  if (!m_b3D && m_nAccelerate != 0) accelerate(dt);
  if (sprite.m_bCheckBlock) step = checkCollision(step);
  sprite.setPosition(sprite.m_position + step);
  if (sprite.m_bShowShadow) checkInShadow();
  if (moveTo_) checkArrival();
  return true;
}

Point MoveCtrl::fly(double dt) {
  velocity_ = velocity_ + axAy_ * dt;
  m_nVz += az_ * dt;
  m_nY += velocity_.y * dt;
  m_nZ += m_nVz * dt;
  // Half the height is added to the ground's y: a ground y of 100 and a height of 40 show at 120.
  // The result is the way there from the present position.
  return {velocity_.x * dt, m_nY + m_nZ / 2 - sprite_->m_position.y};
}

void MoveCtrl::accelerate(double dt) {
  if (!m_nAccAngle) {
    speed_ += m_nAccelerate * dt;
    return aimVelocity();
  }
  velocity_ = velocity_ + BattleUtil::direction(*m_nAccAngle) * (m_nAccelerate * m_nScale * dt);
  speed_ = BattleUtil::distance({}, velocity_);
  // A velocity of 0 has no direction, so the last heading is kept.
  if (speed_ > 0) sprite_->m_nMoveAngle = angle_ = BattleUtil::GetAngleBetweenPoint({}, velocity_);
  // The push is turned to stay at a right angle to the heading, which bends the path into a curve.
  if (m_nAccAngleType == ACC_ANGLE_RETAIN) m_nAccAngle = angle_ - BattleUtil::PI / 2;
}

void MoveCtrl::checkInShadow() { sprite_->setInShadow(world().map.tileAt(sprite_->m_position).isShaded()); }

// ---- walls

namespace {
/// A step along one axis, from a cell's line to another's.
struct Leg {
  double to;
  int line;
  bool metWall = false, metEdge = false;

  /// Ends in the last free line, at its far side.
  template <class IsWall>
  void stopAtWall(int from, int lines, double cellSize, IsWall isWall) {
    // One line beyond the map on either side is enough, and it keeps the walk through the lines
    // short for a far target.
    const int last = std::clamp(line, 0, lines + 1),
              onward = line > from ? 1 : -1;  // no wall is beyond the map
    from = std::clamp(from, 0, lines + 1);
    while (from != last && !isWall(from + onward)) from += onward;
    if (from == last) return;
    *this = {onward > 0 ? from * cellSize - 1 : (from - 1) * cellSize, from, true, false};
  }

  /// Whoever moves along an edge doesn't meet it, though the cosine of 270 degrees isn't quite 0.
  void stopAtEdge(double length) {
    constexpr double rounding = 1e-6;
    metEdge = to < -rounding || to > length + rounding;
    to = std::clamp(to, 0.0, length);
  }
};
}  // namespace

/// Only the feet count, first sideways and then up or down; so whoever meets a wall aslant slides along it.
Point MoveCtrl::checkCollision(Point step) {
  if (GOLBLE_SWITCH::DEBUG_NO_COLLISION) return step;
  const GameMap& map = world().map;
  // The height is taken off, so a sprite in the air is tested where it stands on the ground.
  const Point start = sprite_->m_position - Point{0, m_nHeight}, end = start + step;
  const GridCell from = map.PointToRowCol(start), to = map.PointToRowCol(end);
  Leg x{end.x, to.col}, y{end.y, to.row};
  if (m_bKeepInMap) {
    x.stopAtEdge(map.getMapSize().w);
    y.stopAtEdge(map.getMapSize().h);
  }
  // The map's upper and right edge belong to no cell, but are no way past its walls.
  auto onGrid = [this](int line, int count) { return m_bKeepInMap ? std::clamp(line, 1, count) : line; };
  auto isWall = [&](int row, int col) { return map.tile({row, col}).blocks(sprite_->m_bCheckHalfBlock); };
  x.stopAtWall(from.col, map.columns(), map.cellSize(),
               [&](int col) { return isWall(onGrid(from.row, map.rows()), col); });
  // The sideways leg must be finished first, because this one runs in the column where that one
  // ended.
  y.stopAtWall(from.row, map.rows(), map.cellSize(),
               [&](int row) { return isWall(row, onGrid(x.line, map.columns())); });

  const bool metEdge = x.metEdge || y.metEdge;
  m_block = {.any = metEdge || x.metWall || y.metWall,
             .left = x.metWall && step.x < 0,
             .right = x.metWall && step.x > 0,
             .up = y.metWall && step.y > 0,
             .down = y.metWall && step.y < 0,
             .outOfMap = metEdge};
  // An unhindered step is given back as it came, without the rounding of adding and subtracting
  // the start.
  return Point{x.to, y.to} == end ? step : Point{x.to, y.to} - start;
}

bool MoveCtrl::_checkThrougth(Point from, Point to) const {
  const GameMap& map = world().map;
  const double cells =
      std::min<double>(BattleUtil::distance(from, to) / map.cellSize(), map.rows() + map.columns());
  // A way of 100 over cells of 40 gives 2.5, so the points 40 and 80 along it are tested. A way
  // shorter than a cell tests none and counts as free.
  for (int i = 1; i <= cells; ++i)
    if (map.tileAt(from + (to - from) * (i / cells)).blocks(sprite_->m_bCheckHalfBlock)) return false;
  return true;
}

// ---- walking to a point

void MoveCtrl::setMoveToPos(Point target) {
  const Point way = target - sprite_->m_position;
  // The signs record from which side the target is approached; heading and speed are left to the
  // caller.
  moveTo_ = {target, {way.x >= 0 ? 1.0 : -1.0, way.y >= 0 ? 1.0 : -1.0}};
}

void MoveCtrl::checkArrival() {
  constexpr double asGoodAsThere = -0.0001;
  const auto [target, side] = *moveTo_;
  const Point beyond = sprite_->m_position - target;
  // Both axes must have reached the target. From x 100 to 200, 195 is still short and 205 is
  // there; an axis with no way to go passes at 0, and the tolerance forgives its rounding.
  if (beyond.x * side.x <= asGoodAsThere || beyond.y * side.y <= asGoodAsThere) return;
  // The target is cleared first, because the calls below may set the next one.
  moveTo_.reset();
  if (AutoMoveCtrl* follower = sprite_->m_tAutoMoveCtrl.get(); follower && follower->hasPath()) {
    sprite_->setPosition(target);  // or the overshoot of each cell would make the walk swing
    // True means that the path goes on, so the walk isn't reported as done yet.
    if (follower->setAutoMoveTarget()) return;
  }
  sprite_->moveToDone();
}
