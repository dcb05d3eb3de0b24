// The server's time as players read it.
#pragma once

#include <ctime>
#include <string>

#include "platform/device/clock.h"

/// The present moment in a format of strftime: "%H:%M".
inline std::string localTime(const char* format) {
  const std::time_t now = Clock::seconds();
  char text[64];
  return std::string(text, std::strftime(text, sizeof text, format, std::localtime(&now)));
}
