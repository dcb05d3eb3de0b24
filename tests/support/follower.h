// A player who does what the game tells him: he taps the task button and what the guide points at, hears the
// talks out, and closes what else comes up. His battles are won by force.
//
//   Follower player(1);
//   ASSERT_TRUE(player.playUntil([&] { return player.hasDone(103); })) << player.state();
#pragma once

#include <set>

#include "tests/support/finger.h"

class Follower : public Finger {
 public:
  using Finger::Finger;
  virtual ~Follower() = default;

  /// Follows the main line until the condition holds. Gives false when it doesn't after so many moves.
  bool playUntil(const std::function<bool()>& holds, int mostMoves = 300);
  /// Taps what the guide points at until the running chain of steps is over. Gives false when he gave up on a
  /// step.
  bool followSteps();
  /// Tells whether the server has taken this task.
  bool hasDone(int taskId);

  /// The steps in which he has tapped what was pointed at.
  std::set<std::string> tappedSteps;

 protected:
  static Window* topWindow();
  virtual void moveInBattle();
  /// Makes the next move while no window is open and the soldier stands still.
  virtual void moveInTown();
  virtual void answerWindow(Window& window);
  virtual void close(Window& window) { window.onClose(); }

 private:
  void move();
  bool tapPointedAt();
  void tapBeside(std::string_view mark);
};
