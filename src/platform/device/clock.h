// All time comes from here. The program runs on the system's clocks; tests and fast headless runs switch to a
// manual clock that only advance() moves.
#pragma once

#include <cstdint>

struct TimeOfDay {
  int64_t seconds;
  int microseconds;
};

namespace Clock {
/// Gives whole seconds since the epoch.
int64_t seconds();
TimeOfDay timeOfDay();
/// Gives seconds with a fraction. Every read gives more than the last, so two events always differ.
double processor();
/// Gives seconds since the epoch that go on evenly when the player sets the device's clock.
double steady();
/// Microseconds, for measuring.
int64_t ticks();

/// Sets the time. From now on only advance() moves it.
void setManual(double secondsSinceEpoch);
void advance(double seconds);
/// Moves the date as a player does who sets the clock of his device. steady() and the other measures of time
/// don't notice. Only tests call this.
void shiftDate(double seconds);
}  // namespace Clock
