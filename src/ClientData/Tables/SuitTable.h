// The server's table of equipment suits: which parts belong together, and what wearing them does.
#pragma once

#include <optional>
#include <string>

#include "core/value.h"

namespace PlayerProcess {
/// Puts the server's table in the place of GlobalData.m_tEquipSuitList and of the copy on the device. A
/// damaged one raises and changes nothing.
void updateSuitInfo(const Value& rows, const std::string& updateTime);
/// Takes up the copy on the device and gives its update time. Without a copy there are no suits.
std::optional<std::string> _readEquipSuitListFile();
}  // namespace PlayerProcess
