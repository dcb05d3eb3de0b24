// What changes when the player puts something on or takes it off.
#pragma once

#include "core/value.h"

/// Takes up a reply of the kinds PLAYER_UseEquipmentOk, ChangeAllEquipmentOk and UnloadEquipmentOk:
/// attributes, look, carried guns. Tells the player what bonus came with it.
void takeUpWorn(const Table& reply);
