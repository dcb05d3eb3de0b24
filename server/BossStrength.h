// How strong a boss is at a level. His row in the data gives multiples of that level's properties.
#pragma once

#include "core/value.h"

namespace BossStrength {
/// Of "attack", "defense" or "hp".
double value(const Value& row, std::string_view name, int level);
/// What the replies to all starts say of him, but for his life.
Ref<Table> forBattle(const Value& row, int level);
}  // namespace BossStrength
