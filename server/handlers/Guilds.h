// The guilds of a game server; data/server/guilds.json has the rules and the guilds of the passers-by. A
// guild is {id, name, leader, level, exp}. A role's guild stands in the role as "nConsortiaId" (0 or nil:
// none), "nConsortiaRoomId" and "sPlayerGuildName".
#pragma once

#include "server/Handler.h"

namespace Guilds {
const Value& rules(std::string_view topic);

/// Null when the visitor's game server has none of that id.
Table* find(Visitor& visitor, const Value& id);
/// The visitor's own. Refuses when he has none.
Table& own(Visitor& visitor);
/// The visitor's own if it has the level that this setting names; else null.
Table* ownOfLevel(Visitor& visitor, std::string_view setting);
/// The same, but it refuses.
Table& needLevel(Visitor& visitor, std::string_view setting);

struct Membership {
  int id = 0;  // 0: in no guild
  std::string name = {};
};
/// The guild of a role, or of a rival or passer-by on that game server.
Membership of(const Table& player, int serviceId);
}  // namespace Guilds
