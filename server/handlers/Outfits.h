// What other features ask of outfits; see handlers/Outfits.cpp.
#pragma once

#include "core/value.h"

namespace Outfits {
/// Tells whether the role has an outfit, or has earned one, that it has yet to activate.
bool canActivateAny(Table& role);
}  // namespace Outfits
