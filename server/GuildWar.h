// The bosses of data/server/bosses.json, and the bonus positions that some of them guard.
#pragma once

#include "server/Handler.h"

namespace GuildWar {
constexpr const char* file = "server/bosses.json";
/// Of the list "guild", "war", "guards" or "devils". Refuses an id that names none.
Value boss(std::string_view kind, const Value& id);
/// What the reply to a battle for a position says, against its guard or its holder.
Ref<Table> settlePosition(const Value& id, bool won);
}  // namespace GuildWar
