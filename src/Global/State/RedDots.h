// Red dots of the main menu.
#pragma once

#include <string_view>

namespace GlobalFunc {
/// Sets a red dot and shows it at once.
void chgNew(std::string_view key, bool isNew);
/// Lets the arena's dot come back at the end of the cool-down, when tries are left.
void awaitArena();
}  // namespace GlobalFunc
