#include "platform/screen.h"

#include <SDL.h>
#include <gtest/gtest.h>

#include "platform/armature.h"
#include "platform/containers.h"
#include "platform/director.h"
#include "platform/files.h"
#include "platform/images.h"
#include "platform/screen/painter.h"

namespace {
uint32_t pixelAt(const Canvas& canvas, int x, int y) {
  return canvas.picture().pixels[static_cast<size_t>(y) * canvas.picture().width + x] & 0xffffff;
}
class Listener : public Bindable {
  SCP_CLASS(Listener, Bindable)
 public:
  void onTap(HXUIElement&) { ++taps; }
  void onKeyboardClicked(const Value&, int message, int key) { keys.push_back({message, key}); }
  int taps = 0;
  std::vector<std::pair<int, int>> keys;
};
SCP_METHODS(Listener, onTap, onKeyboardClicked)

constexpr Transform upright{1, 0, 0, -1, 0, 100};
constexpr uint32_t red = 0xff0000, blue = 0x0000ff;
}  // namespace

TEST(View, WritesTheSceneWithoutADisplay) {
  Director::runScene(Director::newScene());
  Director::runningScene()->addChild(HXArmature::create("ani_chara_boy001"));
  std::string file = KEngine::getWritablePath() + "scene.png";
  ASSERT_TRUE(Screen::screenshot(file));
  EXPECT_EQ(imageSize("scene.png"), (Size{960, 640}));
  EXPECT_FALSE(Screen::screenshot("/nowhere/scene.png"));
}

TEST(View, HigherOrdersCoverAndNegativeOnesLieBehindTheParent) {
  auto layer = [](Color color, Size size) { return HXUIColorLayer::create(color, size, 255); };
  auto parent = layer({255, 0, 0}, {50, 50});
  parent->addChild(layer({0, 0, 255}, {80, 20}), -1);
  parent->addChild(layer({0, 0, 255}, {10, 50}), 1);
  Canvas canvas(100, 100);
  Painter(canvas).draw(*parent, upright);
  EXPECT_EQ(pixelAt(canvas, 5, 90), blue);   // in front
  EXPECT_EQ(pixelAt(canvas, 30, 90), red);   // the parent covers the one behind
  EXPECT_EQ(pixelAt(canvas, 70, 90), blue);  // which reaches out
}

TEST(View, ListsCutTheirContentAndClippingNodesLeaveAHole) {
  auto list = HXUIScrollContainer::create();
  list->setContentSize({50, 50});
  list->getMoveElement()->addChild(HXUIColorLayer::create({255, 0, 0}, {500, 500}, 255));
  Canvas canvas(100, 100);
  Painter(canvas).draw(*list, upright);
  EXPECT_EQ(pixelAt(canvas, 25, 75), red);
  EXPECT_EQ(pixelAt(canvas, 75, 75), 0u);

  auto hole = HXUIColorLayer::create({255, 255, 255}, {20, 20}, 255);
  auto mask = HXUIClippingNode::create(hole, 0.5, true);
  mask->addChild(HXUIColorLayer::create({0, 0, 255}, {100, 100}, 255));
  Painter(canvas).draw(*mask, upright);
  EXPECT_EQ(pixelAt(canvas, 75, 75), blue);
  EXPECT_EQ(pixelAt(canvas, 10, 90), red);  // seen through the hole
}

TEST(View, MouseAndKeysOfTheWindowReachTheScene) {
  setenv("SDL_VIDEODRIVER", "dummy", 1);
  ASSERT_TRUE(Screen::open("test"));
  auto frame = HXUIFrame::create();
  auto window = make<Listener>();
  frame->setScpObjectIndex(window);
  frame->setEnableKeyboardHook(true);
  auto button = HXUIButton::create();
  button->setContentSize({100, 50});
  button->setPosition(200, 600);  // 40 below the upper edge
  button->setScpDoneFunctionName("onTap");
  frame->addChild(button);
  Director::runScene(Director::newScene());
  Director::runningScene()->addChild(frame);

  SDL_Event event{};
  event.button.button = SDL_BUTTON_LEFT;
  event.button.x = 200;
  event.button.y = 40;
  for (uint32_t type : {SDL_MOUSEBUTTONDOWN, SDL_MOUSEBUTTONUP}) {
    event.type = type;
    SDL_PushEvent(&event);
  }
  event = {};
  event.type = SDL_KEYDOWN;
  event.key.keysym.sym = SDLK_w;
  SDL_PushEvent(&event);
  EXPECT_TRUE(Screen::pollInput());
  EXPECT_EQ(window->taps, 1);
  EXPECT_EQ(window->keys, (std::vector<std::pair<int, int>>{{256, 'W'}}));
  Screen::draw();
  event.type = SDL_QUIT;
  SDL_PushEvent(&event);
  EXPECT_FALSE(Screen::pollInput());
}
