// Battles whose start may have been lost. A start costs a try, stamina or a wait. When the connection ends
// before the client has shown that it got the reply, the next login finds the role as it was before: the
// start cost nothing, and can be had again.
#pragma once

#include "core/value.h"
#include "platform/net/messageid.h"

namespace Starts {
Ref<Table> copyOf(const Table& role);
/// Remembers what a start has changed in the role since that copy. `proof` is the request that shows
/// that the battle is being fought; none: any will do.
void note(Table& role, const Table& before, MessageId proof);
/// Is told of each request from the role's client, which may prove that the battle is being fought.
void hear(Table& role, MessageId request);
/// Takes the role's last start back, unless its client has shown that the battle is being fought.
void takeBack(Table& role);
/// Is called when the result of a battle of that mode has come, so that its start holds. When it was taken
/// back, the client got the reply after all, and it is made again.
void restore(Table& role, std::string_view mode);
}  // namespace Starts
