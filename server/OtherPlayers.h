// Whom a player meets: the other roles, and the town's passers-by, who are made up and keep a little ahead of
// him.
#pragma once

#include "server/Handler.h"

namespace OtherPlayers {
/// Refuses an id that is nobody's.
Ref<Table> byId(Visitor& visitor, const Value& id);
/// Those of his game server, friends first.
Ref<Table> around(Visitor& visitor);
bool isFriend(Table& role, const Value& id);

/// How often they help in stages: so many times a day.
int assistsAllowed(const Table& role);
int assistsLeft(Table& role);
void countAssist(Table& role);
}  // namespace OtherPlayers
