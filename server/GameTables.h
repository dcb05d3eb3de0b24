// The configuration tables that the server hands out, from data/tables.
#pragma once

#include <string>

#include "core/value.h"

namespace Tables {
constexpr int count = 13, skills = 7;
/// Gives the rows of a type of table, counted from 1, in the form in which clients get them.
Ref<Table> rows(int type);
/// Gives when a table was changed last, as "yyyy-MM-dd HH:mm:ss". Clients only ask whether it is another one,
/// so it is made from what the table says.
const std::string& updateTime(int type);
}  // namespace Tables
