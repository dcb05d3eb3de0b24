// The player as the server sends him, made the tables from which the records of the client data tree are
// built.
#pragma once

#include <string_view>

#include "core/value.h"

namespace PlayerProcess {
/// Data of a PlayerInfo record from a role login, a player's or a friend's information. Takes up the
/// countdowns that the message brings. Packed bonus texts must have been made lists before.
Ref<Table> formatPlayerInfo(const Table& message);
/// Data of a PlayerPack record from the bag list.
Ref<Table> formatPlayerPack(const Table& message);
/// The guns taken into battle, by slot: "slot|attack,defence,crit,accuracy,hp|look code|icon|item id", joined
/// with "#".
Ref<Table> formatPlayerChgGunInfo(std::string_view takingGuns);

/// Whether the player may change guns in battle.
bool chkChgGun();
}  // namespace PlayerProcess
