// What runs now, for those who stand outside the world.
#include "Battle/Scene/GameSceneBase.h"
#include "Battle/Scene/Soldier.h"
#include "Battle/World/GameControllBase.h"
#include "Battle/World/SpriteManage.h"
#include "core/registry.h"

namespace {
Weak<GameControllBase> running;
Weak<Object> role;

OFFER(SpriteManage, getCurGameCtrl, getCurBattleMode, isInBattleSceneEx)
ON_LOAD(NamedFunctions::add("SpriteManage:getRole", callback([] { return Value(role.get()); }));)
}  // namespace

GameControllBase* SpriteManage::getCurGameCtrl() { return running.get(); }

GameSceneBase* SpriteManage::getCurGameScene() { return running ? running->m_tGameScene.get() : nullptr; }

Soldier* SpriteManage::getRole() { return dynamic_cast<Soldier*>(role.get()); }

int SpriteManage::getCurBattleMode() { return running ? running->inf().m_nBattleMode : 0; }

bool SpriteManage::isInBattleSceneEx() { return running && !running->inf().m_bIsTown; }

void SpriteManage::setCurGameCtrl(GameControllBase* controller) {
  running = controller;
  role = nullptr;
}

void SpriteManage::setRole(Object* soldier) { role = soldier; }
