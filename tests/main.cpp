// Every test runs in a process of its own, with a manual clock, a fixed seed and a writable folder of its
// own. A script error fails it, unless it sets an error hook of its own.
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

#include "Global/Config/Config.h"
#include "core/error.h"
#include "core/random.h"
#include "platform/device/clock.h"
#include "platform/io/files.h"

int main(int argc, char** argv) {
  testing::InitGoogleTest(&argc, argv);
  Clock::setManual(1'700'000'000);
  Random::seed(1);
  setErrorHook([](const std::string& text) { ADD_FAILURE() << "script error: " << text; });
  Config::isDevelopmentBuild = true;
  std::string folder = (std::filesystem::temp_directory_path() / "game-test-XXXXXX").string();
  if (!mkdtemp(folder.data())) return 1;
  KEngine::setPaths(folder, SOURCE_DIR "/data");
  KEngine::setBuiltPath(BUILT_DATA);
  int result = RUN_ALL_TESTS();
  std::filesystem::remove_all(folder);
  return result;
}
