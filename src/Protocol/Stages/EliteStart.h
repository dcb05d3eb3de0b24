// The way into an elite stage. Whether stamina and tries suffice is for its window, and the server, to say.
#pragma once

#include "core/value.h"

namespace EliteStart {
/// Takes the server's list of elite stages into the PlayerElite record.
void storeList(Table& reply);

/// The reply leads into the battle.
void request(int eliteId);
/// The last one once more, if there was one.
void again();
}  // namespace EliteStart
