// What the challenge hub tells of the limits mode; it is defined beside that mode's handlers.
#pragma once

#include "core/value.h"

namespace Limits {
int triesLeft(Table& role);
/// Each kind of item that its challenges give, as {id}.
Ref<Table> drops();
}  // namespace Limits
