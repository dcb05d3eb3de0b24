// The ways into the two modes that come in waves. Difficulties count from 1 to 4. The waves of each are asked
// for once, and kept until the login ends.
#pragma once

#include "core/value.h"

namespace WaveStart {
void requestEndless(int difficulty);
void requestDodge(int difficulty);

// These turn a mode's configuration into its battle data.
/// Gives m_tCallEnemyData: waves {nLevel, sGroupTemplateId, nNormalPro, sBoss, nEliteProType, nFetureCount,
/// sFeatureList, nWaveGapTime}; TDLootItemData: the drop rows of each.
Ref<Table> endlessWaves(const Table& config);
/// Gives m_tCallEnemyData: groups of waves {nTime, tMonsterIdList}, which holds a barrel's template or -1 for
/// each spawn point.
Ref<Table> dodgeWaves(const Table& config);
}  // namespace WaveStart
