// The empty cartridges that guns throw out: they fly, lie there for a moment, and wait for the next shot.
#pragma once

#include <vector>

#include "platform/ui/armature.h"

class BulletShells {
 public:
  /// Throws a cartridge up and backwards from a shot in that direction. Without a name there is none.
  void showBulletShell(std::string_view name, Point muzzle, double angle, double scaleX);
  void update(double clock);

 private:
  struct Shell {
    Ref<HXArmature> armature;  // hidden while it waits
    Point from = {}, way = {};
    double thrown = 0;
  };
  Shell& getBulletShell(std::string_view name);

  std::vector<Shell> shells_;
};
