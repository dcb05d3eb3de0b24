#include "platform/screen/screen.h"

#include <SDL.h>
#include <gtest/gtest.h>
#include <sys/resource.h>

#include <set>

#include "platform/device/clock.h"
#include "platform/io/files.h"
#include "platform/screen/glyphs.h"
#include "platform/screen/lettering.h"
#include "platform/screen/painter.h"
#include "platform/screen/posing.h"
#include "platform/ui/armature.h"
#include "platform/ui/containers.h"
#include "platform/ui/director.h"
#include "platform/ui/images.h"
#include "platform/ui/textsize.h"
#include "platform/ui/widgets.h"

namespace {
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

/// Shows a frame and gives the colour of a pixel.
uint32_t shownAt(Stage& stage, const HXUIElement& element, int x, int y) {
  stage.beginFrame({0, 0, 0});
  paintElement(stage, element, upright);
  stage.endFrame();
  const Bitmap picture = stage.picture();
  return picture.pixels[static_cast<size_t>(y) * picture.width + x] & 0xffffff;
}
uint32_t shownAt(const HXUIElement& element, int x, int y) {
  Stage stage(Size{100, 100});
  return shownAt(stage, element, x, y);
}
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
  EXPECT_EQ(shownAt(*parent, 5, 90), blue);   // in front
  EXPECT_EQ(shownAt(*parent, 30, 90), red);   // the parent covers the one behind
  EXPECT_EQ(shownAt(*parent, 70, 90), blue);  // which reaches out
}

TEST(View, AButtonThatTakesNoTapsIsGrayAlsoWithAPictureOfItsOwn) {
  ASSERT_TRUE(savePng({1, 1, {0xffff0000}}, (KEngine::getWritablePath() + "own.png").c_str()));
  auto isGray = [](auto button) {
    button->setPictures("own.png", "own.png");
    button->setContentSize({50, 50});
    const uint32_t alive = shownAt(*button, 10, 90);
    button->setTouchEnable(false);
    const uint32_t disabled = shownAt(*button, 10, 90);
    return alive == red && disabled != 0 && disabled % 0x10101 == 0;
  };
  EXPECT_TRUE(isGray(HXUIButton::create()));
  EXPECT_TRUE(isGray(HXUICheckBox::create()));
}

TEST(View, ALabelShowsTheGlyphsOfANumberFontWholeAndAlone) {
  Bitmap font{72, 2, std::vector<uint32_t>(144, 0xffff0000)};  // "(" to "9", each four pixels wide
  for (int row : {0, 72}) std::fill_n(font.pixels.begin() + row + 4 * ('7' - '('), 4, 0xff0000ff);
  ASSERT_TRUE(savePng(font, (KEngine::getWritablePath() + "font.png").c_str()));
  auto number = HXUILabelAtlasFont::create();
  number->setCharMapFileName("font.png");
  number->setStartChar('(');
  number->setAnchorPointScpTo(0, 0);
  number->setHeight(50);
  number->setText("17");
  for (int width : {20, 36}) {
    number->setWidth(width);
    Stage stage(Size{100, 100});
    for (int x : {1, width - 2}) EXPECT_EQ(shownAt(stage, *number, x, 75), red) << width;
    for (int x : {width + 1, 2 * width - 2}) EXPECT_EQ(shownAt(stage, *number, x, 75), blue) << width;
  }
}

TEST(View, AListMarksWhereItGoesOn) {
  auto list = HXUITableContainer::create();
  list->setContentSize({100, 100});
  list->setCellSize({100, 50});
  auto isMarkedAt = [&](int y) { return shownAt(*list, 98, y) != 0; };
  list->reserveCells(2);
  EXPECT_FALSE(isMarkedAt(10) || isMarkedAt(90));
  list->reserveCells(6);
  EXPECT_TRUE(isMarkedAt(10) && !isMarkedAt(90));
  list->setContentOffsetByRowIndex(6);
  EXPECT_TRUE(!isMarkedAt(10) && isMarkedAt(90));
}

TEST(View, ListsCutTheirContentAndClippingNodesLeaveAHole) {
  auto list = HXUIScrollContainer::create();
  list->setContentSize({50, 50});
  list->getMoveElement()->addChild(HXUIColorLayer::create({255, 0, 0}, {500, 500}, 255));
  EXPECT_EQ(shownAt(*list, 25, 75), red);
  EXPECT_EQ(shownAt(*list, 75, 75), 0u);

  auto hole = HXUIColorLayer::create({255, 255, 255}, {20, 20}, 255);
  auto mask = HXUIClippingNode::create(hole, 0.5, true);
  mask->addChild(HXUIColorLayer::create({0, 0, 255}, {100, 100}, 255));
  auto both = HXUIElement::create();
  both->addChild(list);
  both->addChild(mask);
  EXPECT_EQ(shownAt(*both, 75, 75), blue);
  EXPECT_EQ(shownAt(*both, 10, 90), red);  // seen through the hole
}

TEST(View, ALookIsDrawnOnceHoweverItIsMovedMirroredTintedOrFaded) {
  Stage stage(Size{100, 100});
  auto crate = HXArmature::create("ani_item_prop055");
  crate->setPosition(50, 50);
  const uint32_t plain = shownAt(stage, *crate, 60, 70);
  crate->setPosition(55, 50);
  EXPECT_EQ(shownAt(stage, *crate, 65, 70), plain);
  crate->setScaleX(-1);
  EXPECT_EQ(shownAt(stage, *crate, 44, 70), plain);
  crate->setScaleX(1);
  crate->setColor({255, 0, 0});
  EXPECT_EQ(shownAt(stage, *crate, 65, 70), plain & red);
  crate->setOpacity(128);
  EXPECT_NEAR(shownAt(stage, *crate, 65, 70) >> 16, (plain >> 16) / 2, 3);
  crate->setPosition(900, 50);
  crate->play(1);  // out of sight
  EXPECT_EQ(shownAt(stage, *crate, 65, 70), 0u);
  EXPECT_EQ(stage.drawnCount(), 1);

  crate = HXArmature::create("ani_item_prop055");
  crate->setPosition(50, 50);
  crate->setShader("", "kshader_shine.fsh");
  EXPECT_GT(shownAt(stage, *crate, 60, 70) & 0xff, 190u);
  crate->resetShader();
  EXPECT_EQ(shownAt(stage, *crate, 60, 70), plain);
}

TEST(View, AMirroredSceneIsTheMirrorImageToThePixel) {
  auto scene = HXUIElement::create();
  auto add = [](HXUIElement& parent, double x, double y) {
    auto monster = HXArmature::create("ani_chara_mon001_1");
    monster->play(2);
    monster->setPosition(x, y);
    parent.addChild(monster);
    return monster;
  };
  add(*scene, 50, 50);
  add(*scene, 3, 20)->setColor({255, 90, 0});  // partly outside, as the next
  add(*scene, 95, 80)->setOpacity(100);
  add(*scene, 70, 0)->setShader("", "kshader_shine.fsh");
  auto list = HXUIScrollContainer::create();  // cuts it on both sides
  list->setContentSize({20, 100});
  list->setPosition(30, 50);
  add(*list->getMoveElement(), 10, 60);
  scene->addChild(list);

  Stage stage(Size{100, 100});
  shownAt(stage, *scene, 0, 0);
  Bitmap expected = stage.picture();
  for (auto row = expected.pixels.begin(); row != expected.pixels.end(); row += 100)
    std::reverse(row, row + 100);
  ASSERT_NE(stage.picture().pixels, expected.pixels);
  scene->setScaleX(-1);
  scene->setPosition(100, 0);
  shownAt(stage, *scene, 0, 0);
  EXPECT_EQ(stage.picture().pixels, expected.pixels);
}

TEST(View, SmallAndLargeThingsTurnAndMirror) {
  for (double length : {45, 3000}) {
    auto bar = HXUIProgress::create();
    bar->setContentSize({length, 16});
    bar->setAnchorPointScpTo(0, 0.5);
    bar->setPosition(50, 50);
    bar->setRotation(45);
    EXPECT_NE(shownAt(*bar, 70, 70), 0u) << length;
    EXPECT_EQ(shownAt(*bar, 70, 30), 0u) << length;
    bar->setScaleX(-1);
    EXPECT_NE(shownAt(*bar, 30, 30), 0u) << length;
    EXPECT_EQ(shownAt(*bar, 70, 70), 0u) << length;
    bar->setRotation(0);
    EXPECT_NE(shownAt(*bar, 30, 50), 0u) << length;
  }
}

TEST(View, AGrowingPanelIsStretchedAndDrawnAnewWhenItRests) {
  Stage stage(Size{100, 100});
  auto panel = HXUI9Image::create("", {400, 400}, {0, 0});
  for (double scale = 1; scale < 1.2; scale += 0.02) {
    panel->setScale(scale);
    EXPECT_NE(shownAt(stage, *panel, 50, 50), 0u);
  }
  EXPECT_EQ(stage.drawnCount(), 1);
  for (int i = 0; i < 3; ++i) shownAt(stage, *panel, 50, 50);
  EXPECT_EQ(stage.drawnCount(), 2);
}

TEST(View, AFrameThatHasDrawnItsShareTurnsAKeptPicture) {
  Stage stage(Size{100, 100});
  auto bar = HXUIProgress::create();
  bar->setContentSize({45, 16});
  bar->setAnchorPointScpTo(0, 0.5);
  bar->setPosition(50, 50);
  bar->setPercentage(100);
  auto scene = HXUIElement::create();
  scene->addChild(bar);
  const uint32_t filled = shownAt(stage, *scene, 72, 50);

  scene->addChild(HXUI9Image::create("", {400, 400}, {0, 0}), -1);
  bar->setRotation(90);
  EXPECT_EQ(shownAt(stage, *scene, 49, 72), filled);
  EXPECT_EQ(stage.drawnCount(), 2);
  shownAt(stage, *scene, 0, 0);
  EXPECT_EQ(stage.drawnCount(), 3);
}

TEST(View, APreparedArmatureIsDrawnNoMoreWhateverItDoes) {
  Stage stage(Size{100, 100});
  const char* walker = "ani_chara_mon001_1";
  ASSERT_TRUE(prepareArmature(stage, walker, 1));
  const int prepared = stage.drawnCount();
  auto monster = HXArmature::create(walker);
  for (int index = 0; index < monster->getAnimationCount(); ++index) {
    monster->play(index);
    monster->setScaleX(index % 2 ? 1 : -1);
    for (int i = 0; i < 5; ++i, monster->updateEx(0.11)) shownAt(stage, *monster, 50, 50);
  }
  EXPECT_GT(prepared, 50);
  EXPECT_EQ(stage.drawnCount(), prepared);
}

TEST(View, AHugeMomentIsDrawnOnceForSimilarSizesAndBothSides) {
  Stage stage(Size{100, 100});
  auto hole = HXArmature::create("ani_rskill_rskill002_1");
  hole->play(0);
  hole->setPosition(50, 50);
  shownAt(stage, *hole, 95, 50);
  for (double scale : {1.1, 0.9, -1.0}) {
    hole->setScaleX(scale);
    EXPECT_NE(shownAt(stage, *hole, 95, 50), 0u) << scale;
  }
  EXPECT_EQ(stage.drawnCount(), 1);
}

TEST(View, KeptPicturesStayWithinTheirRoom) {
  Stage stage(Size{100, 100});
  stage.room = 100'000;
  auto label = HXUILabelTTF::create("", 30, {255, 255, 255});
  label->setPosition(50, 50);
  for (int i = 1000; i < 1200; ++i) {
    label->setText(std::to_string(i));
    shownAt(stage, *label, 0, 0);
    ASSERT_LE(stage.keptBytes(), stage.room);
  }
  EXPECT_EQ(stage.drawnCount(), 200);
}

TEST(View, OfAnEndlessLineOnlyWhatIsSeenIsDrawn) {
  Stage stage(Size{100, 100});
  Screen::useFont();
  auto label = HXUIStrokeTTF::create(std::string(32'000, 'W'), 60, {255, 255, 255}, 2, {255, 0, 0});
  label->setPosition(50, 50);
  shownAt(stage, *label, 0, 0);
  EXPECT_GT(std::ranges::count(stage.picture().pixels, 0xffffffff), 100);
  rusage used;
  getrusage(RUSAGE_SELF, &used);
  EXPECT_LT(used.ru_maxrss, 500'000);  // KB
}

TEST(View, ALineStaysWithinTheBoxThatItWasMeasuredForAtEachScale) {
  Screen::useFont();
  constexpr std::string_view line = "在城镇里可以升级装备，也可以挑战其他玩家。";
  constexpr double fontSize = 20, margin = fontSize / 4;
  const Size size = measureText(line, fontSize);
  for (double scale = 0.5; scale < 3; scale += 0.01) {
    Canvas measure;
    measure.setTransform({scale, 0, 0, -scale, 0, 0});
    drawLine(measure, line, {0, 0, size.w, size.h}, 0, fontSize, Color());
    EXPECT_LE(measure.touched().w, (size.w + 2 * margin) * scale + 2) << scale;
  }
}

TEST(View, APartThatPlaysAloneIsSeenToMove) {
  auto ring = HXArmature::create("ani_effect_uief009_1");
  Director::runScene(Director::newScene());
  Director::runningScene()->addChild(ring);
  ring->play(0, 1, "lio");
  const uint64_t before = figureKey(*ring).value;
  Director::frame(0.25);
  EXPECT_NE(figureKey(*ring).value, before);
}

TEST(View, EveryModelOfTheTablesShowsInEveryAnimation) {
  std::set<std::string> names;
  for (const char* file : {"npctemplates", "bullets", "guns", "buffs"}) {
    const std::string text = HXFileUtil::getFileContent("tables/" + std::string(file) + ".json").value();
    for (size_t at = 0; (at = text.find("ani_", at + 1)) != text.npos;)
      names.insert(text.substr(at, text.find('"', at) - at));
  }
  for (const std::string& name : names) {
    const auto armature = HXArmature::create(name);
    for (int i = 0; armature && i < armature->getAnimationCount(); ++i) {
      if (!armature->play(i)) continue;
      armature->updateEx(armature->getTimeLeft() * 0.4);
      Canvas measure;
      drawFigure(measure, *armature);
      EXPECT_GT(measure.touched().w, 0) << name << " " << i;
    }
  }
}

TEST(View, APictureThatIsSeenNoMoreLeavesTheMemory) {
  auto write = [](const char* name, const Bitmap& bitmap) {
    ASSERT_TRUE(savePng(bitmap, (KEngine::getWritablePath() + name).c_str()));
  };
  constexpr int side = 3000;
  write("seen.png", {1, 1, {0xff000000 | red}});
  write("large.png", {side, side, std::vector<uint32_t>(size_t{side} * side)});
  auto color = [] { return pictureFile("seen.png")->pixels[0] & 0xffffff; };
  EXPECT_EQ(color(), red);
  write("seen.png", {1, 1, {0xff000000 | blue}});
  EXPECT_EQ(color(), red);
  Clock::advance(60);
  pictureFile("large.png");
  EXPECT_EQ(color(), blue);  // read anew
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
  for (SDL_Keycode key : {SDLK_w, SDLK_RETURN})
    for (uint8_t repeat : {0, 1}) {
      event.key.keysym.sym = key;
      event.key.repeat = repeat;
      SDL_PushEvent(&event);
    }
  event.key.repeat = 0;
  constexpr SDL_Keysym cyrillic{SDL_SCANCODE_A, 0x444, 0, 0}, apostrophe{SDL_SCANCODE_APOSTROPHE, '\'', 0, 0},
      keypadEnter{SDL_SCANCODE_KP_ENTER, SDLK_KP_ENTER, 0, 0}, frenchA{SDL_SCANCODE_Q, 'a', 0, 0},
      frenchOne{SDL_SCANCODE_1, '&', 0, 0};
  for (const SDL_Keysym& pressed : {cyrillic, apostrophe, keypadEnter, frenchA, frenchOne}) {
    event.key.keysym = pressed;
    SDL_PushEvent(&event);
  }
  EXPECT_TRUE(Screen::pollInput());
  EXPECT_EQ(window->taps, 1);
  EXPECT_EQ(window->keys,
            (std::vector<std::pair<int, int>>{
                {256, 'W'}, {256, 'W'}, {256, 13}, {256, 'A'}, {256, 13}, {256, 'A'}, {256, '1'}}));
  Screen::draw();
  event.type = SDL_QUIT;
  SDL_PushEvent(&event);
  EXPECT_FALSE(Screen::pollInput());
}

TEST(View, AnInputMethodHasTheKeysOnlyWhileThePlayerTypes) {
  setenv("SDL_VIDEODRIVER", "dummy", 1);
  ASSERT_TRUE(Screen::open("test"));
  auto isOn = [] {
    EXPECT_TRUE(Screen::pollInput());
    return SDL_IsTextInputActive() == SDL_TRUE;
  };
  Director::runScene(Director::newScene());
  EXPECT_FALSE(isOn());
  auto field = HXUITextField::create();
  Director::runningScene()->addChild(field);
  field->setActive(true);
  EXPECT_TRUE(isOn());
  field = nullptr;
  Director::runScene(Director::newScene());  // its window closes while he types
  Director::frame(0);
  EXPECT_FALSE(isOn());
}
