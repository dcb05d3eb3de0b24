// Elements, actions, armatures and callbacks that end each other at awkward moments, and what is left of
// them.
#include <gtest/gtest.h>
#include <malloc.h>

#include <functional>

#include "core/random.h"
#include "platform/ui/armature.h"
#include "platform/ui/containers.h"
#include "platform/ui/director.h"
#include "platform/ui/driver.h"
#include "platform/ui/touch.h"
#include "platform/ui/uisystem.h"

#ifdef __SANITIZE_ADDRESS__
// Declared by hand for builds with the address sanitizer, whose runtime defines it;
// allocatedBytes() reads it there.
extern "C" size_t __sanitizer_get_current_allocated_bytes();
#endif

namespace {
/// Does what a test says whenever it is called.
class Actor : public Bindable {
  SCP_CLASS(Actor, Bindable)
 public:
  Actor() { ++living; }
  ~Actor() override { --living; }
  void onEnter(HXUIElement& element) override { react(entered, element); }
  void onExit(HXUIElement& element) override { react(left, element); }
  // Counts before it reacts, so the work already finds the current call in calls and can tell the
  // first from the second.
  void onCall(HXUIElement& element) {
    ++calls;
    react(called, element);
  }

  std::function<void(HXUIElement&)> entered, left, called;
  int calls = 0;
  // Raised by the constructor and lowered by the destructor. Tests expect 0 once their scenes are
  // over, so an Actor that a leaked element or callback still holds shows up here.
  static inline int living = 0;

 private:
  // Work that a test has not set is an empty std::function, which would throw if it were called.
  static void react(const std::function<void(HXUIElement&)>& work, HXUIElement& element) {
    if (work) work(element);
  }
};
SCP_METHODS(Actor, onCall)

HXUIElement& scene() { return *Director::runningScene(); }

// Holds both by Ref, so what a scene drops lives on until the test lets go of this too.
struct Played {
  Ref<HXUIElement> element;
  Ref<Actor> actor;
};
// The default argument is evaluated at each call, so the parent is the scene that runs at that
// moment. The actor is set before the element joins, so that it is there for whatever joining sets
// off.
Played addActor(HXUIElement& parent = scene()) {
  Played made{HXUIElement::create(), make<Actor>()};
  made.element->setScpObjectIndex(made.actor);
  parent.addChild(made.element);
  return made;
}

// An action that calls onCall on the actor of its element when it ends. Action can be any type
// whose create() takes the seconds alone.
template <class Action = HXUIActionDelayTime>
Ref<Action> calling(double seconds) {
  auto action = Action::create(seconds);
  action->setFinishScpFunction("onCall");
  return action;
}

class Lifetime : public testing::Test {
 protected:
  // Puts a new scene in place of the one that the test before left running.
  Lifetime() { Director::runScene(Director::newScene()); }
};
}  // namespace

TEST_F(Lifetime, WhatEndsTheActionsOfItsElementEndsThoseBesideItToo) {
  auto [element, actor] = addActor();
  // All three actions are due at 0.1 seconds. The first to end stops the others, in its own spawn
  // and beside it, before they report, hence one call instead of three.
  actor->called = [](HXUIElement& e) { e.stopAllActions(); };
  element->runUIAction(HXUIActionSpawn::create(calling(0.1), calling(0.1)));
  element->runUIAction(calling(0.1));
  Driver::advance(1);
  EXPECT_EQ(actor->calls, 1);
}

TEST_F(Lifetime, AnActionMayStartAgainFromItsOwnEnd) {
  auto [element, actor] = addActor();
  auto again = calling(0.1);
  actor->called = [&](HXUIElement& e) {
    // At odd calls the ending action is stopped before it starts again, at even calls it just
    // starts again. Either way it must run its 0.1 seconds anew, which makes one call for each of
    // the ten frames.
    if (actor->calls % 2) e.stopAllActions();
    e.runUIAction(again);
  };
  element->runUIAction(again);
  for (int i = 0; i < 10; ++i) Director::frame(0.1);
  EXPECT_EQ(actor->calls, 10);
  // The lambda refers to locals of this test, but the action has started once more and the scene
  // outlives the test. Without this a later frame could call into variables that are gone.
  actor->called = nullptr;
}

TEST_F(Lifetime, WhoLeavesWhilePausedIsFreeWhenHeReturns) {
  auto [element, actor] = addActor();
  scene().pauseAllChildSchedulerAndActions();
  // Added to a scene that is already paused, so its schedule has to stay silent until the scene
  // resumes.
  auto late = addActor();
  late.element->enableSchedule("onCall");
  // Leaves while paused, so the resume of the scene below no longer reaches it. It must not bring
  // its pause back when it is added again.
  element->removeFromParentAndCleanup();
  Director::frame(0.1);
  EXPECT_EQ(late.actor->calls, 0);

  scene().resumeAllChildSchedulerAndActions();
  scene().addChild(element);
  element->enableSchedule("onCall");
  // Two frames of 0.05 make up the 0.1, and each frame calls each of the two schedules once.
  Driver::advance(0.1, 0.05);
  EXPECT_EQ(actor->calls, 2);
  EXPECT_EQ(late.actor->calls, 2);
}

TEST_F(Lifetime, WhatIsAddedWhileAllAreRemovedStays) {
  auto layer = HXUIContainer::create();
  scene().addChild(layer);
  // Runs while the layer is being emptied and adds a third element to the very list that is being
  // cleared. Only the two that were there at the start may go.
  addActor(*layer).actor->left = [&](HXUIElement&) { addActor(*layer).element->setName("next"); };
  addActor(*layer);
  layer->removeAllChildrenWithCleanup();
  // The next line uses the child without looking whether it was found, so a wrong count ends the
  // test here.
  ASSERT_EQ(layer->getChildren().size(), 1u);
  EXPECT_TRUE(layer->getChildElement("next")->isRunning());
}

TEST_F(Lifetime, ASceneShownWhileAnotherLeavesIsTheOnlyOne) {
  auto second = Director::newScene(), third = Director::newScene();
  // Shows the third scene from within the change to the second. The inner change has to win, and
  // the outer one must not go on to start the second scene when control returns to it.
  addActor().actor->left = [&](HXUIElement&) { Director::runScene(third); };
  Director::runScene(second);
  EXPECT_EQ(Director::runningScene(), third.get());
  EXPECT_TRUE(third->isRunning());
  EXPECT_FALSE(second->isRunning());
}

TEST_F(Lifetime, AFingerLosesWhatHasLeftTheScene) {
  int events = 0;
  auto layer = HXUITouchLayer::create();
  // Returns true at each call, as the count is raised first. So the count stays at 1 because the
  // layer has gone, not because it turned the finger down.
  layer->setSingleTouchHandler(callback([&](std::string_view, double, double) { return ++events > 0; }));
  scene().addChild(layer);
  Touch::begin(1, {10, 10});
  layer->removeFromParentAndCleanup();
  Touch::move(1, {20, 20});
  Touch::end(1, {20, 20});
  EXPECT_EQ(events, 1);
}

TEST_F(Lifetime, EveryCallbackMayReplaceTheScene) {
  // Each entry leads to onCall by another way: a schedule, a sequence, a spawn, a touch and the
  // end of an animation. Where a second call would follow, the first has already replaced the
  // scene, so it must not come.
  const std::function<void(HXUIElement&)> starts[] = {
      [](HXUIElement& e) { e.enableSchedule("onCall"); },
      [](HXUIElement& e) { e.runUIAction(HXUIActionSequence::create(calling(0), calling(0))); },
      [](HXUIElement& e) { e.runUIAction(HXUIActionSpawn::create(calling(0), calling(0))); },
      [](HXUIElement& e) {
        e.setContentSize({100, 100});
        e.setTouchHandler(HXUIElement::Touch::Begin, "onCall");
        e.setTouchHandler(HXUIElement::Touch::Tap, "onCall");
        Driver::tap({50, 50});
      },
      [](HXUIElement& e) {
        auto armature = HXArmature::create("ani_chara_mon001");
        auto* actor = static_cast<Actor*>(e.getScpObjectIndex());
        armature->setAnimationFinishScpCallback(callback(actor, [actor, &e] { actor->onCall(e); }));
        armature->play(0, 100);
        e.addChild(armature);
      },
  };
  for (const auto& start : starts) {
    auto played = addActor();
    Weak<HXUIElement> element = played.element;
    Ref<Actor> actor = played.actor;
    actor->called = [](HXUIElement&) { Director::runScene(Director::newScene()); };
    // The exchange empties played.element and hands its Ref to a temporary that lasts to the end
    // of this statement. From then on the test holds the element only weakly, so that it can end
    // with its scene.
    start(*std::exchange(played.element, nullptr));
    Driver::advance(0.5);
    EXPECT_EQ(actor->calls, 1) << &start - starts;
    // Empty only if nothing, such as a pending action or touch, still holds the element of the
    // replaced scene.
    EXPECT_FALSE(element) << &start - starts;
  }
}

namespace {
// Builds a random tree of actions. Groups are drawn only at depths 0 to 2, so the recursion ends
// at depth 3 at the latest.
Ref<HXUIAction> anyAction(int depth = 0) {
  // Adds none to three children, so empty groups are tried as well.
  auto some = [&](auto group) {
    for (int i = Random::whole(0, 3); i > 0; --i) group->setChildAction(anyAction(depth + 1));
    return group;
  };
  const double seconds = Random::whole(0, 3) * 0.05;
  // Stays as it is when the draw below gives 3, which has no case.
  Ref<HXUIAction> action = HXUIActionDelayTime::create(seconds);
  switch (Random::whole(0, depth < 3 ? 5 : 3)) {
    case 0:
      action = HXUIActionMoveBy::create(seconds, Point{1, 1});
      break;
    case 1:
      action = HXUIActionHide::create();
      break;
    case 2: {
      auto play = HXUIArmatureAnimationById::create();
      play->setAnimationId(Random::whole(-1, 9));
      action = play;
      break;
    }
    case 4:
      action = some(HXUIActionSpawn::create());
      break;
    case 5: {
      auto sequence = some(HXUIActionSequence::create());
      sequence->setIsLoop(Random::whole(0, 3) == 0);
      action = sequence;
      break;
    }
  }
  action->setFinishScpFunction("onCall");
  action->setRemoveTarget(Random::whole(0, 9) == 0);
  return action;
}

// Walks down from the scene and stops when it draws 0 or meets an element without children, so an
// index is never drawn for an empty list. The result can be the scene itself.
HXUIElement& anyElement() {
  HXUIElement* at = &scene();
  while (!at->getChildren().empty() && Random::whole(0, 3))
    at = at->getChildren()[Random::whole(0, static_cast<int>(at->getChildren().size()) - 1)].get();
  return *at;
}

void doAnything(HXUIElement& self) {
  HXUIElement& element = Random::whole(0, 1) ? self : anyElement();
  const Point at{Random::fraction() * 960, Random::fraction() * 640};
  const int finger = Random::whole(0, 2);
  // Draws from 12 to 16 fall to the default, so starting an action is the most frequent choice; a
  // new scene needs a second, rare draw.
  switch (Random::whole(0, 16)) {
    case 0:
      return element.removeFromParentAndCleanup();
    case 1:
      return element.removeAllChildrenWithCleanup();
    case 2:
      return element.stopAllActions();
    case 3:
      return element.disableSchedule();
    case 4:
      return element.enableSchedule("onCall", Random::whole(0, 2) * 0.1);
    case 5:
      return element.pauseAllChildSchedulerAndActions();
    case 6:
      return element.resumeAllChildSchedulerAndActions();
    case 7:
      // May replace the actor whose callback is running, either by a fresh one that has no work
      // set or by none at all.
      return element.setScpObjectIndex(Random::whole(0, 1) ? make<Actor>() : nullptr);
    case 8:
      return Touch::begin(finger, at);
    case 9:
      return Touch::move(finger, at);
    case 10:
      return Touch::end(finger, at);
    case 11:
      if (Random::whole(0, 20) == 0) Director::runScene(Director::newScene());
      return;
    default:
      return element.runUIAction(anyAction());
  }
}

void addAnything() {
  Ref<HXUIElement> element = HXUIElement::create();
  if (Random::whole(0, 2) == 0) {
    auto armature = HXArmature::create("ani_chara_mon001");
    armature->play(Random::whole(0, 8), 5);
    element = armature;
  }
  auto actor = make<Actor>();
  // Only one in four entries or exits does something, while each onCall does.
  actor->entered = actor->left = [](HXUIElement& e) {
    if (Random::whole(0, 3) == 0) doAnything(e);
  };
  actor->called = doAnything;
  if (auto* armature = HXArmature::scpTo(element.get())) {
    // Captures a plain pointer because the armature keeps this callback: a Ref in it would make
    // the armature hold itself and never end.
    auto react = callback(actor.get(), [armature] { doAnything(*armature); });
    armature->setAnimationFinishScpCallback(react);
    armature->setKeyFrameScpCallback(react);
  }
  element->setContentSize({200, 200});
  element->setPosition(Random::fraction() * 900, Random::fraction() * 600);
  element->setTouchHandler(HXUIElement::Touch::Begin, "onCall");
  element->setTouchHandler(HXUIElement::Touch::Tap, "onCall");
  element->setScpObjectIndex(actor);
  element->runUIAction(anyAction());
  // Comes last, since joining a running tree can call entered at once, and that may do anything to
  // the finished element, even remove it.
  anyElement().addChild(element, Random::whole(-1, 1));
}
}  // namespace

TEST_F(Lifetime, AnythingMayHappenInAnyCallback) {
  for (int i = 0; i < 5'000; ++i) {
    addAnything();
    // doAnything() can pause the scene itself, which would keep much of the rest of the run quiet.
    if (i % 10 == 0) scene().resumeAllChildSchedulerAndActions();
    Director::frame(0.05);
  }
  // What leaves first may still do something to the next scene.
  for (int i = 0; i < 2; ++i) Director::runScene(Director::newScene());
  Director::frame(0.05);
  EXPECT_EQ(Actor::living, 0);
  EXPECT_EQ(Director::scheduled().size() + Director::acting().size() + Director::animated().size(), 0u);
}

// ---- What is left

namespace {
#ifdef __SANITIZE_ADDRESS__
size_t allocatedBytes() { return __sanitizer_get_current_allocated_bytes(); }
constexpr size_t uncertain = 0;
#else
size_t allocatedBytes() { return mallinfo2().uordblks; }
constexpr size_t uncertain = 50'000;  // freed blocks that wait for the next of their size still count
#endif

/// A short battle: figures that come, act on each other and go in every way there is.
void liveThroughAScene() {
  Director::runScene(Director::newScene());
  auto list = HXUITableContainer::create();
  list->setContentSize({200, 200});
  scene().addChild(list);
  for (int i = 0; i < 1000; ++i) {
    auto [element, actor] = addActor();
    switch (i % 5) {
      case 0:
        actor->called = [](HXUIElement& e) { e.removeFromParentAndCleanup(); };
        element->enableSchedule("onCall", 0.1);
        break;
      case 1:
        element->runUIAction(HXUIActionSequence::create(calling(0.1), calling(0.1), removeSelfAction()));
        element->setTouchHandler(HXUIElement::Touch::Tap, "onCall", actor.get());
        break;
      case 2: {
        auto armature = HXArmature::create("ani_chara_mon001");
        armature->setAnimationFinishScpCallback(callback<&HXArmature::stop>(armature.get()));
        armature->play(i % 9, 3);
        element->addChild(armature);
        break;
      }
      case 3:
        // The handle is dropped, so nothing unschedules this entry by hand; it has to go with its
        // owner, the actor.
        Scheduler::schedule(callback(actor.get(), [] {}), 0);
        break;
      default:
        element->removeFromParentAndCleanup();
        // The local Ref keeps the element alive between leaving the scene and becoming a cell of
        // the list.
        list->setCellElement(element);
    }
  }
  list->slideToPosition(0.2, 0, 100, 1, "");
  // No end follows, so the scene is left with a finger still down.
  Touch::begin(1, {100, 100});
  Driver::advance(1);
}
}  // namespace

TEST_F(Lifetime, NothingIsLeftOfScenesThatAreOver) {
  auto balance = [] {
    Director::runScene(nullptr);
    Driver::advance(0.1);
    return allocatedBytes();
  };
  for (int i = 0; i < 3; ++i) liveThroughAScene();  // fills what is kept for use again
  const size_t before = balance();
  // Ten scenes make a small leak stand out: 6'000 bytes lost in each add up to 60'000, more than
  // the 50'000 that are let pass without the sanitizer.
  for (int i = 0; i < 10; ++i) liveThroughAScene();
  EXPECT_LE(balance(), before + uncertain);
  EXPECT_EQ(Actor::living, 0);
  EXPECT_EQ(Director::scheduled().size() + Director::acting().size() + Director::animated().size(), 0u);
}

TEST(Tree, WhoChangesHisOrderComesLastAmongHisEquals) {
  auto parent = HXUIElement::create();
  for (int tag = 0; int z : {1, 1, 2, 3, 3}) parent->addChild(HXUIElement::create(), z, tag++);
  // The changes add up from one call to the next. Children stand by rising z, and one whose z is
  // set goes behind those with the same z: tag 0 set to 3 follows 3 and 4.
  auto after = [&](int tag, int z) {
    parent->getChildByTag(tag)->setZOrder(z);
    std::string order;
    for (const auto& child : parent->getChildren()) order += std::to_string(child->getTag());
    return order;
  };
  EXPECT_EQ(after(0, 3), "12340");
  EXPECT_EQ(after(4, 1), "14230");
  EXPECT_EQ(after(3, 2), "14230");
  EXPECT_EQ(after(0, -1), "01423");
  EXPECT_EQ(after(4, 9), "01234");
}
