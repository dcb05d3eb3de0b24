// The guns that the player carries into battles.
#pragma once

#include <optional>
#include <vector>

#include "core/value.h"

class Record;

/// The worn gun in slot 1, and two beside it. "GunMulti1" opens slot 2, and so on.
constexpr int mostCarriedGuns = 3;

namespace GlobalFunc {
/// Gives the slot in which a gun is carried; none when it isn't carried. Only tests call this so far.
std::optional<int> chkGunPos(const Record& item);
/// Counts the guns just like this one that go into battle beside the worn one. The server tells their kind
/// and attributes, not which guns of the bag they are.
int countCarriedBeside(const Record& gun);
/// Gives the item ids of the carried guns by slot; nil for an empty one.
std::vector<Value> getPosGunItemIdList();
/// Gives copies of the carried guns with their slot as m_nDataIndex. Only tests call this so far.
Ref<Table> getPosGunList();
}  // namespace GlobalFunc
