// Who is whose friend. Whoever is asked agrees at once, and roles are friends both ways.
#pragma once

#include "server/Handler.h"

namespace Friends {
/// The visitor's friends: roles, passers-by and rivals.
Ref<Table> of(Visitor& visitor);
/// Passers-by and rivals always are.
bool isOnline(PracticeServer& server, const Table& player);
/// Seconds since the player was last seen, exact to the hour; -1 while he is online.
int secondsAway(PracticeServer& server, const Table& player);
}  // namespace Friends
