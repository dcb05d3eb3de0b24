/*
 * Works out which part of the map shows in each frame and hands its corner to the map. A target is
 * only stored when it is set; update() then moves next_ by a jump, a glide or the smooth pursuit,
 * clamps it and shifts the layers. After update() next_ equals position_, so the next glide step
 * starts from what is shown.
 */
#include "Battle/World/Camera.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "Battle/Rules/Geometry.h"
#include "Battle/World/GameMap.h"
#include "platform/ui/director.h"

Camera::Camera(GameMap& map) : map_(map) {}

void Camera::setNextCameraPos(Point corner, std::optional<Glide> glide) {
  // With a glide next_ stays as it is, so the view doesn't jump ahead to the goal.
  glide_ = std::move(glide);
  if (!glide_) next_ = corner;
  goal_ = corner;
}

void Camera::lookAt(Point place, Point relative, std::optional<Glide> glide) {
  setNextCameraPos(place - Point{relative.x * DESIGN_WIDTH, relative.y * DESIGN_HEIGHT}, std::move(glide));
}

void Camera::update(std::optional<double> clock, std::optional<double> soldierSpeed) {
  constexpr double quickerThanSoldier = 1.25;
  double dt = clock ? *clock - std::exchange(stamp_, *clock) : 1;
  if (glide_) glideOn();
  if (m_bSmoothly && soldierSpeed) {
    double step = *soldierSpeed * dt * quickerThanSoldier, way = BattleUtil::distance(position_, goal_);
    // The test for 0 also prevents a division by zero when both step and way are 0.
    next_ = way == 0 || way < step ? goal_ : blend(position_, goal_, step / way);
  }
  position_ = next_ = clamped(next_);
  map_.showFrom(position_);
}

void Camera::showWhole(Point soldier) {
  const Rect shown = Director::visiblePart();
  const double left = position_.x + shown.x + GameMap::BESIDE_MAP,
               right = position_.x + shown.x + shown.w - GameMap::BESIDE_MAP;
  // With the view and its visible part at 0 and the soldier at x 10, left is 40 and outside is
  // -30.
  const double outside = std::min(0.0, soldier.x - left) + std::max(0.0, soldier.x - right);
  if (outside != 0) map_.showFrom(position_ + Point{outside, 0});
}

/// Ends at the goal or at the map's edge.
void Camera::glideOn() {
  double way = BattleUtil::distance(position_, goal_);
  if (way >= glide_->nFrameDistance && way > 0) {
    next_ = next_ + (goal_ - position_) * (glide_->nFrameDistance / way);
    // A step that the clamp would alter has reached the map's edge, so the glide ends early.
    if (clamped(next_) == next_) return;
  }
  next_ = goal_;
  std::function<void()> done = std::move(glide_->done);
  // The glide is cleared before the call, so `done` can set up a new one.
  glide_.reset();
  if (done) done();
}

/// The view fills the screen, so one pair of its margins is cut off and may lie beyond the map. A map smaller
/// than the view is centred.
Point Camera::clamped(Point corner) const {
  auto within = [](double at, double map, double view, double cut) {
    cut = std::floor(cut + 1e-6);
    return map <= view ? (map - view) / 2 : std::clamp(at, -cut, map - view + cut);
  };
  const Size map = map_.getMapSize();
  const Rect shown = Director::visiblePart();
  return {within(corner.x, map.w, DESIGN_WIDTH, shown.x), within(corner.y, map.h, DESIGN_HEIGHT, shown.y)};
}

bool Camera::checkActiveBoxInCamera(Rect box, Point position, Size margin) const {
  return BattleUtil::CheckRectCollision({box.x + position.x, box.y + position.y, box.w, box.h}, view(margin));
}
