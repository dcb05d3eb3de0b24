/*
 * Runs actions on elements over time: advance() starts an action on its first call, steps it, and
 * ends it once the step gives back the time it didn't need. That number, negative while the action
 * still goes on, passes through sequences and spawns, so that no time is lost between one action
 * and the next. Tweens turn the time passed into a share t and leave it to their subclasses to
 * apply it.
 */
#include "platform/ui/action.h"

#include <algorithm>
#include <cmath>

#include "core/error.h"
#include "platform/ui/director.h"

void HXUIAction::begin(uint64_t frame) {
  born_ = frame;
  started_ = false;
}

double HXUIAction::advance(HXUIElement& runner, double dt) {
  HXUIElement* target = hasObject_ ? object_.get() : &runner;
  if (!target) return dt;  // its object is gone: nothing left to do
  if (!started_) {
    started_ = true;
    start(*target);
  }
  double left = step(*target, dt);
  if (left < 0) return left;
  // A repeating sequence calls begin() on its steps only once, so this reset is what makes them
  // start again in later passes.
  started_ = false;
  end(runner);
  return left;
}

void HXUIAction::end(HXUIElement& runner) {
  // The call and the removal concern the runner, even when the steps worked on another element.
  // The call comes first, while the runner is still in its parent.
  if (!finish_.method.empty()) {
    const Value args[] = {Value(&runner), data_};
    runner.callNamed(finish_, Args(args, data_.isNil() ? 1 : 2));
  }
  if (removeTarget_) runner.removeFromParentAndCleanup(true);
}

void HXUIAction::setChildAction(const Ref<HXUIAction>&) { fail("setChildAction: this action has no steps"); }

void Tween::setRateType(std::string_view type) {
  // This overwrites the exponent of setEase(), so the later call counts. Halfway in time, EasyIn
  // stands at 0.5^2 = 0.25 and EasyOut at 0.5^0.5, about 0.71.
  ease_ = type == "EasyIn" ? 2 : type == "EasyOut" ? 0.5 : 1;
  sineOut_ = type == "SineOut";
}

void Tween::start(HXUIElement& target) {
  passed_ = 0;
  from(target);
}

double Tween::step(HXUIElement& target, double dt) {
  passed_ += dt;
  constexpr double tolerance = 1e-9;
  bool ended = passed_ + tolerance >= duration_;
  // A duration of 0 has ended already and never reaches the division.
  double t = ended ? 1 : passed_ / duration_;
  if (!ended && ease_ != 1) t = std::pow(t, ease_);
  if (sineOut_) t = std::sin(t * M_PI / 2);
  apply(target, t);
  return ended ? std::max(0.0, passed_ - duration_) : -1;
}

double HXUIActionShow::step(HXUIElement& target, double dt) {
  target.setVisible(true);
  return dt;
}

double HXUIActionHide::step(HXUIElement& target, double dt) {
  target.setVisible(false);
  return dt;
}

void HXUIActionScaleBy::from(HXUIElement& target) { from_ = target.getScales(); }
void HXUIActionScaleBy::apply(HXUIElement& target, double t) {
  target.setScales(from_ * blend(1, factor_, t));
}

double HXUIActionJumpTo::step(HXUIElement& target, double dt) {
  target.setPosition(to_);
  return dt;
}

void HXUIActionBezierTo::from(HXUIElement& target) {
  Size screen = Director::windowSize();
  from_ = {target.getPositionX() / screen.w, target.getPositionY() / screen.h};
}
void HXUIActionBezierTo::apply(HXUIElement& target, double t) {
  double u = 1 - t;
  Point at =
      from_ * (u * u * u) + control1_ * (3 * u * u * t) + control2_ * (3 * u * t * t) + end_ * (t * t * t);
  Size screen = Director::windowSize();
  target.setPosition(at.x * screen.w, at.y * screen.h);
}

double HXUIActionCall::step(HXUIElement& target, double dt) {
  guarded([&] { function_(&target); });
  return dt;
}

void HXUIActionSequence::start(HXUIElement&) {
  at_ = 0;
  done_ = 0;
  for (const auto& step : steps_) step->begin(born());
}

double HXUIActionSequence::step(HXUIElement& target, double dt) {
  double atPassStart = dt;
  // One call may run several passes: a looped delay of 0.1 with a dt of 0.25 leaves 0.15, then
  // 0.05, and the third pass goes on in the next frame.
  while (true) {
    for (; at_ < steps_.size(); ++at_) {
      Ref<HXUIAction> step = steps_[at_];
      unsigned stops = target.stops();
      double left = step->advance(target, dt);
      if (left < 0 || target.stops() != stops) return -1;
      dt = left;
    }
    at_ = 0;
    if (repeats_ > 0 && ++done_ >= repeats_) return dt;
    if (dt >= atPassStart) return -1;  // a pass that takes no time waits for the next frame
    atPassStart = dt;
  }
}

void HXUIActionSpawn::start(HXUIElement&) {
  // Ended parts are dropped from this copy, so actions_ stays whole for the next start.
  running_ = actions_;
  for (const auto& part : running_) part->begin(born());
}

double HXUIActionSpawn::step(HXUIElement& target, double dt) {
  const unsigned stops = target.stops();
  double left = dt;
  for (Ref<HXUIAction>& action : running_) {
    if (!action) continue;
    double own = action->advance(target, dt);
    if (target.stops() != stops) return -1;
    if (own < 0) continue;
    // The part that ends last leaves the least time: parts of 0.1 and 0.15 with a dt of 0.2 leave
    // 0.1 and 0.05, and the spawn gives 0.05.
    left = std::min(left, own);
    action = nullptr;
  }
  std::erase(running_, nullptr);
  return running_.empty() ? left : -1;
}

Ref<HXUIAction> removeSelfAction() {
  auto action = HXUIActionDelayTime::create();
  action->setRemoveTarget(true);
  return action;
}
