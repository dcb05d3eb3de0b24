// The kinds of items (data/server/items.json) and the items that roles own. An item is told by its id and
// what differs from its kind: {"id": 9002, "count": 1, "level": 3}; one that a role owns has a "playerItemId"
// too.
#pragma once

#include "platform/net/packet.h"

namespace Items {
const Table& kinds();
/// Gives an item with everything that its kind says, and as strong as it has been forged. Raises for an
/// unknown kind.
Ref<Table> whole(const Table& item);
Ref<Table> ofKind(const Value& id, int count = 1);
/// Tells whether the game has an item of this id.
bool isKnown(const Value& id);
/// Tells whether the smithy works on an item, as on guns and equipment. The item must be whole.
bool isGear(const Table& item);
/// Tells whether an item can be worn: gear, outfits and mounts. Each piece takes a cell of the bag.
bool isWearable(const Table& item);

/// Writes a list of {id, count} as "改装零件×5、金币×200".
std::string inWords(const Table& items);

/// Adds the items' parallel lists to a message, under the names that the message has for them; with a prefix
/// those that bear it: "Target" for "vnTargetItemId".
void addColumns(const MessageFormat& format, std::string_view prefix, const Table& items, Table& fields);
/// Adds one item to a message that has single fields for it.
void addFields(const MessageFormat& format, std::string_view prefix, const Table& item, Table& fields);
}  // namespace Items
