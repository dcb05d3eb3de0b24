#include "platform/ui/touch.h"

#include <gtest/gtest.h>

#include "platform/ui/containers.h"
#include "platform/ui/director.h"
#include "platform/ui/driver.h"
#include "platform/ui/widgets.h"

namespace {
std::string seen;

class Player : public Bindable {
  SCP_CLASS(Player, Bindable)
 public:
  void onTap(HXUIElement& element) { seen += "tap:" + element.getName() + " "; }
  void onBegin(HXUIElement& element) { seen += "begin:" + element.getName() + " "; }
  void onRemove(HXUIElement& element) {
    seen += "remove ";
    element.getParentElement()->removeFromParentAndCleanup();
  }
  void onClickOut(HXUIElement&) { seen += "out "; }
  void onKeyboardClicked(HXUIElement&, int message, int key, const Value&) {
    seen += std::to_string(message) + ":" + std::to_string(key) + " ";
  }
};
SCP_METHODS(Player, onTap, onBegin, onRemove, onClickOut, onKeyboardClicked)

class TouchTest : public testing::Test {
 protected:
  TouchTest() {
    seen.clear();
    Director::runScene(Director::newScene());
    scene().setScpObjectIndex(make<Player>());
  }
  static HXUIElement& scene() { return *Director::runningScene(); }
  template <class W = HXUIContainer>
  Ref<W> place(HXUIElement& parent, std::string name, Rect box, std::string tap = "onTap", int z = 0) {
    auto element = W::create();
    element->setName(name);
    element->setContentSize({box.w, box.h});
    element->setAnchorPointScpTo(0, 0);
    element->setPosition(box.x, box.y);
    element->setTouchHandler(HXUIElement::Touch::Tap, tap);
    parent.addChild(element, z);
    return element;
  }
  static std::string tapAt(Point at) {
    seen.clear();
    Driver::tap(at);
    return seen;
  }
};

TEST_F(TouchTest, TheTopmostOpenControlTakesTheTap) {
  auto low = place(scene(), "low", {0, 0, 100, 100});
  auto high = place(scene(), "high", {50, 0, 100, 100}, "onTap", 5);
  auto behind = place(*high, "behind", {0, 0, 200, 100}, "onTap", -1);
  auto picture = place(scene(), "picture", {0, 0, 300, 100}, "", 9);
  EXPECT_EQ(tapAt({20, 50}), "tap:low ");
  EXPECT_EQ(tapAt({70, 50}), "tap:high ");
  EXPECT_EQ(tapAt({200, 50}), "tap:behind ");
  EXPECT_EQ(tapAt({300, 300}), "");
  high->setTouchEnable(false);
  EXPECT_EQ(tapAt({70, 50}), "tap:low ");
  high->setTouchEnable(true);
  high->setVisible(false);
  EXPECT_EQ(tapAt({200, 50}), "");
  low->setScale(0);
  EXPECT_EQ(tapAt({20, 50}), "");
}

TEST_F(TouchTest, ATapBeginsAndEndsOnTheSameOpenControl) {
  auto button = place<HXUIButton>(scene(), "button", {0, 0, 100, 100});
  button->setPictures("up.png", "down.png");
  button->setTouchHandler(HXUIElement::Touch::Begin, "onBegin");
  Touch::begin(1, {50, 50});
  EXPECT_EQ(seen, "begin:button ");
  EXPECT_EQ(button->getPicture(), "down.png");
  Touch::end(1, {500, 50});
  EXPECT_EQ(button->getPicture(), "up.png");
  Touch::begin(1, {50, 50});
  button->setVisible(false);
  Touch::end(1, {50, 50});
  button->setVisible(true);
  Touch::begin(1, {50, 50});
  Touch::cancel(1);
  Touch::end(1, {50, 50});
  EXPECT_EQ(seen, "begin:button begin:button begin:button ");
  Touch::begin(1, {50, 50});
  button->removeFromParentAndCleanup();
  Touch::end(1, {50, 50});
  EXPECT_EQ(seen, "begin:button begin:button begin:button begin:button ");
}

TEST_F(TouchTest, WhatCoversAButtonMeanwhileKeepsTheTapFromIt) {
  auto button = place(scene(), "button", {0, 0, 100, 100});
  const auto liftAfter = [&](const std::function<void()>& change) {
    seen.clear();
    Touch::begin(1, {50, 50});
    change();
    Touch::end(1, {50, 50});
    return seen;
  };
  auto picture = place(scene(), "picture", {0, 0, 100, 100}, "");
  auto cover = place(*button, "cover", {0, 0, 100, 100});
  cover->setVisible(false);
  EXPECT_EQ(liftAfter([&] { cover->setVisible(true); }), "tap:button ") << "it is a part of the button";
  cover->removeFromParentAndCleanup();
  auto layer = HXUITouchLayer::create();
  layer->setSingleTouchHandler(callback([](std::string_view, double, double) { return false; }));
  EXPECT_EQ(liftAfter([&] { scene().addChild(layer); }), "") << "nobody knows what the layer would say";
  EXPECT_EQ(liftAfter([] {}), "tap:button ") << "it has said no";
  EXPECT_EQ(liftAfter([&] { cover = place(scene(), "cover", {0, 0, 100, 100}); }), "");
  EXPECT_EQ(liftAfter([&] { cover->removeFromParentAndCleanup(); }), "") << "was on the cover";
  EXPECT_EQ(liftAfter([&] { button->setPosition(30, 30); }), "tap:button ");
  auto window = HXUIWindow::create();
  window->setOutsideHandler("onClickOut");
  EXPECT_EQ(liftAfter([&] { scene().addChild(window); }), "");
}

TEST_F(TouchTest, SeveralFingersOnAButtonAreOnePress) {
  place(scene(), "buy", {0, 0, 100, 100});
  place(scene(), "sell", {200, 0, 100, 100});
  for (int finger : {1, 2, 3}) Touch::begin(finger, {10.0 * finger, 50});
  Touch::begin(4, {250, 50});
  Touch::end(1, {500, 500});
  for (int finger : {2, 3}) Touch::end(finger, {10.0 * finger, 50});
  Touch::end(4, {250, 50});
  EXPECT_EQ(seen, "tap:buy tap:sell ");
  EXPECT_EQ(tapAt({50, 50}), "tap:buy ");
}

TEST_F(TouchTest, AHandlerMayRemoveItsWindow) {
  auto window = place(scene(), "window", {0, 0, 100, 100}, "");
  place(*window, "close", {0, 0, 50, 50}, "onRemove");
  window = nullptr;
  EXPECT_TRUE(Driver::tap("close"));
  Director::frame(0.1);
  EXPECT_FALSE(Driver::tap("close"));
  EXPECT_EQ(seen, "remove ");
}

TEST_F(TouchTest, AWindowWithAnOutsideHandlerKeepsWhatItsControlsLeave) {
  place(scene(), "below", {0, 0, 960, 640});
  auto window = place<HXUIWindow>(scene(), "window", {0, 0, 960, 640}, "");
  EXPECT_EQ(tapAt({500, 500}), "tap:below ");
  auto panel = place(*window, "panel", {100, 100, 200, 200}, "");
  place(*panel, "buy", {0, 0, 50, 50});
  window->setOutsideHandler("onClickOut");
  window->setPanel("panel");
  EXPECT_EQ(tapAt({500, 500}), "out ");
  EXPECT_EQ(tapAt({200, 200}), "");
  EXPECT_EQ(tapAt({120, 120}), "tap:buy ");
  seen.clear();
  Touch::begin(0, {200, 200});
  Touch::end(0, {500, 500});
  EXPECT_EQ(seen, "");
}

TEST_F(TouchTest, AFingerThatMovesDragsTheListInsteadOfTapping) {
  auto list = place<HXUIFreeListContainer>(scene(), "list", {100, 100, 100, 100}, "");
  for (int i = 0; i < 4; ++i) {
    auto row = HXUIContainer::create();
    row->setName(std::to_string(i));
    row->setContentSize({100, 50});
    row->setTouchHandler(HXUIElement::Touch::Tap, "onTap");
    list->pushBack(row);
  }
  list->update();
  EXPECT_EQ(tapAt({150, 190}), "tap:0 ");
  EXPECT_EQ(tapAt({150, 90}), "");  // row 2 lies below the edge
  Touch::begin(0, {150, 170});
  Touch::move(0, {153, 175});
  Touch::end(0, {153, 175});
  EXPECT_EQ(seen, "tap:0 ");
  Driver::drag({150, 110}, {155, 160});
  EXPECT_EQ(seen, "tap:0 ");
  EXPECT_EQ(tapAt({150, 190}), "tap:1 ");
  list->setEnableMoveVertical(false);
  Driver::drag({150, 110}, {150, 160});
  EXPECT_EQ(tapAt({150, 190}), "tap:1 ");
}

TEST_F(TouchTest, FingersAreIndependentAndLayersClaimThem) {
  place(scene(), "fire", {800, 0, 100, 100});
  place(scene(), "under", {0, 0, 100, 100});
  auto stick = HXUITouchLayer::create();
  stick->setSingleTouchHandler(callback([](std::string_view event, double x, double) {
    seen += std::string(event) + std::to_string(static_cast<int>(x)) + " ";
    return x < 400;
  }));
  scene().addChild(stick);
  Touch::begin(1, {50, 50});
  Touch::begin(2, {850, 50});
  Touch::move(1, {60, 50});
  Touch::end(2, {850, 50});
  Touch::end(1, {600, 50});
  EXPECT_EQ(seen, "began50 began850 moved60 tap:fire moved600 ended600 ");
}

TEST_F(TouchTest, ALayerIsOfferedTheFingerThatLayThereBeforeIt) {
  auto stick = HXUITouchLayer::create();
  stick->setContentSize({100, 100});
  bool isHeld = false;
  stick->setSingleTouchHandler(callback([&](std::string_view event, double x, double) {
    seen += std::string(event) + std::to_string(static_cast<int>(x)) + " ";
    return event != "began" || !std::exchange(isHeld, true);
  }));
  auto loading = place(scene(), "loading", {0, 0, 960, 640});
  Touch::begin(1, {50, 50});
  Touch::begin(2, {500, 50});
  scene().addChild(stick, -1);
  Touch::offerTo(*stick);
  EXPECT_EQ(seen, "") << "something lies over it";
  loading->removeFromParentAndCleanup();
  Touch::move(1, {60, 50});
  Touch::move(2, {70, 50});
  Touch::offerTo(*stick);
  Touch::end(1, {60, 50});
  EXPECT_EQ(seen, "began60 moved60 ended60 ");

  seen.clear();
  Touch::begin(1, {50, 50});  // is declined
  isHeld = false;
  Touch::offerTo(*stick);
  EXPECT_EQ(seen, "began50 ");
}

TEST_F(TouchTest, KeysReachTheFrameWithItsHookOn) {
  auto frame = place<HXUIFrame>(scene(), "frame", {0, 0, 960, 640});
  Driver::key(37);
  EXPECT_EQ(seen, "");
  frame->setEnableKeyboardHook(true);
  Driver::key(37);
  EXPECT_EQ(seen, "256:37 257:37 ");
}

TEST_F(TouchTest, TypedTextGoesToTheFieldThatWasTapped) {
  auto frame = place<HXUIFrame>(scene(), "frame", {0, 0, 960, 640}, "");
  frame->setEnableKeyboardHook(true);
  auto name = place<HXUITextField>(*frame, "name", {0, 0, 200, 40}, "");
  auto secret = place<HXUITextField>(*frame, "secret", {0, 100, 200, 40}, "");
  secret->setSecret(true);
  secret->setMaxLength(3);
  Driver::tap("name");
  Driver::type("安娜");
  Driver::type("a");
  Driver::key(Keyboard::backspace);
  Driver::key(Keyboard::backspace);
  EXPECT_EQ(name->getText(), "安");
  Driver::tap("secret");
  Driver::type("1234");
  EXPECT_EQ(secret->getText(), "123");
  EXPECT_EQ(HXUILabelTTF::scpTo(secret->getChildren()[0].get())->getText(), "●●●");
  EXPECT_EQ(seen, "257:8 257:8 ");
  Driver::tap({500, 500});
  Driver::type("x");
  EXPECT_EQ(seen, "257:8 257:8 258:120 ");
  EXPECT_EQ(name->getText() + secret->getText(), "安123");
}

TEST_F(TouchTest, OneBoxOfAGroupIsChecked) {
  auto group = HXUICheckBoxGroup::create();
  scene().addChild(group);
  for (int i = 0; i < 3; ++i) place<HXUICheckBox>(*group, std::to_string(i), {i * 50.0, 0, 50, 50});
  EXPECT_EQ(group->getCheckIndex(), -1);
  group->setCheckIndex(2);
  EXPECT_EQ(tapAt({60, 10}), "tap:1 ");
  EXPECT_EQ(group->getCheckIndex(), 1);
  std::string checked;
  for (const auto& box : group->getChildren())
    checked += std::to_string(HXUICheckBox::scpTo(box.get())->getIndex());
  EXPECT_EQ(checked, "010");
}
}  // namespace
