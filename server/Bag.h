// What a role owns, and paying with it. Whatever refuses does so before it changes anything.
#pragma once

#include "core/value.h"

/// In data: {"gold": 500, "items": [{"id": 6002, "count": 3}]}.
struct Price {
  explicit Price(const Value& cost, int times = 1);
  Price(int gold) : gold(gold) {}
  int gold;
  Ref<Table> items = table();
};

namespace Bag {
inline Table& of(const Table& role) { return role["bag"].table(); }
inline Table& worn(const Table& role) { return role["worn"].table(); }

/// An item of the bag; refused when there is none.
Table& item(const Table& role, const Value& playerItemId);
/// Gives the bag's item of a kind; refused when there is none.
Table& itemOfKind(const Table& role, const Value& id);
/// Gives an item that is worn or in the bag.
Table& owned(const Table& role, const Value& playerItemId);
/// What is worn in the place where this item would go; null when nothing is.
Table* rivalOf(const Table& role, const Table& item);
/// The gun or mount that is worn; null when there is none.
Table* wornOfType(const Table& role, int type);
/// 2 or 3 for a gun of the bag that goes into battle too; else 0.
int carriedAt(const Table& role, const Value& playerItemId);

/// Refuses what the player asks for when there are no cells for it. Prizes aren't asked for, and always fit.
void checkRoom(const Table& role, const Value& id, int count);

int countOf(const Table& role, const Value& id);
/// Takes so many out; gives the item as it was.
Ref<Table> takeOut(Table& role, const Value& playerItemId, int count);
/// From the bag onto the role; its rival goes the other way.
void putOn(Table& role, const Value& playerItemId);
void takeOff(Table& role, Table& item);
void carry(Table& role, const Value& playerItemId, int position);
/// Whether it was carried. The gun behind it moves up.
bool stopCarrying(Table& role, const Value& playerItemId);

void pay(Table& role, const Price& price);
/// The price's items as replies list them: with the "count" that is owned and the "needCount".
Ref<Table> materials(const Table& role, const Price& price);
}  // namespace Bag
