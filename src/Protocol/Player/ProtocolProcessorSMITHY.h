// The player's gems as the server lists them; they are kept in the record PlayerSmithy.
#pragma once

#include "core/value.h"

namespace ProtocolProcessorSMITHY {
/// Stores the holes of each body slot, and the gems that sit in none.
void parse_SMITHY_GetInlayListOk(const Table& reply);
/// Stores the gems that can be composed, each with the one that it becomes.
void parse_SMITHY_GetGemsListOk(const Table& reply);
}  // namespace ProtocolProcessorSMITHY
