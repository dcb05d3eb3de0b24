// The program: prepares the platform, starts the practice server and the game, and runs the game's frames.
#include <chrono>
#include <cstdio>
#include <filesystem>
#include <thread>

#include "Global/DeviceStart.h"
#include "Global/Modules.h"
#include "Global/SaveFile.h"
#include "Global/SceneSwitch.h"
#include "Global/ScriptError.h"
#include "UI/Login/SceneSplash.h"
#include "UI/PopUp.h"
#include "app/options.h"
#include "app/serverprocess.h"
#include "core/error.h"
#include "platform/containers.h"
#include "platform/director.h"
#include "platform/files.h"
#include "platform/screen.h"
#include "platform/settings.h"
#include "platform/utility.h"
#include "server/PracticeServer.h"

namespace {

constexpr double frameLength = 1.0 / 30;

void preparePlatform(const std::string& saveFolder) {
  std::filesystem::create_directories(saveFolder);
  KEngine::setPaths(std::filesystem::absolute(saveFolder).string() + "/", SOURCE_DIR "/data");
  KEngine::setBuiltPath(BUILT_DATA);
  Settings::load();
  installScriptErrorHook();
  PoktaCmUtil::setUrlOpener(PoktaCmUtil::openInBrowser);
}

/// Frames follow one another at their rate, whether anybody watches or not: server and timers run in real
/// time.
void waitForNextFrame() {
  using namespace std::chrono;
  static auto next = steady_clock::now();
  next = std::max(next + microseconds(static_cast<int>(frameLength * 1e6)), steady_clock::now() - 100ms);
  std::this_thread::sleep_until(next);
}

/// "SceneTown" is the place "town".
bool isAt(std::string_view scene, std::string_view place) {
  return scene.starts_with("Scene") && scene.size() == place.size() + 5 &&
         std::equal(place.begin(), place.end(), scene.begin() + 5,
                    [](char a, char b) { return std::tolower(a) == std::tolower(b); });
}

/// Tells which scenes the game passes. True once it stands in the wanted one.
bool follow(const std::string& wanted) {
  static std::string last;
  const HXUIFrame* frame = getRunningFrame();
  if (!frame || frame->getName() == last) return false;
  last = frame->getName();
  std::printf("%s\n", last.c_str());
  std::fflush(stdout);
  return !wanted.empty() && isAt(last, wanted);
}

/// Tells the game when the player leaves its window and when he comes back.
void watchWindow() {
  static bool hadFocus = false, wasMinimized = false;
  if (std::exchange(hadFocus, Screen::hasFocus()) && !hadFocus)
    guarded([] { GlobalFunc::applicationWillResignActive(); });
  if (std::exchange(wasMinimized, Screen::isMinimized()) != wasMinimized)
    guarded([] { GlobalFunc::applicationInBackGround(wasMinimized); });
}

/// False once the player has closed the window.
bool playFrame(bool watched) {
  if (watched && !Screen::pollInput()) return false;
  watchWindow();
  Director::frame(frameLength);
  if (watched) Screen::draw();
  waitForNextFrame();
  return true;
}

/// Lets the scene come to rest, with the window over it that was asked for.
void arrange(const std::string& opener) {
  constexpr int framesToRest = 90;
  PopUp::unattended = !opener.empty();  // the scene's own pop-ups would lie over the window
  for (int i = 0; i < framesToRest; ++i) playFrame(false);
  if (opener.empty()) return;
  PopUp::unattended = false;
  guarded([&] { Modules::call(opener); });
  for (int i = 0; i < framesToRest; ++i) playFrame(false);
}

int play(const Options& options) {
  const bool watched = !options.headless && options.screenshot.empty();
  if (watched && !Screen::open("Game")) {
    std::fputs("There is no display to open a window on; --headless runs without one.\n", stderr);
    return 1;
  }
  if (!watched) Director::setFrameSize(options.size);
  Screen::useFont();
  PopUp::unattended = !watched;
  SceneSplash::start();

  bool arrived = false;
  for (double passed = 0; !arrived && (!options.seconds || passed < *options.seconds);
       passed += frameLength) {
    if (!playFrame(watched)) break;
    arrived = follow(options.until);
  }
  if (!options.screenshot.empty()) {
    if (arrived) arrange(options.opener);
    if (!Screen::screenshot(options.screenshot)) {
      std::fprintf(stderr, "%s could not be written\n", options.screenshot.c_str());
      return 1;
    }
  }
  GlobalFunc::writeWaitingFiles();
  if (!watched && scriptErrorCount() > 0) {
    std::fprintf(stderr, "script errors: %d\n", scriptErrorCount());
    return 1;
  }
  if (arrived || options.until.empty()) return 0;
  std::fprintf(stderr, "%s was not reached\n", options.until.c_str());
  return 1;
}

}  // namespace

int main(int argc, char** argv) {
  int exitCode = 0;
  std::optional<Options> options = readOptions(argc, argv, exitCode);
  if (!options) return exitCode;
  try {
    preparePlatform(options->saveFolder);
    const ServerProcess server(options->saveFolder);
    PracticeServer::leadClientTo(server.httpPort());
    return play(*options);
  } catch (const std::exception& error) {
    std::fprintf(stderr, "The game can't start: %s\n", error.what());
    return 1;
  }
}
