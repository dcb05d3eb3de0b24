// All time comes from here. The program runs on the system's clocks; tests and fast headless runs switch to a
// manual clock that only advance() moves.
#pragma once

#include <cstdint>

struct TimeOfDay {
  int64_t seconds;
  int microseconds;
};

namespace Clock {
/// Whole seconds since the epoch.
int64_t seconds();
TimeOfDay timeOfDay();
/// Seconds with a fraction; every read gives more than the last, so two events always differ.
double processor();
/// Seconds since the epoch as the device had them at the start; goes on evenly when its clock is set.
double steady();
/// Microseconds, for measuring.
int64_t ticks();

/// From now on time stands still but for advance().
void setManual(double secondsSinceEpoch);
bool isManual();
void advance(double seconds);
/// Moves the date as a player does who sets the clock of his device; what measures time stays.
void shiftDate(double seconds);
}  // namespace Clock
