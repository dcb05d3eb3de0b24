// Keys, addresses and device answers of this installation: "settings.json" of the package, overridden entry
// by entry by the one in the writable directory. Secrets stand there, never in the code.
#pragma once

#include <string>
#include <string_view>

#include "core/value.h"

namespace Settings {
/// Gives a setting, or nil when there is none.
const Value& get(std::string_view key);
/// Gives a setting without which the program can't run. A missing or empty one is a script error that names
/// it.
std::string secret(std::string_view key);
/// Changes a setting for this run.
void set(std::string_view key, Value value);
/// Reads the files again.
void load();
}  // namespace Settings
