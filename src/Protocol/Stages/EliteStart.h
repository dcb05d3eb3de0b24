// The way into an elite stage. Whether stamina and tries suffice is for its window, and the server, to say.
#pragma once

#include "Records/Record.h"

namespace EliteStart {
/// Takes the server's list of elite stages into the PlayerElite record.
void storeList(Table& reply);
/// Finds a stage of the PlayerElite record. Gives null when there is none of this id.
Record* find(int eliteId);

/// Asks for a stage. The reply leads into the battle, and counts one of the stage's tries.
void request(int eliteId);
/// Gives the stage that was asked for last; 0 before the first.
int lastId();
}  // namespace EliteStart
