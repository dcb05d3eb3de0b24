// What a role owns, and paying with it. Whatever refuses does so before it changes anything.
#pragma once

#include "core/value.h"

/// What something costs. In data it is {"gold": 500, "items": [{"id": 6002, "count": 3}]}.
struct Price {
  explicit Price(const Value& cost, int times = 1);
  Price(int gold) : gold(gold) {}
  int gold;
  Ref<Table> items = table();
};

namespace Bag {
inline Table& of(const Table& role) { return role["bag"].table(); }
inline Table& worn(const Table& role) { return role["worn"].table(); }

/// Gives an item of the bag. Refuses when it isn't there.
Table& item(const Table& role, const Value& playerItemId);
/// Gives the bag's item of a kind. Refuses when there is none.
Table& itemOfKind(const Table& role, const Value& id);
/// Gives an item that is worn or in the bag.
Table& owned(const Table& role, const Value& playerItemId);
/// Gives what is worn in the place where this item would go; null when nothing is.
Table* rivalOf(const Table& role, const Table& item);
/// Gives the gun or mount that is worn; null when there is none.
Table* wornOfType(const Table& role, int type);
/// Gives the place, from 2 on, of a gun of the bag that goes into battle too; 0 for any other.
int carriedAt(const Table& role, const Value& playerItemId);

/// Refuses when the bag has no cells for what the player asks for. Prizes aren't asked for, and always fit.
void checkRoom(const Table& role, const Value& id, int count);

int countOf(const Table& role, const Value& id);
/// Takes so many of an item out of the bag. Gives the item as it was.
Ref<Table> takeOut(Table& role, const Value& playerItemId, int count);
/// Puts an item of the bag on. What was worn in its place goes into the bag; a gun that was carried changes
/// places with the worn one.
void putOn(Table& role, const Value& playerItemId);
void takeOff(Table& role, Table& item);
void carry(Table& role, const Value& playerItemId, int position);
/// Leaves a gun at home, and tells whether it was carried. The guns behind it move up.
bool stopCarrying(Table& role, const Value& playerItemId);

/// Tells whether the bag has all items of a price. Gold doesn't count.
bool hasItems(const Table& role, const Price& price);
void pay(Table& role, const Price& price);
/// Gives the price's items as replies list them: with the "count" that is owned and the "needCount".
Ref<Table> materials(const Table& role, const Price& price);
}  // namespace Bag
