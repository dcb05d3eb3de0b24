// What the server says to the end of a battle, in every mode. The player's records are brought up to date,
// and the running controller is told, if it lists the operation in its SCP_METHODS:
//   stages, limits      showBattleResult(true, reply)
//   mines               showBattleResult(its isMineCleared(), reply); minePvPShowBattleResult(reply)
//   bio-base, dodging   bioShowBattleResult(reply); rollShowBattleResult(reply)
//   tower defence       showBattleResult(reply)
//   arenas, plunder     showResultPanel(reply, result data or nothing); across servers also getLoserId()
//   shared bosses       submitConsortiaHurtOk(reply); submitWarBossHurtOk(reply); submitDevilHurtOk(reply)
//   bonus positions     showSubBossResult(isHeld, result data); showWarBossPVPResult(isHeld, result data)
#pragma once

#include "core/value.h"

namespace ProtocolProcessorBattleRelate {
/// The items of a reply as ItemBase records. Those that are better than what the player wears are offered to
/// him in the town; with bDelay not before somebody else starts its queue.
Ref<Table> processMoreStronger(const Table& reply, bool bDelay = false);
/// The entry of the town's queue that makes this offer.
void queueBetterEquipment(bool first);
/// Gives the data of a typed result window its one line: a number under a caption such as "jishaboshu".
void setNumberLine(Table& result, std::string_view picture, const Value& number);
}  // namespace ProtocolProcessorBattleRelate
