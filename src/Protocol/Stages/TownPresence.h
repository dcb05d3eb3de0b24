// What the other players in a town see of this one.
#pragma once

#include "core/value.h"

namespace MapProcess {
enum class Act { enter, leave, move };

/// Gives what the others are told of the player: {nPlayerId, sPlayerName, nPlayerSex, sPlayerTitleIcon,
/// sPlayerCurBadgeIcon, sClientAnimationIndexCode, sClientPetList}, the last two as table texts. Null until
/// the player enters a town.
const Table* playerData();

/// Brings playerData up to date with the player's records.
void setPlayerData();

// Outside a town these do nothing, and without a connection they are lost.
/// Tells the others where the player is. How he looks they learn when he enters.
void sendPlayerMove(Act nAct);
/// Asks the server for more players to show.
void getPlayerMove();
}  // namespace MapProcess
