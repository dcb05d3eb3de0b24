// What all duels share. Anybody whom a role knows of may be challenged; data/server/duels.json has the maps.
#pragma once

#include "server/Handler.h"

namespace Duels {
/// Gives the map and the opponent whom the request names. The id is what is fought for. `pay` is called once
/// the opponent is known, and may refuse.
Ref<Table> begin(Visitor& visitor, std::string_view kind, const Table& request, const Value& id = nil,
                 const std::function<void()>& pay = {});

/// Gives the look codes with which a player enters a duel.
Value looksOf(Table& player);

struct Outcome {
  bool won;
  Value loserId;
};
/// Takes the result of a duel. Refuses unless that duel was begun.
Outcome finish(Visitor& visitor, std::string_view kind, const Table& request, const Value& id = nil);
}  // namespace Duels
