// A battle of everything against everything. A seed decides all of it: the walls, who comes with what, what
// the player does, how long each frame takes, and when and how it ends. All kinds are taken from the tables,
// so a new row joins by itself.
#pragma once

#include <functional>

#include "tests/support/world.h"

class Melee : public TestWorld {
 public:
  /// Logs in a player with any guns, skills, effects and pets, and gives a level for him.
  static WorldSetUp draw();
  explicit Melee(WorldSetUp setUp);

  /// For a few seconds, or until it ends by itself.
  void fight();
  /// Brings one of the four ends about. Whether the battle has come to it.
  bool end();
  /// Frames as long as they may be, in which the player does nothing.
  void wait(double seconds);

  std::function<void()> afterFrame = [] {};

 private:
  void step();
  void play();
  void meddle();
  void strikeEnemies();
  bool runsOn() const { return plain().ends.empty(); }

  double pace_, passed_ = 0;
  std::optional<double> stick_;
  bool hasCalled_ = false;
};

/// Any bullet of the table.
int anyBullet();

/// A fight that never returns ends the program, which tells its seed.
void beginSeed(int seed);
