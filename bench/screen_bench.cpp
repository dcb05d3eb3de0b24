#include <benchmark/benchmark.h>

#include "platform/armature.h"
#include "platform/files.h"
#include "platform/screen/painter.h"

/// A street with thirty figures on it, as in a busy battle.
static void paintABattle(benchmark::State& state) {
  KEngine::setPaths("/tmp", SOURCE_DIR "/data");
  KEngine::setBuiltPath(BUILT_DATA);
  auto map = HXUIElement::create();
  auto put = [&](const Ref<HXUIElement>& element, double x, double y) {
    element->setPosition(x, y);
    map->addChild(element);
  };
  for (int i = 0; i < 4; ++i) {
    auto ground = HXUIImage::create();
    ground->setFile("map_ground_grass.png");
    put(ground, 256 + i % 2 * 512, 256 + i / 2 * 512);
  }
  for (int i = 0; i < 30; ++i) {
    auto monster = HXArmature::create("ani_chara_mon" + std::to_string(i));
    monster->play(i % 12);
    put(monster, 60 + i % 10 * 90, 100 + i / 10 * 180);
  }
  for (auto _ : state) {
    Canvas canvas(960, 640);
    Painter(canvas).draw(*map, {1, 0, 0, -1, 0, 640});
  }
}
BENCHMARK(paintABattle)->Unit(benchmark::kMillisecond);
