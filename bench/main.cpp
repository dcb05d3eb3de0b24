// All benches run on a manual clock and the game's data. A script error ends them: it would spoil what they
// measure.
#include <benchmark/benchmark.h>

#include <cstdio>
#include <cstdlib>

#include "core/error.h"
#include "platform/device/clock.h"
#include "platform/io/files.h"
#include "platform/io/scratchfolder.h"

int main(int argc, char** argv) {
  benchmark::Initialize(&argc, argv);
  if (benchmark::ReportUnrecognizedArguments(argc, argv)) return 1;
  Clock::setManual(1'700'000'000);
  const ScratchFolder folder;
  KEngine::setPaths(folder.path, SOURCE_DIR "/data");
  KEngine::setBuiltPath(BUILT_DATA);
  setErrorHook([](const std::string& text) {
    std::fprintf(stderr, "script error: %s\n", text.c_str());
    std::_Exit(1);
  });
  benchmark::RunSpecifiedBenchmarks();
}
