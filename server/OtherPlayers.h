// Whom a player meets: the other roles; the town's passers-by, who keep a little ahead of him; and the
// rivals, who fill ladders, boards and lists and keep their level. Passers-by and rivals have all that a role
// has but an "sAccount". They are made from data and never saved: keep their ids, and don't change them.
#pragma once

#include "server/Handler.h"

class Memory;

namespace OtherPlayers {
/// A role, a rival or a passer-by. Refuses an id that is nobody's.
Ref<Table> byId(Visitor& visitor, const Value& id);
/// A role or a rival; null when the id is neither's. A rival is built when he is first asked for.
Ref<Table> find(const Memory& memory, const Value& id);
/// Whether the id is that of one of the town's passers-by.
bool isPasserBy(const Value& id);
/// The roles of his game server and the passers-by, friends first.
Ref<Table> around(Visitor& visitor);
bool isFriend(Table& role, const Value& id);

/// The ids of a game server's rivals, from the highest level down to level 1.
std::vector<int> rivalsOf(int serviceId);
/// The ids of so many of them, around that level, in the same order.
std::vector<int> rivalsNear(int serviceId, int level, int count);
/// The level of the rival with this id, without building him; 0 when it is no rival's.
int levelOfRival(const Value& id);

/// A game server other than this one, for what is played across servers.
int otherServer(int serviceId);
std::string serverName(int serviceId);

/// How often they help in stages: so many times a day.
int assistsAllowed(const Table& role);
int assistsLeft(Table& role);
void countAssist(Table& role);
}  // namespace OtherPlayers
