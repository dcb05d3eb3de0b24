// The way into an elite stage. Whether stamina and tries suffice is for its window, and the server, to say.
#pragma once

#include "Records/Record.h"

namespace EliteStart {
/// Takes the server's list of elite stages into the PlayerElite record.
void storeList(Table& reply);
/// A stage of that list; null when it has none of this id.
Record* find(int eliteId);

/// The reply leads into the battle, and counts one of the stage's tries.
void request(int eliteId);
/// The stage that was asked for last; 0 before the first.
int lastId();
}  // namespace EliteStart
