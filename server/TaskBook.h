// A role's tasks. data/server/tasks.json says what there is; the role keeps what it has accepted, heard and
// handed in, and all progress is read from what it has done.
#pragma once

#include <vector>

#include "core/value.h"

class TaskBook {
 public:
  /// Opens a role's tasks. One that has never had any gets those that fit its level and its stage.
  explicit TaskBook(Table& role);

  static std::span<const Value> all();
  /// Finds a task. Gives null for an id that names none.
  static const Table* find(const Value& id);
  /// Gives the task's GlobalDefine::TaskType.
  static int typeOf(const Table& task);

  /// Gives the guide script: an entry for each target. A role that began above level 1 is led to stages and
  /// people without force.
  Ref<Table> scriptOf(const Table& task) const;
  /// Gives the tasks that the role holds: the next one of the main line and of the goals, and all others that
  /// level and predecessor allow.
  std::vector<const Table*> held() const;
  bool holds(const Table& task) const;
  /// Tells whether a task has been handed in; a daily one, today.
  bool isDone(const Table& task) const;
  /// Gives the task's GlobalDefine::TaskStatus for this role.
  int statusOf(const Table& task) const;

  struct Progress {
    int done, wanted;
    bool isMet() const { return done >= wanted; }
  };
  Progress progressOf(const Table& task, const Table& target) const;

  void accept(const Table& task);
  /// Meets the next target of each accepted task, if that is a talk with the NPC of this number.
  void noteTalk(int npc);
  void markDone(const Table& task);

  /// Gives the task that must be held to play this stage; null when there is none or it is done.
  const Table* neededFor(const Value& stageId) const;
  /// Tells whether a feature waits for a task that the role has yet to take on.
  static bool withholds(Table& role, std::string_view feature);

 private:
  void catchUp();
  int countOf(const Table& task, const Table& target) const;
  bool isMet(const Table& task) const;
  Table& marks(std::string_view kind) const;
  Table& doneOnes(const Table& task) const;

  Table& role_;
};
