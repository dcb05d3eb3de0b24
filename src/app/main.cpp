// The program: prepares the platform, starts the practice server and the game, and runs the game's frames.
#include <cstdio>
#include <filesystem>

#include "Global/Debug/ScriptError.h"
#include "Global/Save/SaveFile.h"
#include "Global/State/GlobalDefine.h"
#include "Global/Util/Modules.h"
#include "SDK/DeviceStart.h"
#include "UI/Login/SceneSplash.h"
#include "UI/PopUp.h"
#include "app/autopilot.h"
#include "app/options.h"
#include "app/pace.h"
#include "core/error.h"
#include "platform/device/speaker.h"
#include "platform/device/utility.h"
#include "platform/io/files.h"
#include "platform/io/scratchfolder.h"
#include "platform/io/settings.h"
#include "platform/screen/screen.h"
#include "platform/ui/director.h"
#include "platform/ui/uisystem.h"
#include "server/PracticeSDK.h"
#include "server/PracticeVoice.h"

namespace {

int platformNamed(const std::string& name) {
  using namespace GlobalDefine::Platform;
  if (name == "android") return PLATFORM_ANDROID;
  if (name == "ios") return PLATFORM_IOS;
  check(name == "desktop", "the platform is android, ios or desktop, not '" + name + "'");
  return PLATFORM_WIN32;
}

void preparePlatform(const Options& options) {
  const std::string& saveFolder = options.saveFolder;
  std::filesystem::create_directories(saveFolder);
  KEngine::setPaths(std::filesystem::absolute(saveFolder).string() + "/", SOURCE_DIR "/data");
  KEngine::setBuiltPath(BUILT_DATA);
  Settings::load();
  if (!options.platform.empty()) Settings::set("devicePlatform", options.platform);
  HXUISystem::setPlatformInfo(platformNamed(Settings::get("devicePlatform").toText()));
  PracticeSDK::install();
  PracticeVoice::install();
  installScriptErrorHook();
  PoktaCmUtil::setUrlOpener(PoktaCmUtil::openInBrowser);
}

/// Tells the game when the player leaves its window and when he comes back.
void watchWindow() {
  static bool hadFocus = false, wasMinimized = false;
  hadFocus = hadFocus || Screen::hasFocus();
  // In each frame: a battle may only begin while he is away.
  if (hadFocus && !Screen::hasFocus()) guarded([] { GlobalFunc::applicationWillResignActive(); });
  if (std::exchange(wasMinimized, Screen::isMinimized()) != wasMinimized)
    guarded([] { GlobalFunc::applicationInBackGround(wasMinimized); });
}

/// Lets the scene come to rest, with the window over it that was asked for.
void arrange(Pace& pace, const Options& options) {
  const std::string& opener = options.opener;
  constexpr int framesToRest = 90;
  PopUp::unattended =
      !opener.empty() || options.until == "town";  // pop-ups would lie over what was asked for
  for (int i = 0; i < framesToRest; ++i) pace.playFrame();
  if (opener.empty()) return;
  PopUp::unattended = false;
  guarded([&] { Modules::call(opener); });
  for (int i = 0; i < framesToRest; ++i) pace.playFrame();
}

int play(const Options& options) {
  const bool watched = !options.headless && options.screenshot.empty();
  const bool takesTime = watched || !options.serverName.empty();  // a server of others doesn't hurry
  const std::unique_ptr<Pace> pace = takesTime ? Pace::inRealTime(options) : Pace::inQuickTime(options);
  if (watched && !Screen::open("Game")) {
    std::fputs("There is no display to open a window on; --headless runs without one.\n", stderr);
    return 1;
  }
  if (!watched) Director::setFrameSize(options.size);
  Screen::useFont();
  std::optional<Speaker> speaker;
  if (watched) speaker.emplace();
  PopUp::unattended = (!watched || options.isTrial) && options.until != "login";
  SceneSplash::start();

  Autopilot autopilot(options);
  bool arrived = false;
  for (double passed = 0; !arrived && (!options.seconds || passed < *options.seconds);) {
    if (watched && !Screen::pollInput()) break;
    watchWindow();
    passed += pace->playFrame();
    guarded([&] { arrived = autopilot.step(); });
    if (watched && autopilot.hasEnteredMode()) PopUp::unattended = false;  // the player takes over
  }
  if (!options.screenshot.empty()) {
    if (arrived && !autopilot.isFleeting()) arrange(*pace, options);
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
    std::optional<ScratchFolder> scratch;
    if (options->isTrial)
      options->saveFolder = scratch.emplace().path;
    else if (options->saveFolder.empty())
      options->saveFolder = SOURCE_DIR "/save";
    preparePlatform(*options);
    return play(*options);
  } catch (const std::exception& error) {
    std::fprintf(stderr, "The game can't start: %s\n", error.what());
    return 1;
  }
}
