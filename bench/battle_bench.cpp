// Frames of a crowded battle (tests/support/crowd.h): without a screen, on one, and beside a physics library.
#include <benchmark/benchmark.h>

#ifdef HAS_BOX2D
#include <box2d/box2d.h>
#endif

#include <algorithm>
#include <ctime>
#include <set>

#include "Battle/Rules/PassPointStatistics.h"
#include "platform/screen/painter.h"
#include "platform/screen/sketch.h"
#include "platform/ui/images.h"
#include "tests/support/allocations.h"
#include "tests/support/crowd.h"

namespace {
constexpr int frames = 900;

/// Of the processor: what other programs do meanwhile counts less than on the clock.
double seconds() {
  timespec now;
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
  return static_cast<double>(now.tv_sec) + static_cast<double>(now.tv_nsec) / 1e9;
}

/// Times the work of each frame, and tells which time 99 of 100 stay under.
template <class Work, class Between>
void measure(benchmark::State& state, Work work, Between between) {
  std::vector<double> times;
  size_t allocations = 0;
  for (auto _ : state) {
    const size_t before = allocationCount();
    const double start = seconds();
    work();
    const double time = seconds() - start;
    allocations += allocationCount() - before;
    state.SetIterationTime(times.emplace_back(time));
    between();
  }
  std::ranges::sort(times);
  state.counters["p99us"] = times[times.size() * 99 / 100] * 1e6;
  state.counters["allocations"] = static_cast<double>(allocations);
}

CrowdSetUp times(int factor, CrowdSetUp setUp = {}) {
  setUp.monsters *= factor;
  setUp.bullets *= factor;
  return setUp;
}

void battle(benchmark::State& state, CrowdSetUp setUp) {
  Crowd crowd(setUp);
  crowd.warmUp();
  measure(
      state, [&] { crowd.frame(); }, [] {});
  state.counters["deaths"] = benchmark::Counter(crowd.monstersMade, benchmark::Counter::kAvgIterations);
  state.counters["shots"] = benchmark::Counter(crowd.bulletsMade, benchmark::Counter::kAvgIterations);
}

/// Only the drawing counts, in 1280 x 720 and without a graphics processor. What the stage's lists name and
/// the monsters' pictures are there, as after the loading of a stage.
void showCrowd(benchmark::State& state, CrowdSetUp setUp) {
  constexpr Size pixels{1280, 720};
  Director::setFrameSize(pixels);
  static std::set<std::string> listed;
  listed.clear();
  ImagePreLoader::setPainter([](std::string_view path) {
    if (path.starts_with("armatures/")) listed.emplace(baseName(path));
    return false;
  });
  Crowd crowd(setUp);
  Stage stage(pixels);
  crowd.frame();
  std::set<std::string> models;
  for (const Actor* monster : world().sprites.getActiveMonsterList())
    models.insert(monster->m_armature->getArmatureName());
  for (const auto* names : {&listed, &models})
    for (const std::string& name : *names) prepareArmature(stage, name, 4.0 / 3);
  auto draw = [&] {
    stage.beginFrame({0, 0, 0});
    paintElement(stage, *Director::runningScene(), {4.0 / 3, 0, 0, -4.0 / 3, 0, 360 + 320 * 4.0 / 3});
    stage.endFrame();
  };
  draw();
  measure(state, draw, [&] { crowd.frame(); });
  state.counters["keptMB"] = static_cast<double>(stage.keptBytes()) / 1e6;
  state.counters["drawn"] = benchmark::Counter(stage.drawnCount(), benchmark::Counter::kAvgIterations);
  Director::setFrameSize(Director::windowSize());
}

#ifdef HAS_BOX2D
/// As many bodies between the same walls. They only move and bounce: monsters off walls, bullets off walls
/// and monsters.
void box2d(benchmark::State& state, CrowdSetUp setUp) {
  enum : uint16 { wall = 1, monster = 2, bullet = 4 };
  constexpr float metre = 40;
  auto inMetres = [](Point p) { return b2Vec2(float(p.x) / metre, float(p.y) / metre); };
  const Crowd crowd(setUp);
  const GameMap& map = world().map;
  b2World physics({0, 0});

  const b2BodyDef ground;
  b2Body* walls = physics.CreateBody(&ground);
  auto isWall = [&](GridCell cell) { return !map.holds(cell) || map.isBlock(cell); };
  for (int row = 0; row <= map.rows() + 1; ++row)
    for (int col = 0; col <= map.columns() + 1; ++col) {
      const int first = col;
      while (col <= map.columns() + 1 && isWall({row, col})) ++col;
      if (col == first) continue;
      const b2Vec2 low = inMetres(map.cornerOf({row, first})), high = inMetres(map.cornerOf({row + 1, col}));
      b2PolygonShape box;
      box.SetAsBox((high.x - low.x) / 2, (high.y - low.y) / 2, 0.5f * (low + high), 0);
      walls->CreateFixture(&box, 0);
    }

  auto add = [&](uint16 kind, uint16 meets, float radius, double speed) {
    b2BodyDef body;
    body.type = b2_dynamicBody;
    body.fixedRotation = true;
    body.position = inMetres(Crowd::freePlace());
    body.linearVelocity = inMetres(BattleUtil::direction(Random::fraction() * 2 * BattleUtil::PI) * speed);
    b2CircleShape circle;
    circle.m_radius = radius / metre;
    b2FixtureDef fixture;
    fixture.shape = &circle;
    fixture.density = kind == monster ? 100 : 1;
    fixture.friction = fixture.restitutionThreshold = 0;
    fixture.restitution = 1;
    fixture.filter.categoryBits = kind;
    fixture.filter.maskBits = meets;
    physics.CreateBody(&body)->CreateFixture(&fixture);
  };
  for (int i = 0; i < setUp.monsters; ++i) add(monster, wall | bullet, 30, 100);
  for (int i = 0; i < setUp.bullets; ++i) add(bullet, wall | monster, 5, i % 3 ? 900 : 260);
  measure(
      state, [&] { physics.Step(Crowd::frameTime, 8, 3); }, [] {});
}
#endif

#define CROWD(function, name, ...)               \
  BENCHMARK_CAPTURE(function, name, __VA_ARGS__) \
      ->Iterations(frames)                       \
      ->UseManualTime()                          \
      ->Unit(benchmark::kMicrosecond)

CROWD(battle, plain, times(1));
CROWD(battle, plainTenfold, times(10, {.fields = 10}));
CROWD(battle, plainTenfoldOnOneField, times(10));
CROWD(battle, everything, times(1, {.hasEverything = true}));
CROWD(battle, everythingTenfold, times(10, {.fields = 10, .hasEverything = true}));
CROWD(battle, everythingTenfoldOnOneField, times(10, {.hasEverything = true}));
#ifdef HAS_BOX2D
CROWD(box2d, plain, times(1));
CROWD(box2d, plainTenfold, times(10, {.fields = 10}));
#endif
CROWD(showCrowd, ofAStage, {.monsters = 12, .bullets = 0, .hasEverything = true});
CROWD(showCrowd, everything, times(1, {.hasEverything = true}));
}  // namespace
