// What the command line asks for.
#pragma once

#include <optional>
#include <string>

#include "platform/ui/units.h"

struct Options {
  bool headless = false;
  std::optional<double> seconds;  // of the game's time; then the program ends
  std::string until;              // ends with success when this place is reached
  int stage = 1001;
  std::string mode;    // another battle than that stage
  int level = 0;       // of a role that is made on the way
  double fought = 10;  // seconds into its fight: that is the place "battle"
  std::string screenshot;
  std::string opener;           // function that opens the window to be seen on it
  std::string platform;         // in place of the setting "devicePlatform"
  std::string serverName = {};  // of a practice server that runs already; empty: the game starts its own
  int serverPort = 0;
  std::string saveFolder;  // empty: "save" beside the program's sources
  bool isTrial = false;    // of a mode: it signs in by itself, in a save folder that is thrown away
  Size size{960, 640};
};

/// Reads the command line. Gives none when the program should end at once, with that exit code.
std::optional<Options> readOptions(int argc, char** argv, int& exitCode);
