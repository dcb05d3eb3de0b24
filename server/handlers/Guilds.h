// The guilds of a game server; data/server/guilds.json has the rules and the guilds of the passers-by. A
// guild is {id, name, leader, level, exp}. A role's guild stands in the role as "nConsortiaId" (0 or nil:
// none), "nConsortiaRoomId" and "sPlayerGuildName".
#pragma once

#include "server/Handler.h"

namespace Guilds {
const Value& rules(std::string_view topic);

/// Finds a guild of the visitor's game server. Gives null when it has none of that id.
Table* find(Visitor& visitor, const Value& id);
/// Gives the visitor's guild. Refuses when he has none.
Table& own(Visitor& visitor);
/// Gives the visitor's guild if it has the level that this setting names; else null.
Table* ownOfLevel(Visitor& visitor, std::string_view setting);
/// Gives the visitor's guild. Refuses unless it has the level that this setting names.
Table& needLevel(Visitor& visitor, std::string_view setting);

struct Membership {
  int id = 0;  // 0: in no guild
  std::string name = {};
};
/// Gives the guild of a role, or of a rival or passer-by on that game server.
Membership of(const Table& player, int serviceId);
}  // namespace Guilds
