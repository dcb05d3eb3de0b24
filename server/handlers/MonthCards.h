// The month cards, numbered from 1: bought with money, each pays diamonds once a day while it runs. It is
// defined beside their handler.
#pragma once

#include "server/Handler.h"

namespace MonthCards {
/// Starts a card that has been paid for, or adds its days to the running one.
void extend(Table& role, int card);
/// Gives the days that a card still runs, today included; 0 when it doesn't run.
int daysLeft(Table& role, int card);
/// Tells whether a card is for sale. A running one is offered again in its last days.
bool canBuy(Table& role, int card);
bool canClaim(Table& role, int card);
/// Pays the day's diamonds, or refuses.
void claim(Visitor& visitor, int card);
}  // namespace MonthCards
