// Red dots of the main menu.
#pragma once

#include <string_view>

namespace GlobalFunc {
/// Sets a red dot and shows it at once.
void chgNew(std::string_view key, bool isNew);
}  // namespace GlobalFunc
