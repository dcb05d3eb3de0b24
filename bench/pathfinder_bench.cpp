#include <benchmark/benchmark.h>

#include "platform/pathfinder.h"

/// The dearest search: a target behind a long wall, so that all steps of the search are used up.
static void findPathAroundALongWall(benchmark::State& state) {
  WalkGrid grid{60, 200, [](int, int col) { return col == 100; }};
  for (auto _ : state) benchmark::DoNotOptimize(findPath(grid, {30, 80}, {30, 120}));
}
BENCHMARK(findPathAroundALongWall);
