// The step from a chosen stage into its battle: the request, and what its reply hands to the battle's scene.
#pragma once

#include "Protocol/Player/PlayerDress.h"
#include "core/value.h"

namespace StageStart {
/// Asks for a stage of the story, with one of assistRows or alone. The reply leads into the battle.
void request(int sectionId, int pointId, const Ref<Table>& assistRow = nullptr);

/// Gives what all replies that begin a battle with loot have in common: {nPointsTime, sPropertyAjust,
/// tLootItemData}.
Ref<Table> battleDataOf(const Table& reply);

/// Lists the players whom the server offers as a help: {playerId, name, sex, level, combat, isFriend,
/// isRobot, tGunData}. The chosen one is the battle's tInviteFrindData, with nAttack, nDefense, nHp, nCrit
/// and nAccurate.
Ref<Table> assistRows(Table& reply);
/// Gives the figure and gun that a player of assistRows has in the battle.
PlayerLook lookOf(const Table& assistRow);
}  // namespace StageStart
