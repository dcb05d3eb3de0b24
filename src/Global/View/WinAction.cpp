/*
 * Builds the effects with which elements come and go, as sequences of scale or move actions. The
 * plain functions only return an action, which the caller has to run; those ending in WithSprite
 * also take or set the element's starting value and run the effect on it. The callback is added as
 * the last step, so it is called when the whole effect has finished.
 */
#include "Global/View/WinAction.h"

namespace {
Ref<HXUIAction> scaleTo(Point scale, double seconds) {
  auto action = HXUIActionScaleTo::create(seconds);
  action->setScaleX(scale.x);
  action->setScaleY(scale.y);
  return action;
}

Ref<HXUIAction> moveTo(Point place, double seconds, std::string_view rate = {}) {
  auto action = HXUIActionMoveTo::create(seconds, place);
  action->setRateType(rate);
  return action;
}

// Null steps are left out, which lets the fly effects pass their extra move even when there is no
// rebound.
Ref<HXUIAction> sequence(std::initializer_list<Ref<HXUIAction>> steps, Callback done) {
  auto result = HXUIActionSequence::create();
  for (const auto& step : steps)
    if (step) result->setChildAction(step);
  if (done) result->setChildAction(HXUIActionCall::create(std::move(done)));
  return result;
}
}  // namespace

// Each begins with a step that takes no time, so that it starts from its begin value whatever showed before.

Ref<HXUIAction> WinAction::scaleEffectIn(Point begin, Point end, double seconds, Callback done) {
  // With end {1, 1} and 0.2 seconds, the element grows to 1.18 in 0.2 s and settles at 1 in
  // another 0.1 s, so the effect lasts 0.3 s.
  return sequence({scaleTo(begin, 0), scaleTo(end + Point{0.18, 0.18}, seconds), scaleTo(end, 0.1)},
                  std::move(done));
}

Ref<HXUIAction> WinAction::scaleEffectOut(Point begin, Point end, double seconds, Callback done) {
  // The short swelling comes on top of the given time: the whole takes seconds + 0.1.
  return sequence({scaleTo(begin, 0), scaleTo(begin + Point{0.15, 0.15}, 0.1), scaleTo(end, seconds)},
                  std::move(done));
}

Ref<HXUIAction> WinAction::FlyEffectIn(Point begin, Point end, double seconds, double rebound,
                                       Callback done) {
  Ref<HXUIAction> overshoot;
  // The overshoot goes on along the path by a fraction of its length. From {0, 0} to {100, 0} with
  // rebound 0.1 it reaches {110, 0}, and the last move brings it back in 0.1 s. Without a rebound
  // that last move covers the whole way in the full time.
  if (rebound > 0) overshoot = moveTo(end + (end - begin) * rebound, seconds);
  return sequence({moveTo(begin, 0), overshoot, moveTo(end, rebound > 0 ? 0.1 : seconds, "EasyIn")},
                  std::move(done));
}

Ref<HXUIAction> WinAction::FlyEffectOut(Point begin, Point end, double seconds, double rebound,
                                        Callback done) {
  Ref<HXUIAction> backOff;
  // Backs away from the target first: from {0, 0} towards {100, 0} with rebound 0.1 it goes to
  // {-10, 0}. The time for this follows from the rebound, here 0.15 s, and is added to seconds.
  if (rebound > 0) backOff = moveTo(begin - (end - begin) * rebound, 1.5 * rebound);
  return sequence({moveTo(begin, 0), backOff, moveTo(end, seconds, "EasyOut")}, std::move(done));
}

void WinAction::scaleEffectInWithSprite(HXUIElement& element, Point begin, Point end, double seconds,
                                        Callback done) {
  // Set at once, so that the old scale doesn't show until the action's first step runs.
  element.setScaleX(begin.x);
  element.setScaleY(begin.y);
  element.runUIAction(scaleEffectIn(begin, end, seconds, std::move(done)));
}

void WinAction::scaleEffectOutWithSprite(HXUIElement& element, Point end, double seconds, Callback done) {
  // The scale is read before the action starts, so the effect goes on from what shows now, without
  // a jump.
  Point begin{element.getScaleX(), element.getScaleY()};
  element.runUIAction(scaleEffectOut(begin, end, seconds, std::move(done)));
}

void WinAction::FlyEffectInWithSprite(HXUIElement& element, Point begin, Point end, double seconds,
                                      double rebound, Callback done) {
  element.setRelativePosition(begin);
  element.runUIAction(FlyEffectIn(begin, end, seconds, rebound, std::move(done)));
}

void WinAction::FlyEffectOutWithSprite(HXUIElement& element, Point end, double seconds, double rebound,
                                       Callback done) {
  // Starts from where the element stands now, so the end must be a relative position too.
  element.runUIAction(FlyEffectOut(element.getRelativePosition(), end, seconds, rebound, std::move(done)));
}
