// The program: prepares the platform, starts the game and runs its frames.
#include <unistd.h>

#include <chrono>
#include <cstdio>
#include <filesystem>
#include <thread>

#include "Global/DeviceStart.h"
#include "Global/ScriptError.h"
#include "app/options.h"
#include "core/error.h"
#include "platform/clock.h"
#include "platform/director.h"
#include "platform/files.h"
#include "platform/screen.h"
#include "platform/settings.h"

namespace {

constexpr double frameLength = 1.0 / 30;

void preparePlatform(const Options& options) {
  std::string saves = options.saveFolder.empty() ? "save" : options.saveFolder;
  std::filesystem::create_directories(saves);
  KEngine::setPaths(std::filesystem::absolute(saves).string() + "/", GAME_DATA);
  Settings::load();
  installScriptErrorHook();
}

/// Sleeps so long that frames follow one another at their rate.
void waitForNextFrame() {
  using namespace std::chrono;
  static auto next = steady_clock::now();
  next = std::max(next + microseconds(static_cast<int>(frameLength * 1e6)), steady_clock::now() - 100ms);
  std::this_thread::sleep_until(next);
}

int play(const Options& options) {
  bool window = !options.headless && Screen::open("Game");
  if (!window && !options.headless && options.screenshot.empty()) {
    std::fputs("There is no display to open a window on; --headless runs without one.\n", stderr);
    return 1;
  }
  Screen::useFont();
  for (double passed = 0; !options.seconds || passed < *options.seconds; passed += frameLength) {
    if (window && !Screen::pollInput()) break;
    Director::frame(frameLength);
    if (window) {
      Screen::draw();
      waitForNextFrame();
    }
  }
  if (!options.screenshot.empty() && !Screen::screenshot(options.screenshot)) {
    std::fprintf(stderr, "%s could not be written\n", options.screenshot.c_str());
    return 1;
  }
  return 0;
}

}  // namespace

int main(int argc, char** argv) {
  int exitCode = 0;
  std::optional<Options> options = readOptions(argc, argv, exitCode);
  if (!options) return exitCode;
  try {
    preparePlatform(*options);
    return play(*options);
  } catch (const std::exception& error) {
    std::fprintf(stderr, "The game can't start: %s\n", error.what());
    return 1;
  }
}
