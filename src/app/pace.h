// How the game's time passes, and with it where its practice server runs.
#pragma once

#include <memory>

#include "app/options.h"

class Pace {
 public:
  /// Makes the pace for a player: frames are shown and take the time they take. The server is a program of
  /// its own, or one that others play on, too.
  static std::unique_ptr<Pace> inRealTime(const Options& options);
  /// Makes the pace for when nobody watches: frames follow one another at once, and the server answers
  /// between them.
  static std::unique_ptr<Pace> inQuickTime(const Options& options);
  virtual ~Pace() = default;

  /// Plays one frame. Gives the seconds of the game's time that have passed.
  virtual double playFrame() = 0;
};
