// What others need of the devil mode; it is defined beside its handlers.
#pragma once

#include "core/value.h"

namespace Devils {
struct Energy {
  int current, maximum, secondsToNext;
};
/// The energy that battles against devils cost. Adds what has come back since the last question.
Energy energy(Table& role);
}  // namespace Devils
