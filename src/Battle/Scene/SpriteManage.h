// The running town or battle: its scene, its controller, and the player's soldier in it.
#pragma once

#include "core/object.h"

class GameController;
class GameSceneBase;
class Soldier;

namespace SpriteManage {
// Each is null while there is none.
GameController* getCurGameCtrl();
GameSceneBase* getCurGameScene();
Soldier* getRole();

/// One of BattleMode; 0 while no scene runs.
int getCurBattleMode();
/// False in a town and where nothing is played.
bool isInBattleSceneEx();

void setCurGameCtrl(GameController* controller);
/// An object that is a Soldier.
void setRole(Object* soldier);
}  // namespace SpriteManage
