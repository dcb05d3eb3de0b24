#include <benchmark/benchmark.h>

#include "Battle/World/PathFinder.h"
#include "Battle/World/SceneFile.h"

/// The dearest search: a target behind a long wall, so that all steps of the search are used up.
static void findPathAroundALongWall(benchmark::State& state) {
  WalkGrid grid({.size = {8000, 2400}});
  grid.createObjectBlock({3970, 0, 10, 2400});
  PoktaUtilFindingPath finder(grid);
  for (auto _ : state) benchmark::DoNotOptimize(finder.placeTarget({3180, 1180}, {4780, 1180}).size());
}
BENCHMARK(findPathAroundALongWall);
