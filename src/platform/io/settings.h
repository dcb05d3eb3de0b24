// Keys, addresses and device answers of this installation: "settings.json" of the package, overridden entry
// by entry by the one in the writable directory. Secrets stand there, never in the code.
#pragma once

#include <string>
#include <string_view>

#include "core/value.h"

namespace Settings {
/// Nil when absent.
const Value& get(std::string_view key);
/// A key without which the program can't run: missing or empty is a script error that names it.
std::string secret(std::string_view key);
void set(std::string_view key, Value value);
void load();
}  // namespace Settings
