// The list of local notifications that the server keeps, as this device remembers it.
#pragma once

#include "core/value.h"

namespace SystemProcess {
/// Saves {m_sServerDate, m_tLocalPushList} and puts it into the player's tree.
void writeLocalPushFile(const Ref<Table>& data);
/// The saved list, or nil. A player's tree takes it up.
Value readLocalPushFile();
}  // namespace SystemProcess
