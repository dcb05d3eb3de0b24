// What the server tells of the world stands in files of data/. They are read when they are needed, so a
// change shows at the next request.
#pragma once

#include <string>

#include "core/value.h"

namespace DataFiles {
/// Reads a file. Raises when it is missing or damaged.
Ref<Table> read(std::string_view name);
/// Gives a file that is read only once, for what is asked at every turn.
const Table& kept(std::string_view name);
/// Gives a time that stands for this content. Clients only ask whether what they keep is of another one.
std::string timeFrom(std::string_view content);
}  // namespace DataFiles

/// Finds the first row of a list in which this member has this value. Gives null when there is none.
Table* rowWhere(const Table& rows, std::string_view member, const Value& value);
