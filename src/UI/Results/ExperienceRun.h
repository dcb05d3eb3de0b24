// The experience of a battle as it runs up a bar, tick by tick, and on into the next level.
#pragma once

#include "core/value.h"

class ExperienceRun {
 public:
  /// Takes {nCurExp, nUpgradeExp, nNextUpgradeExp, nPlayerLevel} as they were before, and {nExpBonus,
  /// nExpVipAdd}. A gain above 50 takes so many steps, a smaller one a step for each point.
  explicit ExperienceRun(const Table& result, int steps = 4);
  void tick();
  /// Gives how full the bar is. That of the highest level, which needs nothing more, is full.
  double percentage() const { return needed > 0 ? 100.0 * value / needed : 100; }

  // What the bar shows.
  int level, value, needed;
  bool isTold = false;  // the player has seen enough for pop-ups to follow
  bool isOver = false;

 private:
  int step_, goal_, nextNeeded_;
  bool crosses_, isFull_ = false;
  int waits_ = 20;  // ticks before it moves
};
