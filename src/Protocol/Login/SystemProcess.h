// The list of local notifications that the server keeps, as this device remembers it.
#pragma once

#include "core/value.h"

namespace SystemProcess {
/// Saves {m_sServerDate, m_tLocalPushList} and puts it into the player's tree.
void writeLocalPushFile(const Ref<Table>& data);
/// Gives the saved list, or nil, and puts it into the player's tree if there is one.
Value readLocalPushFile();
}  // namespace SystemProcess
