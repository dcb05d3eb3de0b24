/*
 * Makes a controller the running one from init until leaveScene, and offers some of its methods
 * under names that begin with "GameCtrl:". A call by name looks the controller up at that moment,
 * so it reaches whichever scene runs then and does nothing between scenes.
 */
#include "Battle/Scene/GameController.h"

#include "Battle/Scene/GameSceneBase.h"
#include "Battle/Scene/Soldier.h"
#include "Battle/Scene/SpriteManage.h"
#include "core/registry.h"

SCP_METHODS(GameController, applicationWillResignActive)

void GameController::init(GameSceneBase& scene) {
  m_tGameScene = &scene;
  // This also forgets the previous soldier, so a new one may be set only afterwards.
  SpriteManage::setCurGameCtrl(this);
}

void GameController::leaveScene() { SpriteManage::setCurGameCtrl(nullptr); }

void GameController::setRoleStand() {
  if (Soldier* role = SpriteManage::getRole()) role->stand();
}

namespace {
/// Adds "GameCtrl:<name>", which does the work on the running controller if there is one.
template <class... A>
void offer(const std::string& name, void (GameController::*method)(A...)) {
  NamedFunctions::add("GameCtrl:" + name, callback([method](A... args) {
                        // The Ref holds the controller until the method returns, even if the call
                        // ends the scene.
                        if (Ref<GameController> running = SpriteManage::getCurGameCtrl())
                          (running.get()->*method)(args...);
                      }));
}

ON_LOAD(offer("setRoleStand", &GameController::setRoleStand);
        offer("setAllSpriteVisible", &GameController::setAllSpriteVisible);
        offer("connectStatusCallBack", &GameController::connectStatusCallBack);
        offer("sendProtocolFailedProcess", &GameController::sendProtocolFailedProcess);
        offer("dealErrorProtocol", &GameController::dealErrorProtocol);
        NamedFunctions::add("GameCtrl:getBattleMode", callback<&SpriteManage::getCurBattleMode>());)
}  // namespace
