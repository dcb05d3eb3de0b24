// What others need of the devil mode; it is defined beside its handlers.
#pragma once

#include "core/value.h"

namespace Devils {
struct Energy {
  int current, maximum, secondsToNext;
};
/// Gives the energy that battles against devils cost. It adds what has come back since the last question.
Energy energy(Table& role);
}  // namespace Devils
