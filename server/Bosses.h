// What the battles against one boss share. data/server/bosses.json says which bosses there are. A boss keeps
// his wounds from battle to battle, whoever fights him.
#pragma once

#include "server/Handler.h"

class Boss {
 public:
  static constexpr const char* file = "server/bosses.json";
  /// The rows of one kind of boss: a list of the file.
  static Ref<Table> rows(std::string_view kind);
  /// Refuses an id that names none.
  static Value rowOf(std::string_view kind, const Value& id);

  /// `keeper` is the table in which his state stays: of a role, a guild or a game server.
  Boss(Table& keeper, std::string_view kind, const Value& id);

  /// Lets him come anew and unhurt, at that level.
  void appear(const Value& level);
  bool hasAppeared() const { return state.has("level"); }
  bool cameToday() const;
  double full() const;
  double left() const { return state["left"].numberOr(0); }
  /// The name and the armature of his monster.
  Value name() const { return monster()["NpcName"]; }
  Value model() const { return monster()["NpcModel"]; }
  /// The damage that he has taken from each role, by the role's id as a text.
  Table& wounds() const;

  /// Begins the role's battle. Gives the boss's attributes but his life, his abilities, his map and the
  /// battle's time.
  Ref<Table> begin(Table& role, const Table& request) const;

  /// What a submission of damage comes to.
  struct Wound {
    enum Status { GoesOn = 1, Settled };
    double hurt;  // in this battle
    Status status;
    int gold;
    bool hasKilled;  // with this submission
  };
  /// Counts a submission and, when the battle is over, pays for its damage once. Refuses unless the role has
  /// begun this battle.
  Wound wound(Visitor& visitor, const Table& request);
  /// Pays his "killReward" to each role that has wounded him.
  void payKill(Visitor& killer) const;

  static constexpr int secondsBetweenSubmissions = 5;
  /// For how long today's bosses stay.
  static int secondsUntilNextDay();

  const Value row;
  Table& state;

 private:
  Value monster() const;

  std::string kind_;
};

/// Registers the handler of a submission. Two during a battle may well be alike; only the last one can come
/// twice.
template <Handler handler>
Ref<Table> endPaidOnce(Visitor& visitor, const Table& request) {
  return request["nSubmitType"] == 1 ? handler(visitor, request) : paidOnce<handler>(visitor, request);
}
