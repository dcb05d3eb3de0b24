// Frames of the view, put together in memory as they are without a graphics processor.
#include <benchmark/benchmark.h>

#include <cmath>

#include "platform/io/files.h"
#include "platform/screen/painter.h"
#include "platform/ui/armature.h"
#include "platform/ui/director.h"

namespace {
HXUIElement& newScene() {
  KEngine::setPaths("/tmp", SOURCE_DIR "/data");
  Director::runScene(Director::newScene());
  return *Director::runningScene();
}

template <class Element>
Element& put(HXUIElement& parent, const Ref<Element>& element, double x, double y) {
  element->setPosition(x, y);
  parent.addChild(element);
  return *element;
}

HXUIImage& putGround(HXUIElement& scene, double x, double y) {
  HXUIImage& ground = put(scene, HXUIImage::create(), x, y);
  ground.setFile("map_ground_grass.png");
  return ground;
}

/// The argument is the screen's width; frames are measured once every step of the animations has been seen.
void showFrames(benchmark::State& state) {
  const double scale = static_cast<double>(state.range(0)) / 960;
  Stage stage(Size{960 * scale, 640 * scale});
  auto frame = [&] {
    Director::frame(1.0 / 30);
    stage.beginFrame({0, 0, 0});
    paintElement(stage, *Director::runningScene(), {scale, 0, 0, -scale, 0, 640 * scale});
    stage.endFrame();
  };
  for (int i = 0; i < 60; ++i) frame();
  for (auto _ : state) frame();
  state.counters["keptMB"] = static_cast<double>(stage.keptBytes()) / 1e6;
}

void showOnePicture(benchmark::State& state) {
  putGround(newScene(), 480, 320).setContentSize({960, 640});
  showFrames(state);
}

/// 60 monsters with their bars, 300 bullets, 30 numbers.
void showABattle(benchmark::State& state) {
  HXUIElement& scene = newScene();
  for (int i = 0; i < 4; ++i) putGround(scene, 256 + i % 2 * 512, 256 + i / 2 * 512);
  for (int i = 0; i < 60; ++i) {
    HXUIElement& sprite = put(scene, HXUIElement::create(), 70 + i % 10 * 90, 570 - i / 10 * 100);
    auto& monster =
        put(sprite, HXArmature::create("ani_chara_mon00" + std::to_string(1 + i % 6) + "_1"), 0, 0);
    monster.play(3 + i % 3);
    monster.updateEx(i * 0.07);
    monster.setScaleX(i % 4 ? 1 : -1);
    auto& bar = put(sprite, HXUIProgress::create(), 0, 60);
    bar.setContentSize({60, 8});
    bar.setPercentage(40 + i);
  }
  for (int i = 0; i < 300; ++i) {
    auto& bullet = put(scene, HXArmature::create("ani_bullet_bul00" + std::to_string(1 + i % 4)),
                       480 + i * 1.5 * std::cos(i), 320 + i * std::sin(i));
    bullet.play(0);
    bullet.setRotation(-i * 180 / M_PI);
  }
  for (int i = 0; i < 30; ++i) {
    auto& number = put(scene, HXUILabelAtlasFont::create(), 60 + i * 28, 80 + i * 137 % 500);
    number.setText(std::to_string(100 + i * 29));
    number.setScale(0.6);
    number.setOpacity(i % 3 ? 255 : 150);
  }
  showFrames(state);
}
}  // namespace

BENCHMARK(showOnePicture)->Arg(960)->Arg(1920)->Unit(benchmark::kMillisecond);
BENCHMARK(showABattle)->Arg(960)->Arg(1920)->Unit(benchmark::kMillisecond);
