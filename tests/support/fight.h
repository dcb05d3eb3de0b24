// The whole game, played into a battle and to one of its ends.
#pragma once

#include <gtest/gtest.h>

#include "tests/support/play.h"

enum class End { Won, Dead, TimeOut, Quit };

/// What Fight::awaitResult gives.
namespace Outcomes {
constexpr const char *typed = "WndBattleResultCharType", *stars = "WndBattleResultStarType",
                     *failed = "WndBattleFailed", *arena = "WndArenaResult", *town = "town";
}

/// A game that starts in the town and can be led into any battle. A script error fails the test.
class Fight : public Play {
 public:
  explicit Fight(int level = 1);
  /// Starts with a role that `prepare` makes ready before it logs in.
  explicit Fight(const std::function<void(Table& role)>& prepare);
  /// Gives what the server knows of the player.
  Table& role() { return *server.memory().roleByName(player, 1); }

  /// These lead into a battle: by "Enter:<name>", into a stage, or into the one on its way. They tell whether
  /// its clock runs.
  bool enter(const std::string& name);
  bool enterStage(int stageId);
  bool awaitBattle();
  bool isInBattle() const;

  /// Lets the automatic battle fight until it has ended.
  void fight(double atMost = 600);
  /// Brings that end about by force, and runs up to it.
  void end(End how);
  /// Waits for the result window and gives its class, or "town" when the player is back there; "" when
  /// neither comes.
  std::string awaitResult();
  /// Returns to the town by the result window's button.
  bool backToTown();
  /// Gives the requests of that kind which the server has got, without submissions during a battle.
  std::vector<Ref<Table>> settlements(MessageId request);

 private:
  static std::string resultWindow();
};
