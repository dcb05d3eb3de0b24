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

/// Tells what VIP levels do for a privilege when its tries are used up, and offers a higher level if that
/// helps.
void doShowTip(int privilege);
/// Leads to the VIP page when the player agrees.
void offerVip(const std::string& text);
}  // namespace VipProcess
