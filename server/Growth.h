// How a role grows: equipment, gems, genes, outfits, skills and pets. The numbers stand in
// data/server/growth.json; what belongs to one topic is defined beside its handlers.
#pragma once

#include "server/Bonus.h"

namespace Growth {
const Value& rules(std::string_view topic);

/// Gives the gifts of the role's level that it hasn't got yet.
void catchUp(Table& role);
/// Equips and forges a role as one would be who has played up to its level.
void makeVeteran(Table& role);
/// Gives a role only the skills and pets of one who has played up to its level.
void trainVeteran(Table& role);
/// Sums up the bonus of all that a role has, its level included.
Bonus bonusOf(Table& role);

// These give what a role brings into battle, as the fields of the replies that tell it.
Ref<Table> skillsOf(Table& role);
Ref<Table> petsOf(Table& role);
Ref<Table> effectsOf(Table& role);
/// Gives what a role wears, with the gems in it.
Ref<Table> wornBy(Table& role);

/// Makes so many of what the fragments of the bag are parts of. Gives them as replies tell them.
Ref<Table> compose(Table& role, const Value& playerItemId, int count);

// ---- between the topics

/// Rewards for keeping all of something at a level: a list of bonuses, each with the level it holds "from".
struct Tier {
  Tier(const Value& tiers, int level);
  /// Writes the tier into a reply about the masters.
  void tell(Table& fields) const;
  int number = 0;  // 0: none is reached
  Value reached, next;
};
/// These give the tiers reached by the lowest level among the worn gear, by the sum of its stars, and by the
/// lowest level among the gems.
Tier upgradeMaster(const Table& role);
Tier starMaster(const Table& role);
Tier gemMaster(Table& role);

void addGems(Table& role, Bonus& bonus);
void addGenes(const Table& role, Bonus& bonus);
void addOutfits(Table& role, Bonus& bonus);
void setVeteranGems(Table& role);
void setVeteranGenes(Table& role);
void setVeteranSkills(Table& role);
void setVeteranPets(Table& role);

/// Gives the first free slot, from 1, of the skills or pets in use; 0 when all are taken.
int freeSlot(const Table& all, int slots);
/// Gives a skill's row of the server's table. Refuses when there is none.
const Table& skillRow(const Value& id);
}  // namespace Growth
