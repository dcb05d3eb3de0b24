// The guns that the player carries into battles.
#pragma once

#include <optional>
#include <vector>

#include "core/value.h"

class Record;

namespace GlobalFunc {
/// Slot in which the gun is carried, 1 to 3.
std::optional<int> chkGunPos(const Record& item);
/// Item ids by slot; nil for an empty one.
std::vector<Value> getPosGunItemIdList();
/// Copies of the carried guns with their slot as m_nDataIndex.
Ref<Table> getPosGunList();
}  // namespace GlobalFunc
