/*
 * Checks how elements enter and leave the scene, how schedules and actions run on Director frames,
 * and how positions convert through parents. Recorder objects bound to elements write each event
 * to the shared list seen, which the fixture empties before every test along with starting a new
 * scene. Nothing is reported for an element until its tree is attached to the running scene.
 * Handlers set by name go to the nearest bound element on the way up.
 */
#include "platform/ui/element.h"

#include <gtest/gtest.h>

#include "core/error.h"
#include "platform/ui/action.h"
#include "platform/ui/director.h"

namespace {
std::vector<std::string> seen;

class Recorder : public Bindable {
  SCP_CLASS(Recorder, Bindable)
 public:
  explicit Recorder(std::string name) : name_(std::move(name)) {}
  void onEnter(HXUIElement&) override { seen.push_back("+" + name_); }
  void onExit(HXUIElement&) override { seen.push_back("-" + name_); }
  void onTick(HXUIElement&, double) { seen.push_back("tick"); }
  void onEnd(HXUIElement& element, const Value& data) {
    seen.push_back("end " + element.getName() + " " + data.toText());
    // Removing the element from inside its own action's handler must not disturb the frame that is
    // still running.
    if (removes_) element.removeFromParentAndCleanup();
  }
  std::string name_;
  bool removes_ = false;
};
SCP_METHODS(Recorder, onTick, onEnd)

Ref<HXUIElement> element(std::string name, Ref<Recorder> bound = nullptr) {
  auto e = HXUIElement::create();
  e->setName(name);
  e->setScpObjectIndex(bound);
  return e;
}
}  // namespace

class ElementTest : public testing::Test {
 protected:
  ElementTest() {
    seen.clear();
    Director::runScene(Director::newScene());
  }
  HXUIElement& scene() { return *Director::runningScene(); }
};

TEST_F(ElementTest, EnterAndExitRunOncePerElementParentFirst) {
  auto parent = element("p", make<Recorder>("p"));
  parent->addChild(element("c", make<Recorder>("c")));
  EXPECT_TRUE(seen.empty());
  scene().addChild(parent);
  EXPECT_EQ(seen, (std::vector<std::string>{"+p", "+c"}));
  Director::runScene(Director::newScene());
  EXPECT_EQ(seen, (std::vector<std::string>{"+p", "+c", "-p", "-c"}));
}

TEST_F(ElementTest, ScheduleStartsInTheNextFrameAndKeepsItsRhythm) {
  auto e = element("e", make<Recorder>("e"));
  scene().addChild(e);
  seen.clear();
  e->enableSchedule("onTick", 0.1);
  // Thirty frames make 1 s, so an interval of 0.1 s gives ten ticks, one in every three frames.
  // Were rounding to push ticks to a fourth frame, fewer would come.
  for (int i = 0; i < 30; ++i) Director::frame(1.0 / 30);
  EXPECT_EQ(seen.size(), 10u);
  e->removeFromParentAndCleanup();
  // The removal itself reports an exit, so the list is emptied only after it.
  seen.clear();
  Director::frame(1);
  EXPECT_TRUE(seen.empty());
}

TEST_F(ElementTest, ActionEndReachesTheNearestBoundAncestorAndMayRemoveItsElement) {
  auto window = make<Recorder>("w");
  window->removes_ = true;
  auto root = element("root", window), child = element("child");
  root->addChild(child);
  scene().addChild(root);
  seen.clear();
  auto wait = HXUIActionDelayTime::create(0.2);
  wait->setFinishScpFunction("onEnd");
  wait->setFinishScpFunctionData(5);
  auto after = HXUIActionDelayTime::create(0);
  after->setFinishScpFunction("onEnd");
  // The child has no Recorder, so the end goes up to the one on root. It removes the child, and
  // the second action, which would end at once, must not report any more.
  child->runUIAction(HXUIActionSequence::create(wait, after));
  for (int i = 0; i < 10; ++i) Director::frame(0.05);
  EXPECT_EQ(seen, std::vector<std::string>{"end child 5"});
  EXPECT_EQ(root->getChildElement("child"), nullptr);
}

TEST_F(ElementTest, PauseFreezesTheSubtreeAndResumeGoesOn) {
  auto e = element("e", make<Recorder>("e"));
  scene().addChild(e);
  e->runUIAction(HXUIActionMoveBy::create(1, Point{100, 0}));
  Director::frame(0.5);
  EXPECT_NEAR(e->getPositionX(), 50, 1e-9);
  // The pause is set on the scene but has to reach the move of the child. The 10 s frame then
  // counts for nothing, and the last 0.5 s completes the distance of 100.
  scene().pauseAllChildSchedulerAndActions();
  Director::frame(10);
  EXPECT_NEAR(e->getPositionX(), 50, 1e-9);
  scene().resumeAllChildSchedulerAndActions();
  Director::frame(0.5);
  EXPECT_NEAR(e->getPositionX(), 100, 1e-9);
}

TEST_F(ElementTest, SpaceConversionsGoThroughAllParents) {
  auto parent = element("p"), child = element("c");
  parent->setPosition(100, 50);
  parent->setScaleX(-2);
  parent->setScaleY(2);
  child->setContentSize({10, 10});
  child->setAnchorPointScpTo(0.5, 0.5);
  child->setPosition(20, 0);
  child->setRotation(90);
  parent->addChild(child);
  scene().addChild(parent);
  // The anchor point (5, 5) lies at (20, 0) in the parent. The offset (5, 0) turns into (0, -5),
  // which gives (20, -5). The parent's scale of (-2, 2) and position (100, 50) then make 100 - 40
  // = 60 and 50 - 10 = 40.
  Point world = child->convertToWorldSpace({10, 5});  // right edge, turned clockwise: points down
  EXPECT_NEAR(world.x, 60, 1e-9);
  EXPECT_NEAR(world.y, 40, 1e-9);
  Point back = child->convertToNodeSpaceAuto(world);
  EXPECT_NEAR(back.x, 10, 1e-9);
  EXPECT_NEAR(back.y, 5, 1e-9);
}

TEST_F(ElementTest, AChildHasOneParent) {
  auto a = element("a"), b = element("b"), c = element("c");
  a->addChild(c);
  EXPECT_THROW(b->addChild(c), ScriptError);
  // Here the child would take in its own parent, which would close a circle.
  EXPECT_THROW(c->addChild(a), ScriptError);
  // The refused calls must leave the existing parent in place.
  EXPECT_EQ(c->getParentElement(), a.get());
}
