// What a quiet frame in town costs a new role, and one that has come to the end of the game.
#include <benchmark/benchmark.h>

#include <ctime>

#include "server/HeadStart.h"
#include "tests/support/play.h"

namespace {
double cpuSeconds() {
  timespec time;
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

/// The client's time on the processor, without the server's and without other programs'.
[[gnu::noinline]] double quietFrame() {
  const double start = cpuSeconds();
  Director::frame(1.0 / 30);
  return cpuSeconds() - start;
}

void frameInTown(benchmark::State& state, HeadStart headStart) {
  Play play;
  play.server.memory().newRoles = headStart.role();
  play.playAs("bert");
  if (!play.runUntil([&] { return play.isInTown(); }, 30)) return state.SkipWithError("not in town");
  play.run(30);  // the pop-ups of the day pass
  for (auto _ : state) {
    state.SetIterationTime(quietFrame());
    play.server.pump();
  }
}

constexpr int tenMinutes = 10 * 60 * 30;  // every service that polls has its turn
BENCHMARK_CAPTURE(frameInTown, newRole, HeadStart{})->UseManualTime()->Iterations(tenMinutes);
BENCHMARK_CAPTURE(frameInTown, allFeatures, HeadStart{40, 3010})->UseManualTime()->Iterations(tenMinutes);
}  // namespace
