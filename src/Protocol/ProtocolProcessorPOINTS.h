// Messages of the server about chapters and stages.
#pragma once

#include "core/value.h"

namespace ProtocolProcessorPOINTS {
void regAll();
void unregAll();

/// The map of a town, which is then entered.
void parse_POINTS_GetChapterInfoOk(const Table& reply);
}  // namespace ProtocolProcessorPOINTS
