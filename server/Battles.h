// What the handlers of all battles share. A role remembers the battle that it has begun: only that one pays.
#pragma once

#include "server/Handler.h"

namespace Battles {
/// Notes in the role that it begins a battle. Gives the note {mode, id}, to which a handler may add.
Table& begin(Table& role, std::string_view mode, const Value& id);
bool hasBegun(const Table& role, std::string_view mode);
/// Takes the note of the begun battle away and gives it. Refuses unless it is of this mode, and of this id if
/// there is one.
Value finish(Table& role, std::string_view mode, const Value& id = nil);
/// Finishes a battle as above, and counts the victory among the role's deeds.
Value win(Table& role, std::string_view mode, const Value& id = nil);

/// Gives the entry of a file's list that a request names by its place, from 0, and by its "nPointsId"; or
/// refuses.
Ref<Table> numbered(std::string_view file, std::string_view list, const Value& place, const Table& request);

/// Counts what is left today of the tries that a mode, or the stage of that id, has in a day.
int triesLeft(Table& role, const Value& mode, int perDay);
/// Adds tries for today.
void addTries(Table& role, const Value& mode, int more);
/// Takes a try and the stamina for each run, or refuses and takes nothing.
void spendTry(Table& role, const Value& mode, int perDay, int stamina = 0, int runs = 1);
/// Takes a try and the stamina for one run that is swept. That also needs a VIP privilege and as many sweep
/// tickets as that says.
void spendSweep(Table& role, int privilege, const Value& mode, int perDay, int stamina = 0);

/// Gives what a client says that it has picked up, as far as the drops {id, count} have it.
Ref<Table> pickedUp(const Table& drops, const Table& ids, const Table& counts);
/// Adds a battle's own gold to the gold among the items that its result tells: the result has one place for
/// both.
void tellGold(Table& items, int gold);
/// Adds the experience of a reward to the items that a sweep tells.
void tellExperience(Table& items, const Table& reward);
/// Adds the role's stamina to a reply: nMobility and nMobilityTime.
void addStamina(Table& reply, Table& role);
}  // namespace Battles
