// The day's two boards of damage dealt to devils. Rivals fill them; the day's end pays by place.
#pragma once

#include "server/Handler.h"

namespace DevilBoards {
constexpr const char* file = "server/devils.json";

/// Counts the damage that the role has just dealt, and its sum in this fight.
void noteDamage(Visitor& visitor, double more, double inThisFight);
/// Adds the role's own damage and places to the list of its devils.
void addStanding(Visitor& visitor, Table& reply);
}  // namespace DevilBoards
