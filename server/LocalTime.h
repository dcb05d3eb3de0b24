// The server's time as players read it: its days and hours are those of the machine's time zone.
#pragma once

#include <ctime>
#include <string>

#include "core/value.h"
#include "platform/device/clock.h"

constexpr int secondsPerDay = 24 * 60 * 60;

/// Gives the seconds since the midnight that began 1970 in this time zone.
inline int64_t localSeconds() {
  const std::time_t now = Clock::seconds();
  std::tm local;
  return now + localtime_r(&now, &local)->tm_gmtoff;
}
inline int secondOfDay() { return static_cast<int>(localSeconds() % secondsPerDay); }
inline int secondsUntilNextDay() { return secondsPerDay - secondOfDay(); }

/// Gives the seconds from now until a moment of Clock::seconds() that ends a wait. It is 0 for one that is
/// past or nil, and for one that is further off than such a wait lasts: the clock has been set back since,
/// and nobody waits longer for that.
inline int secondsUntil(const Value& moment, double longest) {
  const double left = moment.numberOr(0) - static_cast<double>(Clock::seconds());
  return left > 0 && left <= longest ? static_cast<int>(left) : 0;
}

/// Writes the present moment in a format of strftime: "%H:%M".
inline std::string localTime(const char* format) {
  const std::time_t now = Clock::seconds();
  char text[64];
  return std::string(text, std::strftime(text, sizeof text, format, std::localtime(&now)));
}
