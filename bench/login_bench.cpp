// What the client itself works on its way into the town; the clock of the game jumps over all waits.
#include <benchmark/benchmark.h>

#include <chrono>
#include <filesystem>

#include "platform/io/files.h"
#include "tests/support/play.h"

namespace {

using std::chrono::duration, std::chrono::steady_clock;

double worked = 0;

/// Seconds of work until the player stands in the town. The server's work doesn't count, though its services
/// over HTTP answer inside the client's frames.
double workUntilTown(Play& play) {
  worked = 0;
  HttpTask::setScript(callback([&play](std::string_view address) -> Value {
    const auto start = steady_clock::now();
    const auto answer = play.server.get(address);
    worked -= duration<double>(steady_clock::now() - start).count();
    return answer ? Value(*answer) : nil;
  }));
  for (int frame = 0; frame < 3000 && !play.isInTown(); ++frame) {
    const auto start = steady_clock::now();
    Director::frame(1.0 / 30);
    worked += duration<double>(steady_clock::now() - start).count();
    play.server.pump();
  }
  return worked;
}

void prepare() {
  const std::string folder = (std::filesystem::temp_directory_path() / "login-bench").string();
  std::filesystem::remove_all(folder);
  std::filesystem::create_directories(folder);
  KEngine::setPaths(folder, SOURCE_DIR "/data");
}

/// From the start of the program, with no file kept from an earlier run.
void firstStart(benchmark::State& state) {
  prepare();
  Play play;
  for (auto _ : state) state.SetIterationTime(workUntilTown(play));
}

/// From the login scene, with everything loaded and all tables kept.
void loginAgain(benchmark::State& state) {
  prepare();
  Play play;
  workUntilTown(play);
  for (auto _ : state) {
    GlobalFunc::returnSceneLogin();
    for (int frame = 0; frame < 3; ++frame) Director::frame(1.0 / 30);
    state.SetIterationTime(workUntilTown(play));
  }
}

BENCHMARK(firstStart)->UseManualTime()->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK(loginAgain)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
