// The battles of stages and mines: a map with monsters of their own.
#pragma once

#include <string_view>

#include "core/value.h"

namespace Levels {
/// The seconds that a battle may take.
constexpr int seconds = 300;
/// Gives what the reply to any start says of the map. `world` is the file that describes the stage; a client
/// that has the map of this time doesn't get it again.
Ref<Table> map(const Table& stage, std::string_view world, const Value& ownTime);
/// Gives the same with the time and the drops of a stage.
Ref<Table> start(const Table& stage, std::string_view world, const Value& ownTime);
}  // namespace Levels
