// The player's own skills, as the server sends them.
#pragma once

#include "core/value.h"

namespace ProtocolProcessorSKILL {
void parse_SKILL_GetSkillAttributeOk(const Table& reply);
void parse_SKILL_CheckSkillStatusOk(const Table& reply);
}  // namespace ProtocolProcessorSKILL
