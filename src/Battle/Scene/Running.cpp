// What runs now, for those who stand outside the world.
#include "Battle/Scene/GameSceneBase.h"
#include "Battle/Scene/Soldier.h"
#include "Battle/World/GameControllBase.h"
#include "Battle/World/SpriteManage.h"
#include "Global/Scene/Playing.h"
#include "Global/Scene/SceneSwitch.h"

GameControllBase* SpriteManage::getCurGameCtrl() {
  // The cast gives null when nothing runs and also when the controller is of another kind, so
  // callers need only one check.
  return dynamic_cast<GameControllBase*>(Playing::controller());
}

GameSceneBase* SpriteManage::getCurGameScene() {
  // The scene is reached through its controller, so there is none without a controller.
  const GameControllBase* running = getCurGameCtrl();
  return running ? running->m_tGameScene.get() : nullptr;
}

Soldier* SpriteManage::getRole() { return dynamic_cast<Soldier*>(Playing::soldierObject()); }

int SpriteManage::getCurBattleMode() { return Playing::battleMode(); }

bool SpriteManage::isInBattleSceneEx() { return GlobalFunc::isInBattle(); }
