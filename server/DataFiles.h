// What the server tells of the world stands in files of data/. They are read when they are needed, so a
// change shows at the next request.
#pragma once

#include <string>

#include "core/value.h"

namespace DataFiles {
/// Raises when the file is missing or damaged.
Ref<Table> read(std::string_view name);
/// When it was changed last, as the client compares it with its copy.
std::string updateTimeOf(std::string_view name);
}  // namespace DataFiles
