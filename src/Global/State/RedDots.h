// Red dots of the main menu.
#pragma once

#include <string_view>

namespace GlobalFunc {
/// Sets a red dot and shows it at once.
void chgNew(std::string_view key, bool isNew);
/// An arena try is left, but must wait: its dot comes back with the end of the cool-down.
void awaitArena();
}  // namespace GlobalFunc
