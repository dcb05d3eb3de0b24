// What others need of the shops; it is defined beside their handlers.
#pragma once

#include "server/Handler.h"

namespace Shop {
/// Diamonds buy more gold with each level. Adds that to the message of a new one.
void tellGoldPrices(Table& role, Table& message);
/// Tells the client how many purchases are allowed today. The number rises with the VIP level.
void pushPurchasesLeft(Visitor& visitor);
}  // namespace Shop
