// Plays a new role's first minutes with two fingers and does what the screen says: he hears the talks out,
// follows the arrow, fires while he sees a monster, and uses the skill when it is pointed at.
#pragma once

#include <optional>

#include "platform/ui/units.h"

class Beginner {
 public:
  /// Does what the screen asks for. It is called after each frame.
  void play();
  void letGo();

 private:
  /// A finger, which stays where it is put until it is put elsewhere or lifted.
  struct Finger {
    int id;
    bool isDown = false;
    void put(std::optional<Point> at);
  };
  void fight();

  Finger left_{1}, right_{2};
  int framesWaited_ = 0;
};
