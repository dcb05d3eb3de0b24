// Plays in place of a player who isn't there: through a new role's first minutes, from the town to a stage,
// and through it by the automatic battle.
#pragma once

#include <string>

#include "app/beginner.h"

class GameSceneBase;
struct Options;

class Autopilot {
 public:
  explicit Autopilot(const Options& options);
  /// Does the next step, and prints each place that it comes to. It is called after each frame, and gives
  /// true once it is at the wanted place.
  bool step();
  /// Tells whether the place moves on by itself, so that a picture of it can't wait.
  bool isFleeting() const { return place_ == "battle" || place_ == "firstbattle"; }
  /// Tells whether it has asked for the battle of the wanted mode.
  bool hasEnteredMode() const { return entered_; }

 private:
  void playFirstMinutes(const GameSceneBase& scene);
  void leaveTown();
  void awaitCompany();
  void fight();
  void reach(const std::string& place, const std::string& remark = {});

  const Options& options_;
  std::string scene_, place_;
  bool arrived_ = false, entered_ = false, hasMet_ = false;
  Beginner beginner_;
  bool isNew_ = false;  // in the first battle, or being introduced to the town
  int framesHere_ = 0;
};
