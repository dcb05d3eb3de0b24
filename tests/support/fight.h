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

/// Starts in the town. A script error fails the test.
class Fight : public Play {
 public:
  explicit Fight(int level = 1);
  /// With a role that is made ready before it logs in.
  explicit Fight(const std::function<void(Table& role)>& prepare);
  /// What the server knows of the player.
  Table& role() { return *server.memory().roleByName(player, 1); }

  /// By "Enter:<name>". Each of these says whether the battle's clock runs.
  bool enter(const std::string& name);
  bool enterStage(int stageId);
  bool awaitBattle();
  bool isInBattle() const;

  /// Lets the automatic battle fight until it has ended.
  void fight(double atMost = 600);
  /// Brings that end about by force, and runs up to it.
  void end(End how);
  /// The class of the result window once it shows, "town" when the player is back there; else empty.
  std::string awaitResult();
  /// By the result window's button.
  bool backToTown();
  /// The requests of that kind which the server has got, without submissions during a battle.
  std::vector<Ref<Table>> settlements(MessageId request);

 private:
  static std::string resultWindow();
};
