// What the server tells of the world stands in files of data/. They are read when they are needed, so a
// change shows at the next request.
#pragma once

#include <string>

#include "core/value.h"

namespace DataFiles {
/// Raises when the file is missing or damaged.
Ref<Table> read(std::string_view name);
/// For what is asked at every turn: read once.
const Table& kept(std::string_view name);
/// When it was changed last, as the client compares it with its copy.
std::string updateTimeOf(std::string_view name);
}  // namespace DataFiles

/// The first row of a list in which this member has this value; null when there is none.
Table* rowWhere(const Table& rows, std::string_view member, const Value& value);
