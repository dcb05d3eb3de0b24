// The kinds of items (data/server/items.json) and the items that roles own. An item is told by its id and
// what differs from its kind: {"id": 9002, "count": 1, "level": 3}; one that a role owns has a "playerItemId"
// too.
#pragma once

#include "platform/packet.h"

namespace Items {
/// With everything that its kind says. Raises for an unknown kind.
Ref<Table> whole(const Table& item);
/// Adds the items' parallel lists to a message, under the names that the message has for them.
void addColumns(const MessageFormat& format, const Table& items, Table& fields);
}  // namespace Items
