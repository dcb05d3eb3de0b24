// The way into a stage of the bio-base, and the guns for it: their bullets last from battle to battle.
#pragma once

#include "core/value.h"

class Record;

namespace BioStart {
struct Node {
  int nPointNum;  // its place on the board, from 0
  int nPointsId, nResistance, nMonsterLevel;
};
/// Reads the node of a BioMonster record.
Node nodeOf(const Record& stage);
/// Asks for the battle at a node with a gun of the GunList. The reply leads into the battle.
void request(const Node& node, const Record& gun);

/// Gives what the result says of a victory in the stage at that place: {sTitle, sNote}.
Ref<Table> victoryTexts(int nPointNum);

/// Makes the PlayerBioBase record anew from the server's board, on which each stage is followed by its
/// reward.
void storeBoard(const Table& reply);
/// Takes the gun that is being collected, and the count of its fragments, into the PlayerBioBase record.
void storeCollectedGun(const Table& reply);
/// Takes the server's list of guns and clips into the PlayerBioBase record, and gives that.
Record& storeGuns(Table& reply);
/// Gives the GunList of the PlayerBioBase record, which may be empty.
Ref<Table> guns();
/// Gives the gun with the most bullets among those that the player may use; null when there is none.
Record* fullestGun();
/// Gives a gun as the battle knows it: {sAnimationIndexCode, nGunIndex, nGunId, nPlayerItemId, nCurCount}.
Ref<Table> gunInfoOf(const Record& gun);
}  // namespace BioStart
