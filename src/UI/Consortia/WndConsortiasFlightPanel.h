// The positions of a guild's war against the war boss.
#pragma once

#include <string>

#include "core/value.h"

namespace WndConsortiasFlightPanel {
/// The bonus of a position, for a line of text. The value is in percent.
std::string getEffectStringByTypeAndValue(int type, const Value& value);
}  // namespace WndConsortiasFlightPanel
