// JSON text to values and back. Arrays count from 1; "7" and 7 stay apart as keys.
#pragma once

#include <string>
#include <string_view>

#include "core/value.h"

/// Reads a JSON text. A malformed one is a script error.
Value parseJson(std::string_view text);
/// Reads a JSON text. A malformed one gives nil.
Value tryParseJson(std::string_view text);
/// Writes a value as JSON. Members keep the order in which they were set. A table whose entries are 1 to n is
/// an array.
std::string toJson(const Value& value);
