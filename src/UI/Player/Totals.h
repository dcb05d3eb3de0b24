// The summed bonus of a player's badges or outfits.
#pragma once

#include "Global/Save/ServerRows.h"

/// Gives the totals that a reply tells, as an AttributeBase record takes them.
inline Ref<Table> totalsOf(const Table& reply) {
  return ServerRows::renamed(reply, {{"nAllAttack", "m_nAttack"},
                                     {"nAllDefense", "m_nDefense"},
                                     {"nAllHp", "m_nHp"},
                                     {"nAllCrit", "m_nCrit"},
                                     {"nAllAccurate", "m_nAccurate"}});
}
