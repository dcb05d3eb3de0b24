// What pets can do in battle, as the server sends it.
#pragma once

#include "core/value.h"

namespace ProtocolProcessorPET {
/// Stores the pets of the player himself, or of one whom he is going to fight.
void parse_PET_GetPetSkillAttributeOk(const Table& reply);
}  // namespace ProtocolProcessorPET
