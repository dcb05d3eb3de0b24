// What the server says to the end of a battle, in every mode. The player's records are brought up to date,
// and the running controller gets the reply, or the data of a result window made of it (takeSettlement).
#pragma once

#include "core/value.h"

namespace ProtocolProcessorBattleRelate {
/// Takes up the reply to a stage's victory, with the data of its battle: the reply names no stage, and may
/// come after the player has left.
void takeVictory(const Table& battleData, Table& reply);
/// Marks an opponent in the list of the arena across servers as beaten.
void markBeaten(const Value& playerId);
/// Gives the items of a reply as ItemBase records. Those that are better than what the player wears are
/// offered to him in the town; with bDelay not before somebody else starts its queue.
Ref<Table> processMoreStronger(const Table& reply, bool bDelay = false);
/// Lets the town's queue make this offer, before all else or after it.
void queueBetterEquipment(bool first);
/// Gives the data of a typed result window its one line: a number under a caption such as "jishaboshu".
void setNumberLine(Table& result, std::string_view picture, const Value& number);
}  // namespace ProtocolProcessorBattleRelate
