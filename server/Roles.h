// The roles of the accounts, one on each game server: their level, attributes, money, stamina and items.
#pragma once

#include "server/Handler.h"
#include "server/Memory.h"

namespace Roles {
/// Makes a new role with the values of data/server/newrole.json.
Ref<Table> create(Memory& memory, std::string_view account, int serviceId, std::string_view name, int sex);
/// Refuses a name that is taken or no name.
void checkName(const Memory& memory, std::string_view name, int serviceId);
/// Lists the roles of an account: [{"serviceId", "playerName", "playerLevel"}].
Ref<Table> listOf(const Memory& memory, std::string_view account);

/// Gives the experience that leads from a level to the next.
int experienceFor(int level);
/// Gives a number of the settings that clients get at their login.
int setting(std::string_view name);

/// Tells whether the role's level has opened this feature of the menu.
bool isOpen(Table& role, std::string_view feature);
// These refuse when the feature isn't open, or the level too low.
void checkOpen(Table& role, std::string_view feature);
void checkLevel(const Table& role, const Value& needed);

/// Gives the role what its level brings, and works out its attributes and look from all that it has.
void refresh(Table& role);

/// Gives gold and experience and tells the client. The result is what the settlement messages say of it.
Ref<Table> reward(Visitor& visitor, int gold, int experience);
/// Rewards a won battle, to which VIP levels add experience, and tells the client.
Ref<Table> rewardBattle(Visitor& visitor, int gold, int experience);
/// Tells the client the money, stamina and attributes as they are now, and the skills, pets and effects if
/// they have changed.
void tell(Visitor& visitor);
/// Adds the attributes and the look to a reply that also describes items, and so says "nPlayerAttack".
void tellAsPlayer(const Table& role, Table& reply);

/// Adds the stamina that has come back since the last question. The result is {"nMobility", "nMobilityTime"}.
Ref<Table> mobility(Table& role);
/// Adds the skill points ("nCurrSkillCount") that have come back since the last question. Gives the seconds
/// until the next one.
int skillPoints(Table& role);
/// These take stamina or diamonds, and refuse when there is too little.
void spendMobility(Table& role, int amount);
void spendTickets(Table& role, int amount);

/// Puts an item into the bag; things of one kind lie together unless they can be worn. Gold is money.
void addItem(Table& role, int id, int count);
/// Puts a list of {id, count} into the bag. Gives them as replies tell them: with whether each beats what the
/// role wears.
Ref<Table> give(Table& role, const Table& items);
/// Offers the client the gear that the role has got after this item, as far as it is better than what he
/// wears.
void offerBetterGear(Visitor& visitor, int afterItem);
/// Gives the number of the present day.
int day();
/// These give the tables for what is counted for one day, or one week from Monday on, and forgotten in the
/// next.
Table& today(Table& role);
Table& thisWeek(Table& role);
/// Gives the name under which the tries of a stage stand in that table.
inline std::string triesKey(const Value& stageId) { return "tries" + stageId.toText(); }
/// Gives a table that the role keeps under this name. It is made when there is none.
Table& part(Table& role, std::string_view name);
}  // namespace Roles
