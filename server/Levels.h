// The battles of stages and mines: a map with monsters of their own.
#pragma once

#include "core/value.h"

namespace Levels {
/// The seconds that a battle may take.
constexpr int seconds = 300;
/// Gives what the reply to any start says of the map. A client that has the map of this time doesn't get it
/// again.
Ref<Table> map(const Table& stage, const Value& ownTime);
/// Gives the same with the time and the drops of a stage.
Ref<Table> start(const Table& stage, const Value& ownTime);
}  // namespace Levels
