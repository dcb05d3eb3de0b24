// What the challenge hub tells of the limits mode; it is defined beside that mode's handlers.
#pragma once

#include "core/value.h"

namespace Limits {
int triesLeft(Table& role);
/// Gives each kind of item that the mode's challenges give, as {id}.
Ref<Table> drops();
}  // namespace Limits
