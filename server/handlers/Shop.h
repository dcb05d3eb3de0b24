// What others need of the shops; it is defined beside their handlers.
#pragma once

#include "server/Handler.h"

namespace Shop {
/// Adds to the message of a new level what diamonds now buy: with each level they buy more gold.
void tellGoldPrices(Table& role, Table& message);
/// Tells the client how many purchases are allowed today. The number rises with the VIP level.
void pushPurchasesLeft(Visitor& visitor);
}  // namespace Shop
