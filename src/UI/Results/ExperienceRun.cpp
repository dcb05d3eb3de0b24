#include "UI/Results/ExperienceRun.h"

#include "core/whole.h"

ExperienceRun::ExperienceRun(const Table& result, int steps)
    : level(result["nPlayerLevel"].integerOr(0)),
      value(result["nCurExp"].integerOr(0)),
      needed(result["nUpgradeExp"].integerOr(0)),
      nextNeeded_(result["nNextUpgradeExp"].integerOr(0)) {
  const double gain = std::max(0.0, result["nExpBonus"].numberOr(0) + result["nExpVipAdd"].numberOr(0));
  step_ = gain > 50 ? wholeOf((gain + steps - 1) / steps, 1) : 1;
  goal_ = wholeOf(value + gain);
  crosses_ = needed > 0 && goal_ >= needed;
}

void ExperienceRun::tick() {
  if (waits_ > 0) {
    --waits_;
    return;
  }
  if (std::exchange(isFull_, false)) {  // only one new level shows; more of them fill its bar
    goal_ = std::min(goal_ - needed, nextNeeded_);
    value = 0;
    needed = nextNeeded_;
    crosses_ = false;
    isTold = true;
  }
  const int end = crosses_ ? needed : goal_;
  const bool wasThere = value >= end;
  value = end - value > step_ ? value + step_ : end;
  if (value < end) return;
  if (crosses_) {
    ++level;
    isFull_ = true;
  } else if (wasThere || isTold) {
    isTold = isOver = true;
  }
}
