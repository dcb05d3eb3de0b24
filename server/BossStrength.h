// How strong a boss is at a level. His row in the data gives multiples of that level's properties, and as
// "hit" the share of its life that a plain hit takes from a role that has played up to there.
#pragma once

#include "core/value.h"

namespace BossStrength {
/// Gives a boss's "defense" or "hp" at a level.
double value(const Value& row, std::string_view name, int level);
/// Gives what the replies to all starts say of a boss, but for his life.
Ref<Table> forBattle(const Value& row, int level);
}  // namespace BossStrength
