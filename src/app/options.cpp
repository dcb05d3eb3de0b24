#include "app/options.h"

#include <algorithm>
#include <cstdio>
#include <string_view>

#include "core/value.h"

namespace {
constexpr std::string_view places[] = {"login", "firstbattle", "town",   "meeting", "chapter",
                                       "stage", "opening",     "battle", "result"};
constexpr const char* help = R"(Starts the game, and a practice server to play against unless it joins one.

  --server HOST:PORT  joins a practice server that runs already, as that has printed it; a second game on this
                      machine also needs a --save folder of its own
  --headless          without a window
  --until PLACE       plays up to there and ends, with success only then:
                      %s
                      (meeting: with another player in the town)
  --stage 1001        the stage that is fought on the way; a role that is made has come so far
  --mode NAME         goes into that battle instead, see docs/scenes.md; a role that is made has level 30,
                      and without --save it is made for this run only
  --level N           a role that is made starts at that level, past its first battle
  --fought 10         so many seconds into its fight is the place "battle" or "firstbattle"
  --seconds N         ends after N seconds of the game's time
  --screenshot FILE   writes a PNG of the place given by --until, or of the town, and ends
  --open FUNCTION     the window on it, by the function that opens it: WndAllShop:onOpenWnd
  --size 2340x1080    the size of that picture
  --platform NAME     runs as android, ios or desktop; a phone signs in through a stand-in for the channel's SDK
  --save FOLDER       keeps save files there instead of in "save"; an empty folder is a fresh start
  --help              prints this
)";

void printHelp() {
  std::string names;
  for (std::string_view place : places) names.append(names.empty() ? "" : ", ").append(place);
  std::printf(help, names.c_str());
}
}  // namespace

std::optional<Options> readOptions(int argc, char** argv, int& exitCode) {
  Options options;
  exitCode = 0;
  for (int i = 1; i < argc; ++i) {
    std::string_view name = argv[i];
    if (name == "--help" || name == "-h") {
      printHelp();
      return {};
    }
    if (name == "--headless") {
      options.headless = true;
      continue;
    }
    unsigned width = 0, height = 0, port = 0;
    char host[256];
    const char* value = i + 1 < argc ? argv[++i] : nullptr;
    const Value number = Value(value ? value : "").toNumber();
    if (value && name == "--until" && std::ranges::find(places, value) != std::end(places)) {
      options.until = value;
    } else if (number.isNumber() && name == "--stage") {
      options.stage = number.integer();
    } else if (value && name == "--mode") {
      options.mode = value;
    } else if (number.isNumber() && name == "--level") {
      options.level = number.integer();
    } else if (number.isNumber() && name == "--fought") {
      options.fought = number.number();
    } else if (number.isNumber() && name == "--seconds") {
      options.seconds = number.number();
    } else if (value && name == "--screenshot") {
      options.screenshot = value;
    } else if (value && name == "--open") {
      options.opener = value;
    } else if (value && name == "--size" && std::sscanf(value, "%4ux%4u", &width, &height) == 2 && width &&
               height) {
      options.size = {double(width), double(height)};
    } else if (value && name == "--platform") {
      options.platform = value;
    } else if (value && name == "--server" && std::sscanf(value, "%255[^:]:%5u", host, &port) == 2 && port &&
               port < 65536) {
      options.serverName = host;
      options.serverPort = static_cast<int>(port);
    } else if (value && *value && name == "--save") {
      options.saveFolder = value;
    } else {
      std::fprintf(stderr, "%s: not understood or without its value; --help lists the options\n",
                   name.data());
      exitCode = 2;
      return {};
    }
  }
  constexpr int levelForAllModes = 30;
  if (!options.mode.empty() && options.level == 0) options.level = levelForAllModes;
  options.isTrial = !options.mode.empty() && options.saveFolder.empty();
  if (!options.screenshot.empty() && options.until.empty() && !options.seconds) options.until = "town";
  constexpr double longestWay = 900;
  if (options.headless || !options.screenshot.empty())
    if (!options.until.empty() && !options.seconds) options.seconds = longestWay;
  return options;
}
