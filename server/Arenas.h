// What the arena and the cross-server arena share. Their numbers stand in data/server/arena.json.
#pragma once

#include "server/Handler.h"

namespace Arenas {
/// Gives the items that a rank is paid: those of the first band that reaches down to it.
const Table& prizeOf(const Value& bands, int rank);
/// Mails the prize of a rank, so many times over, in the name of an arena.
void mailPrize(Table& role, const std::string& arena, int rank, const Table& items, int times = 1);
/// Adds the look in which a player fights to his row of a reply.
Ref<Table> withLooks(Table& player, Ref<Table> row);
}  // namespace Arenas
