// The player as the server sends him, made the tables from which the records of the client data tree are
// built.
#pragma once

#include <string_view>

#include "core/value.h"

namespace PlayerProcess {
// These ask for what the tree is then refreshed with. A view that is given shows it, so it is asked for anew
// when the screen may be wrong.
void sendGetPlayerInfo(Object* view = nullptr);
void getPakcList(int playerId, Object* view = nullptr);

/// Makes the data of a PlayerInfo record from a role login, a player's or a friend's information. Takes up
/// the countdowns that the message brings. Packed bonus texts must have been made lists before.
Ref<Table> formatPlayerInfo(const Table& message);
/// Makes the data of a PlayerPack record from the bag list.
Ref<Table> formatPlayerPack(const Table& message);
/// Reads the guns taken into battle, by slot: "slot|attack,defence,crit,accuracy,hp|look code|icon|item id",
/// joined with "#".
Ref<Table> formatPlayerChgGunInfo(std::string_view takingGuns);

/// Makes the data of a PlayerGenes record from the map of a gene star.
Ref<Table> formatGeneData(const Table& message);

/// Takes up nAttack, nDefense, nHp, nCrit, nAccurate and nCombat, and vsSpecialAttribute if it is there. A
/// rise of the combat power is shown, but not in a battle.
void setPlayerPlayerAttributebase(const Table& values);
/// Takes up the look codes and the carried guns of a reply that changes them, as far as it has any, and
/// dresses the soldier anew.
void takeUpLook(const Table& reply);
/// Changes the look of a worn piece, given its new look code.
void takeUpPiece(const Value& code);
/// Takes up the stamina and the seconds until its next point comes back; 0: that time stays as it was known.
void setMobility(const Value& points, const Value& secondsToNext);
/// Gives the player as the statistics services know him.
Ref<Table> statisticsOfPlayer();
/// Tells whether the player may change guns in battle.
bool chkChgGun();
}  // namespace PlayerProcess
