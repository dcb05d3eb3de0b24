// What runs now, for those who stand outside the world.
#include "Battle/World/GameControllBase.h"
#include "Battle/World/Soldier.h"
#include "Battle/World/SpriteManage.h"
#include "Battle/World/TownScene.h"
#include "Global/Scene/Playing.h"
#include "Global/Scene/SceneSwitch.h"

// Null when nothing runs, and also when the running controller isn't a GameControllBase, since the
// cast of either gives null.
GameControllBase* SpriteManage::getCurGameCtrl() {
  return dynamic_cast<GameControllBase*>(Playing::controller());
}

Bindable* SpriteManage::getCurGameScene() {
  const GameControllBase* running = getCurGameCtrl();
  return running ? running->m_tGameScene.get() : nullptr;
}

// Goes through the running controller's scene, so it is null in a scene of another class as well
// as when no controller runs.
TownScene* TownScene::current() { return dynamic_cast<TownScene*>(SpriteManage::getCurGameScene()); }

Soldier* SpriteManage::getRole() { return dynamic_cast<Soldier*>(Playing::soldierObject()); }

int SpriteManage::getCurBattleMode() { return Playing::battleMode(); }

bool SpriteManage::isInBattleSceneEx() { return GlobalFunc::isInBattle(); }
