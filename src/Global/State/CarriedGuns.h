// The guns that the player carries into battles.
#pragma once

#include <optional>
#include <vector>

#include "core/value.h"

class Record;

namespace GlobalFunc {
/// Gives the slot in which a gun is carried, 1 to 3; none when it isn't carried. Only tests call this so far.
std::optional<int> chkGunPos(const Record& item);
/// Tells whether a gun of this item id goes into battle beside the worn one.
bool isCarriedBeside(const Value& itemId);
/// Gives the item ids of the carried guns by slot; nil for an empty one.
std::vector<Value> getPosGunItemIdList();
/// Gives copies of the carried guns with their slot as m_nDataIndex. Only tests call this so far.
Ref<Table> getPosGunList();
}  // namespace GlobalFunc
