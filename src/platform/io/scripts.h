// Modules that the game loads by their path. They are compiled in; nothing is run from files.
#pragma once

#include <string_view>

#include "core/callback.h"

namespace HXResourceManager {
/// Sets what loading a module does. Only tests call this.
void addModule(std::string_view path, Callback load);
/// Loads a module. An unknown one gives false and a line in the log.
bool executeScpFile(std::string_view path);
}  // namespace HXResourceManager
