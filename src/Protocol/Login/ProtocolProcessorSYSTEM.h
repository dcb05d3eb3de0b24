// What the server says about the game as a whole: its settings, its tables, notices and heartbeats.
#pragma once

#include "core/value.h"

namespace ProtocolProcessorSYSTEM {
void parse_SYSTEM_GetIslandStateOk(const Table& settings);
void parse_SYSTEM_GetResourceOk(const Table& reply);
void parse_SYSTEM_ShowMessageOk(const Table& notice);
void parse_SYSTEM_GetMachineScreenFixOk(const Table& reply);
void parse_SYSTEM_SendMaintenance(const Table& notice);
}  // namespace ProtocolProcessorSYSTEM
