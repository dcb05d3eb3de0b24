// What a saved role owns and the game doesn't know: an update has taken it out of the data, or the role was
// saved by a newer version.
#pragma once

#include "core/value.h"

namespace Unknown {
/// Sets aside what the game doesn't know, and gives back what it has come to know again. Nothing else may
/// read the role before.
void setAside(Table& role);
}  // namespace Unknown
