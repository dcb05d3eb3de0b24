// What others need of the shops; it is defined beside their handlers.
#pragma once

#include "core/value.h"

namespace Shop {
/// Diamonds buy more gold with each level. Adds that to the message of a new one.
void tellGoldPrices(Table& role, Table& message);
}  // namespace Shop
