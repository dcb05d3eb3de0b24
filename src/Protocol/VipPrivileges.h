// The server's description of what each VIP level gives, kept in the player's tree as PlayerVipPrivilegesMax.
#pragma once

#include <optional>
#include <string>

#include "core/value.h"

namespace VipProcess {
/// Stores {m_tVipPrivilegesMaxList}.
void writeVipPrivilageMaxFile(const Ref<Table>& data, const std::string& updateTime);
/// Takes up the copy on the device and gives its update time.
std::optional<std::string> readVipPrivilageMaxFile();
}  // namespace VipProcess
