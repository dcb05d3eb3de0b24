// What the server says of the account, the role that logs in and its pending things.
#pragma once

#include <string_view>

namespace ProtocolProcessorACCOUNT {
/// Opens a feature of the main menu whose event runs. Gives false until the server's settings say how it
/// opens.
bool chkIsOpen(std::string_view feature);
}  // namespace ProtocolProcessorACCOUNT
