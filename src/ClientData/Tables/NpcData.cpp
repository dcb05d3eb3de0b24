/*
 * Walks through all templates, because their map is keyed by template id and not by NpcID.
 */
#include "ClientData/Tables/NpcData.h"

#include "ClientData/Tables/ServerTables.h"

BattleUtil::NpcData BattleUtil::getNpcDataByScene(int npcId) {
  for (const auto& [id, row] : getNpcTempate())
    if (row.NpcID == npcId) return {row.NpcName, row.NpcBodyImg};
  return {};
}
