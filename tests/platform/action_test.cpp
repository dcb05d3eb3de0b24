/*
 * Runs actions on one element and compares its place, size, turn or colour after frames of a given
 * length. The fixture puts the element on a new scene, tests hand it actions through runUIAction,
 * and afterSeconds passes the frame times straight to the Director, so nothing waits for real
 * time. Expected places start from 96, 64, where the fixture puts the element.
 */
#include "platform/ui/action.h"

#include <gtest/gtest.h>

#include <cmath>

#include "platform/ui/containers.h"
#include "platform/ui/director.h"

namespace {
/// An element of 10 x 10 at 96, 64 on a scene of 960 x 640.
class ActionTest : public testing::Test {
 protected:
  ActionTest() {
    Director::runScene(Director::newScene());
    element->setContentSize({10, 10});
    element->setPosition(96, 64);
    Director::runningScene()->addChild(element);
  }
  // Each number is the length of one frame, so {0.5, 0.5} and {1} reach the same moment in
  // different steps.
  void afterSeconds(std::initializer_list<double> frames) {
    for (double dt : frames) Director::frame(dt);
  }

  // Made before the constructor's body runs, which already uses it.
  Ref<HXUIElement> element = HXUIElement::create();
};

// Turns a point, a colour or a plain number into a list, so that one comparison serves them all.
template <class T>
std::vector<double> numbers(T value) {
  if constexpr (std::is_same_v<T, Point>)
    return {value.x, value.y};
  else if constexpr (std::is_same_v<T, Color>)
    return {double(value.r), double(value.g), double(value.b)};
  else
    return {value};
}
// The getter is a template argument, which makes each use a plain function that fits the pointer
// `property` in the cases below.
template <auto getter>
std::vector<double> read(const HXUIElement& element) {
  return numbers((element.*getter)());
}
}  // namespace

TEST_F(ActionTest, CarriesAPropertyFromWhereItIs) {
  constexpr auto place = read<&HXUIElement::getPosition>, scales = read<&HXUIElement::getScales>,
                 turn = read<&HXUIElement::getRotation>, opacity = read<&HXUIElement::getOpacity>,
                 color = read<&HXUIElement::getColor>;
  // MoveTo, MoveByRelative and BezierTo take fractions of the scene, MoveBy and JumpTo take units.
  // MoveTo 0.5, 0.5 ends at 480, 320 and is half-way at (96 + 480) / 2 = 288 and (64 + 320) / 2 =
  // 192. The curve's inner points are 96, 320 and 480, 320, so half-way across it is at (96 + 3 *
  // 96 + 3 * 480 + 480) / 8 = 288. Blue goes from 255 to 0 and its middle, 127.5, is rounded to
  // 128.
  const struct {
    const char* name;
    Ref<HXUIAction> action;
    std::vector<double> (*property)(const HXUIElement&);
    std::vector<double> half, end;
  } cases[] = {
      {"MoveTo", HXUIActionMoveTo::create(1, Point{0.5, 0.5}), place, {288, 192}, {480, 320}},
      {"MoveBy", HXUIActionMoveBy::create(1, Point{10, -4}), place, {101, 62}, {106, 60}},
      {"back", HXUIActionMoveBy::create(1, Point{10, -4})->reverse(), place, {91, 66}, {86, 68}},
      {"relative", HXUIActionMoveByRelative::create(1, Point{0.1, 0}), place, {144, 64}, {192, 64}},
      {"JumpTo", HXUIActionJumpTo::create(Point{7, 8}), place, {7, 8}, {7, 8}},
      {"Bezier",
       HXUIActionBezierTo::create(1, Point{0.1, 0.5}, Point{0.5, 0.5}, Point{0.5, 0.1}),
       place,
       {288, 256},
       {480, 64}},
      {"ScaleTo", HXUIActionScaleTo::create(1, 3.0), scales, {2, 2}, {3, 3}},
      {"ScaleBy", HXUIActionScaleBy::create(1, 4.0)->reverse(), scales, {0.625, 0.625}, {0.25, 0.25}},
      {"RotateTo", HXUIActionRotateTo::create(1, -90.0), turn, {-45}, {-90}},
      {"RotateBy", HXUIActionRotateBy::create(1, 360.0), turn, {180}, {360}},
      {"FadeTo", HXUIActionFadeTo::create(1, 55.0), opacity, {155}, {55}},
      {"TintTo", HXUIActionTintTo::create(1, Color{55, 255, 0}), color, {155, 255, 128}, {55, 255, 0}},
  };
  for (const auto& one : cases) {
    // Place, scale and rotation are changed by several cases and must start afresh. Opacity and
    // colour are each changed by one case, so they need no reset.
    element->setPosition(96, 64);
    element->setScale(1);
    element->setRotation(0);
    element->runUIAction(one.action);
    auto expect = [&](const std::vector<double>& wanted, const char* when) {
      const std::vector<double> got = one.property(*element);
      for (size_t i = 0; i < wanted.size(); ++i) EXPECT_NEAR(got[i], wanted[i], 1e-6) << one.name << when;
    };
    afterSeconds({0.25, 0.25});
    expect(one.half, " half-way");
    // Goes 0.25 s beyond the end, where the value must stop exactly at its target.
    afterSeconds({0.75});
    expect(one.end, " at the end");
    EXPECT_FALSE(element->hasActions()) << one.name;
  }
}

TEST_F(ActionTest, TheWayMayBeginOrEndSlowly) {
  // Half-way in time, EasyIn has gone 0.5 squared, a quarter of the way, while EasyOut has gone
  // the root of 0.5, about 0.707, and SineOut the same, the sine of 45 degrees. The end is the
  // same for each.
  const std::pair<const char*, double> cases[] = {
      {"", 0.5}, {"EasyIn", 0.25}, {"EasyOut", std::sqrt(0.5)}, {"SineOut", std::sqrt(0.5)}};
  for (auto [rate, half] : cases) {
    element->setPosition(0, 0);
    auto move = HXUIActionMoveBy::create(1, Point{100, 0});
    move->setRateType(rate);
    element->runUIAction(move);
    afterSeconds({0.5});
    EXPECT_NEAR(element->getPositionX(), 100 * half, 1e-6) << rate;
    afterSeconds({0.5});
    EXPECT_NEAR(element->getPositionX(), 100, 1e-6) << rate;
  }
}

TEST_F(ActionTest, ActionsBesideEachOtherAddUp) {
  element->runUIAction(HXUIActionMoveBy::create(1, Point{10, 0}));
  // Each action must add its own change instead of setting a place worked out from its start: 96 +
  // 10 + 10 = 116 across and 64 + 10 = 74 up. The shorter part ends after the first frame.
  element->runUIAction(HXUIActionSpawn::create(HXUIActionMoveBy::create(0.5, Point{0, 10}),
                                               HXUIActionMoveBy::create(1, Point{10, 0})));
  afterSeconds({0.5, 0.5});
  EXPECT_EQ(element->getPosition(), (Point{116, 74}));
}

TEST_F(ActionTest, StepsHandOverTheTimeThatTheyDidNotNeed) {
  auto steps =
      HXUIActionSequence::create(HXUIActionDelayTime::create(0.3), HXUIActionHide::create(),
                                 HXUIActionShow::create(), HXUIActionMoveBy::create(1, Point{100, 0}));
  // One round lasts 1.3 s. After 0.5 s the delay has used 0.3 s, hiding and showing take none, and
  // the move gets the remaining 0.2 s, which is 20 units.
  steps->setRepeat(2);
  element->runUIAction(steps);
  afterSeconds({0.5});
  EXPECT_NEAR(element->getPositionX(), 96 + 20, 1e-6);
  afterSeconds({0.9});  // 0.1 s into the second round
  EXPECT_NEAR(element->getPositionX(), 96 + 100, 1e-6);
  afterSeconds({0.7, 1, 1});
  EXPECT_NEAR(element->getPositionX(), 96 + 200, 1e-6);
  EXPECT_FALSE(element->hasActions());

  // The same sequence is used again, now without end: 130 frames of 0.1 s make ten rounds, which
  // add 1000 to the 200 already gone.
  steps->setIsLoop(true);
  element->runUIAction(steps);
  for (int i = 0; i < 130; ++i) Director::frame(0.1);
  EXPECT_NEAR(element->getPositionX(), 96 + 1200, 1e-6);
}

TEST_F(ActionTest, AStepMayMoveAnotherElementAsLongAsItLives) {
  auto other = HXUIElement::create();
  auto far = HXUIActionMoveBy::create(1, Point{100, 0});
  // The step waits its turn in the sequence of `element` but moves `other`.
  far->setActionObjectElement(other.get());
  element->runUIAction(HXUIActionSequence::create(far, HXUIActionHide::create()));
  afterSeconds({0.5});
  EXPECT_EQ(other->getPositionX(), 50);
  EXPECT_EQ(element->getPositionX(), 96);
  // With its target gone the step ends early, so the hiding comes at 0.6 s and not after the full
  // second.
  other = nullptr;
  afterSeconds({0.1});
  EXPECT_FALSE(element->getVisible());
}

TEST_F(ActionTest, SlowMotionHoldsForTheSceneAndNotForTheEnginesTimers) {
  int ticks = 0;
  Scheduler::schedule(callback([&] { ++ticks; }), 1);
  element->runUIAction(HXUIActionMoveBy::create(10, Point{100, 0}));
  Director::setRunSpeed(2);
  afterSeconds({1, 1});
  // Normally the move makes 10 units a second. At run speed 2 two seconds give only 10, so 2 means
  // half speed, and 0 brings the normal pace back. The timer ticks once a second throughout.
  EXPECT_EQ(element->getPositionX(), 96 + 10);
  Director::setRunSpeed(0);
  afterSeconds({1, 1});
  EXPECT_EQ(element->getPositionX(), 96 + 30);
  EXPECT_EQ(ticks, 4);
}

TEST_F(ActionTest, OnANarrowScreenAnElementFillsItOrShowsAllOfItself) {
  Director::setFrameSize({1920, 640});  // the scene is twice as large, its upper and lower margins are cut
  element->setContentSize({100, 100});
  element->setPosition(0, 0);
  EXPECT_EQ(element->convertToWorldSpace({0, 0}), (Point{0, 0}));
  // Filling this frame takes a scale of 2 and showing everything takes 1, so the element shrinks
  // to half its size around its middle at 50, 50: the corner 0, 0 lands on 25, 25.
  element->setShowAll(true);
  EXPECT_EQ(element->convertToWorldSpace({0, 0}), (Point{25, 25}));
  EXPECT_EQ(element->convertToWorldSpace({100, 50}), (Point{75, 50}));
}

TEST_F(ActionTest, WhatWasStoppedMidwayRunsAgainFromItsStart) {
  auto move = [] { return HXUIActionMoveBy::create(1, Point{100, 0}); };
  // A lone sequence, a lone spawn and one inside the other, since each has to reset the parts it
  // holds.
  const Ref<HXUIAction> actions[] = {HXUIActionSequence::create(move()), HXUIActionSpawn::create(move()),
                                     HXUIActionSequence::create(HXUIActionSpawn::create(move()))};
  for (const auto& action : actions) {
    element->runUIAction(action);
    afterSeconds({0.75});
    element->stopAllActions();
    element->setPosition(0, 0);
    // Had the action kept its 0.75 s, it would move only the last 25 units instead of 100.
    element->runUIAction(action);
    afterSeconds({0.5, 0.5});
    EXPECT_DOUBLE_EQ(element->getPositionX(), 100);
  }
}
