// Modules that the game loads by their path. They are compiled in; nothing is run from files.
#pragma once

#include <string_view>

#include "core/callback.h"

namespace HXResourceManager {
/// Registers what loading that module does.
void addModule(std::string_view path, Callback load);
/// False, with a line in the log, for an unknown module.
bool executeScpFile(std::string_view path);
}  // namespace HXResourceManager
