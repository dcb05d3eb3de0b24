/*
 * Exercises the view helpers on real elements within a running scene: the child cache, delayed
 * steps, touch masks, standard buttons, coordinate conversion and reloading of layouts. The
 * fixture shows a scene first, because add() hangs elements without a given parent into its
 * running frame. Frames and taps are then produced by hand, and the results are read from the
 * elements or from a counter bound to them.
 */
#include "Global/View/UiHelper.h"

#include <gtest/gtest.h>

#include "Global/View/Positions.h"
#include "core/error.h"
#include "platform/io/files.h"
#include "platform/ui/widgets.h"
#include "tests/support/files.h"
#include "tests/support/scene.h"

namespace {
// Stands in as the script object behind an element. The element knows its tap handler by the name
// "onTap", which is why the method has to be listed in SCP_METHODS.
class Counter : public Bindable {
  SCP_CLASS(Counter, Bindable)
 public:
  int taps = 0;

 private:
  void onTap() { ++taps; }
};
SCP_METHODS(Counter, onTap)
}  // namespace

class UiHelperTest : public testing::Test {
 protected:
  UiHelperTest() { showScene("SceneTown"); }
  Ref<HXUIElement> add(std::string_view name, HXUIElement* parent = nullptr) {
    auto element = HXUIElement::create();
    element->setName(name);
    (parent ? parent : getRunningFrame())->addChild(element);
    return element;
  }
};

TEST_F(UiHelperTest, CachedChildIsForgottenOnceItHasLeft) {
  ChildCache cache;
  auto window = add("WndShop");
  // The cache is asked for "btn" but the child is called "btn_WndShop": the name of the window is
  // part of it.
  auto old = add("btn_WndShop", window.get());
  EXPECT_EQ(cache.find(*window, "btn"), old.get());
  old->removeFromParentAndCleanup();  // still alive, but no longer a child
  EXPECT_EQ(cache.find(*window, "btn"), nullptr);
  // A new child of the same name must be found, so neither the old pointer nor the failed lookup
  // may stick.
  auto next = add("btn_WndShop", window.get());
  EXPECT_EQ(cache.find(*window, "btn"), next.get());
}

TEST_F(UiHelperTest, StepsRunTheirOwnDelayAfterTheCall) {
  auto element = add("e");
  std::string ran;
  auto step = [&](const char* name) { return callback([&ran, name] { ran += name; }); };
  Util::CreateActionFunc(element.get(), {{step("lost"), 0.1}});
  // A second call on the same element replaces the steps still waiting, so "lost" never runs.
  // Delays count from the call and not from the step before: "a" at 0.2 s precedes "b" at 0.25 s
  // despite the order of the list, and a delay of 0 still waits for a frame.
  Util::CreateActionFunc(element.get(), {{step("b"), 0.25}, {step("a"), 0.2}, {step("0"), 0}});
  EXPECT_EQ(ran, "");
  Director::frame(0.01);
  EXPECT_EQ(ran, "0");
  runFor(0.2);
  EXPECT_EQ(ran, "0a");
  runFor(0.1);
  EXPECT_EQ(ran, "0ab");
}

TEST_F(UiHelperTest, MaskLetsTouchesThroughItsHoleOnly) {
  auto below = add("below");
  // Covers the three points tapped later, so what reaches it depends on the mask alone.
  below->setContentSize({960, 640});
  below->setTouchHandler(HXUIElement::Touch::Tap, "onTap");
  auto counter = make<Counter>();
  below->setScpObjectIndex(counter);

  int caught = 0;
  // The two holes lie apart on purpose. The first tap falls into the touch hole and reaches the
  // counter; the second falls into the hole that is merely shown and is caught, like the third
  // outside both.
  MaskHoles holes{.touch = Rect{100, 100, 50, 50}, .shown = Rect{300, 300, 50, 50}};
  getRunningFrame()->addChild(Util::createMaskLayer(150, holes, callback([&] { ++caught; })));
  for (Point at : {Point{120, 120}, Point{320, 320}, Point{10, 10}}) tap(at);
  EXPECT_EQ(counter->taps, 1);
  EXPECT_EQ(caught, 2);
  // Without arguments the mask has no hole, so the spot that let a tap through before is now
  // blocked.
  getRunningFrame()->addChild(Util::createMaskLayer());
  tap({120, 120});
  EXPECT_EQ(counter->taps, 1);
}

TEST_F(UiHelperTest, StandardButtonsWithoutAValueStayAsTheyAre) {
  auto root = add("Wnd");
  for (auto name : {"conCloseBtn", "conBackBtn", "conInfoBtn"}) add(name, root.get())->setVisible(false);
  // An empty value means "leave it": the back button stays hidden, while close is switched on.
  GlobalFunc::setWndButtonStatus(*root, {.close = true, .back = {}, .info = false});
  EXPECT_TRUE(root->getChildElement("conCloseBtn")->getVisible());
  EXPECT_FALSE(root->getChildElement("conBackBtn")->getVisible());
  root->getChildElement("conBackBtn")->removeFromParentAndCleanup();
  // A button without a value is not even required to exist; asking for a missing one to be shown
  // is an error.
  EXPECT_NO_THROW(GlobalFunc::setWndButtonStatus(*root, {.back = {}}));
  EXPECT_THROW(GlobalFunc::setWndButtonStatus(*root, {.back = true}), ScriptError);
}

TEST_F(UiHelperTest, APlaceIsToldInTheSpaceOfAnotherElement) {
  const auto parent = HXUIElement::create(), one = HXUIElement::create(), other = HXUIElement::create();
  one->setPosition(110, 60);
  other->setPosition(10, 20);
  other->setScale(2);
  parent->addChild(one);
  parent->addChild(other);
  // The offset between the two is (100, 40), and the other element's scale of 2 halves it to (50,
  // 20).
  EXPECT_EQ(Util::translateNodeSpaceToOtherNodeSpace(*one, *other), (Point{50, 20}));
}

TEST_F(UiHelperTest, ChangedLayoutIsTakenUp) {
  auto write = [](int tag) {
    putFile("layouts/Wnd.xml",
            "<Layouts><Window name=\"Wnd\" tag=\"" + std::to_string(tag) + "\"/></Layouts>");
  };
  HXFileUtil::makeDirectory(KEngine::getWritablePath() + "layouts");
  write(1);
  // Creating an element here makes sure the first layout has been taken up before its file
  // changes; otherwise the reload would prove nothing.
  EXPECT_EQ(HXUISystem::createElement("Wnd")->getTag(), 1);
  write(2);
  GlobalFunc::loadLocalFile("layouts/Wnd.xml");
  EXPECT_EQ(HXUISystem::createElement("Wnd")->getTag(), 2);
  // A file that does not exist must be passed over without an error.
  GlobalFunc::loadLocalFile("layouts/nowhere.xml");
}
