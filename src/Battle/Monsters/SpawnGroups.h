// The groups of monsters that a battle's spawn points bring: which there are, which have come, and which
// comes next.
#pragma once

#include <map>
#include <optional>
#include <set>

#include "platform/ui/units.h"

struct SpawnGroup {
  Point centre;  // of the box in which its monsters come
  Point position;
  bool bMainConjure = false;
  bool startsAtOnce = false;  // a main one without conditions
};

class SpawnGroups {
 public:
  /// Registers a group by its spawn point, or replaces it when the server has changed the point.
  void add(int id, const SpawnGroup& group) { all_.insert_or_assign(id, group); }
  /// Records that a main group begins to come.
  void begin(int id) { current_ = id; }
  /// Records that all monsters of a group have come.
  void finish(int id) { finished_.insert(id); }
  /// Moves on to the next main group once the current one has come, and gives it; null when there is none.
  const SpawnGroup* advance();

  const std::map<int, SpawnGroup>& all() const { return all_; }
  const std::set<int>& finished() const { return finished_; }
  bool hasFinished(int id) const { return finished_.contains(id); }
  /// Counts the groups that haven't finished.
  int unfinished() const;
  int current() const { return current_; }
  bool isLastMain(int id) const;

  // These give the places at which the automatic battle looks for monsters.
  std::optional<Point> randomPlace() const;
  /// Gives the place of the first group from the current one on that hasn't finished, and that isn't where
  /// the soldier stands.
  std::optional<Point> nextPlace(Point here) const;

 private:
  std::map<int, SpawnGroup> all_;
  std::set<int> finished_;
  int current_ = 1;
};
