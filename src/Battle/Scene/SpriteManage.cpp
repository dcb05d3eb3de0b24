/*
 * Remembers the running controller and the player's soldier, and derives the scene, the battle
 * mode and the kind of place from the controller. Both are held weakly: this code doesn't keep
 * them alive.
 */
#include "Battle/Scene/SpriteManage.h"

#include "Battle/Scene/GameController.h"
#include "Battle/Scene/GameSceneBase.h"
#include "Battle/Scene/Soldier.h"
#include "core/registry.h"

namespace {
Weak<GameController> running;
Weak<Object> role;

// Offers the same answers by name, for callers that don't include the header.
ON_LOAD(NamedFunctions::add("SpriteManage:getCurGameCtrl", callback([] { return Value(running.get()); }));
        NamedFunctions::add("SpriteManage:getRole", callback([] { return Value(role.get()); }));
        NamedFunctions::add("SpriteManage:getCurBattleMode", callback<&SpriteManage::getCurBattleMode>());
        NamedFunctions::add("SpriteManage:isInBattleSceneEx", callback<&SpriteManage::isInBattleSceneEx>());)
}  // namespace

GameController* SpriteManage::getCurGameCtrl() { return running.get(); }

GameSceneBase* SpriteManage::getCurGameScene() { return running ? running->m_tGameScene.get() : nullptr; }

Soldier* SpriteManage::getRole() { return dynamic_cast<Soldier*>(role.get()); }

int SpriteManage::getCurBattleMode() {
  const GameSceneBase* scene = getCurGameScene();
  return scene ? scene->m_nBattleMode : 0;
}

bool SpriteManage::isInBattleSceneEx() {
  const GameSceneBase* scene = getCurGameScene();
  return scene && !scene->m_bIsTown;
}

// Any change of controller, also to null, drops the soldier, who belonged to the old scene. So
// setRole has to come after this call.
void SpriteManage::setCurGameCtrl(GameController* controller) {
  running = controller;
  role = nullptr;
}

void SpriteManage::setRole(Object* soldier) { role = soldier; }
