// All benches run on a manual clock and the game's data. A script error ends them: it would spoil what they
// measure.
#include <benchmark/benchmark.h>

#include <cstdio>
#include <cstdlib>
#include <filesystem>

#include "core/error.h"
#include "platform/device/clock.h"
#include "platform/io/files.h"

int main(int argc, char** argv) {
  benchmark::Initialize(&argc, argv);
  if (benchmark::ReportUnrecognizedArguments(argc, argv)) return 1;
  Clock::setManual(1'700'000'000);
  std::string folder = (std::filesystem::temp_directory_path() / "game-bench-XXXXXX").string();
  if (!mkdtemp(folder.data())) return 1;
  KEngine::setPaths(folder, SOURCE_DIR "/data");
  KEngine::setBuiltPath(BUILT_DATA);
  setErrorHook([](const std::string& text) {
    std::fprintf(stderr, "script error: %s\n", text.c_str());
    std::_Exit(1);
  });
  benchmark::RunSpecifiedBenchmarks();
  std::filesystem::remove_all(folder);
}
