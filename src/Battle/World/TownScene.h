// The running town, as its windows and controls know it.
#pragma once

#include <string_view>

class TownScene {
 public:
  /// Gives the town that runs; null in a battle and while nothing is played.
  static TownScene* current();

  virtual int townId() const = 0;
  /// Makes the soldier walk to the NPC of a key such as "1_98", the town's id and the NPC's.
  virtual void goToNpc(std::string_view key) = 0;
  /// Lets the portal to the stages, or to other towns, open when the soldier arrives there, even if he never
  /// left it.
  virtual void armPortal(bool toOtherTowns) = 0;
  /// Puts the soldier where he comes out of the portal to the stages.
  virtual void placeAtPortal() = 0;
  /// Marks the NPCs who have a task to be taken or handed in.
  virtual void showTaskMarks() = 0;
  /// Shakes the whole screen, windows and all.
  virtual void shakeScreen(double seconds, double distance) = 0;

 protected:
  ~TownScene() = default;
};
