// Whom a player meets: the other roles; the town's passers-by, who keep a little ahead of him; and the
// rivals, who fill ladders, boards and lists and keep their level. Passers-by and rivals have all that a role
// has but an "sAccount". They are made from data and never saved: keep their ids, and don't change them.
#pragma once

#include "server/Handler.h"

class Memory;

namespace OtherPlayers {
/// Finds a role, a rival or a passer-by. Refuses an id that is nobody's.
Ref<Table> byId(Visitor& visitor, const Value& id);
/// Finds a role or a rival. Gives null when the id is neither's. A rival is built when he is first asked for.
Ref<Table> find(const Memory& memory, const Value& id);
/// Tells whether the id is that of one of the town's passers-by.
bool isPasserBy(const Value& id);
/// Gives the roles of the visitor's game server and the passers-by, friends first.
Ref<Table> around(Visitor& visitor);
bool isFriend(Table& role, const Value& id);

/// Gives the ids of a game server's rivals, from the highest level down to level 1.
std::vector<int> rivalsOf(int serviceId);
/// Gives the ids of so many rivals around a level, in the same order.
std::vector<int> rivalsNear(int serviceId, int level, int count);
/// Gives the level of the rival with this id, without building him; 0 when it is no rival's.
int levelOfRival(const Value& id);

/// Gives a game server other than this one, for what is played across servers.
int otherServer(int serviceId);
std::string serverName(int serviceId);

/// These count how often others help the role in stages: so many times a day.
int assistsAllowed(const Table& role);
int assistsLeft(Table& role);
void countAssist(Table& role);
}  // namespace OtherPlayers
