// Who is whose friend. Whoever is asked agrees at once, and roles are friends both ways.
#pragma once

#include "server/Handler.h"

namespace Friends {
/// Gives the visitor's friends: roles, passers-by and rivals.
Ref<Table> of(Visitor& visitor);
/// Tells whether a player is online. Passers-by and rivals always are.
bool isOnline(PracticeServer& server, const Table& player);
/// Gives the seconds since the player was last seen, exact to the hour; -1 while he is online.
int secondsAway(PracticeServer& server, const Table& player);
}  // namespace Friends
