// Replies and messages of the server about the player, his bag and his equipment.
#pragma once

#include "core/callback.h"

namespace ProtocolProcessorPLAYER {
void parse_PLAYER_GetPlayerInfoOk(Table& reply);
void parse_PLAYER_GetPackListOk(Table& reply);
void parse_PLAYER_GetEffectInfoListOk(const Table& reply);
void parse_PLAYER_GetAllGunListOk(const Table& reply);
/// Is told which of the items that have come in are better than the worn ones.
void parse_PLAYER_StrongerEquipmentList(Table& message);

// These take what changes while the game runs.

void parse_PLAYER_UpdatePlayerInfo(const Ref<Table>& message);
/// Takes up the values that have come while a purchase was played.
void takeUpPurchase();
void parse_PLAYER_PlayerUpLevelInfo(const Table& message);

// Equipping. A new gun can inherit what the old one was raised to; then the player is asked.

/// Puts an item on, known by the player's own id of it or else by its kind; the other id is nil. A gun can go
/// to a place of its own: 2 main gun, 3 second gun.
/// `worn` gets the reply that it is on.
void chkInherit(int itemType, const Value& playerItemId, const Value& itemId, int gunPosition = 0,
                const Callback& worn = {});
}  // namespace ProtocolProcessorPLAYER
