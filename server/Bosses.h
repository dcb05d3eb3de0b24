// What the battles against one boss share. data/server/bosses.json says which bosses there are. A boss keeps
// his wounds from battle to battle, whoever fights him. Each role meets him at its own level, so what is kept
// are shares of his life.
#pragma once

#include "server/Handler.h"

class Memory;

class Boss {
 public:
  static constexpr const char* file = "server/bosses.json";
  /// Gives the rows of one kind of boss, a list of the file.
  static const Table& rows(std::string_view kind);
  /// Gives the row of a boss. Refuses an id that names none.
  static Value rowOf(std::string_view kind, const Value& id);

  /// Makes the boss as that role meets him. `keeper` is the table in which his state stays: of a role, a
  /// guild or a game server.
  Boss(const Table& role, Table& keeper, std::string_view kind, const Value& id);

  /// Lets him come anew and unhurt.
  void appear();
  bool hasAppeared() const { return state_.has("day"); }
  bool cameToday() const;
  double full() const;
  double left() const;
  /// These give the name and the armature of his monster.
  Value name() const { return monster()["NpcName"]; }
  Value model() const { return monster()["NpcModel"]; }
  /// These give the damage that he has taken from the role, and its place among that of all roles, from 1; 0
  /// without any.
  double hurtBy(const Table& role) const;
  int rankOf(const Table& role) const;

  /// Begins the role's battle. Gives the boss's attributes but his life, his abilities, his map and the
  /// battle's time.
  Ref<Table> begin(Table& role, const Table& request) const;

  /// What a submission of damage comes to.
  struct Wound {
    enum Status { GoesOn = 1, Settled };
    double hurt;  // in this battle
    Status status;
    int gold;
  };
  /// Counts a submission and, when the battle is over, pays for its damage once. The kill mails
  /// his "killReward" to all who have wounded him. Refuses unless the role has begun this battle.
  Wound wound(Visitor& visitor, const Table& request);

  /// Mails the gold that the role's last battle has earned, as far as it hasn't been paid. Is called when the
  /// client can't be fighting any more; should its last submission still come, that pays the rest.
  static void payAbandoned(Table& role);

  /// Gives the gold that his kill brings the role. A VIP level brings more.
  int killRewardOf(const Table& role) const;

  static constexpr int secondsBetweenSubmissions = 5;

  const Value row;
  const int level;

 private:
  Value monster() const;
  /// Turns a share of his life into hit points at this level. One that isn't 0 gives at least one.
  double pointsOf(const Value& share) const;
  /// Gives the share of his life that each role has taken, by the role's id as a text.
  Table& wounds() const;
  void take(const Table& role, double damage);
  void mailKillReward(const Memory& memory) const;

  Table& state_;
  std::string kind_;
};

/// Registers the handler of a submission. Two during a battle may well be alike; only the last one can come
/// twice.
template <Handler handler>
constexpr ResultHandler endPaidOnce{[](Visitor& visitor, const Table& request) {
  return request["nSubmitType"] == 1 ? handler(visitor, request) : answerResult(visitor, request, handler);
}};
