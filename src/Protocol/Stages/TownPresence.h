// What the other players in a town see of this one.
#pragma once

#include "core/value.h"

namespace MapProcess {
enum class PlayerPart { PlayerInfoBase, PlayerDressed, PlayerPet };

/// {nPlayerId, sPlayerName, nPlayerSex, sPlayerTitleIcon, sPlayerCurBadgeIcon, sClientAnimationIndexCode,
/// sClientPetList}, the last two as table texts. Null until the player enters a town.
extern Ref<Table> m_tPlayerData;

/// Takes up how he is now.
void setPlayerData();
void setPlayerData(PlayerPart part);
}  // namespace MapProcess
