/*
 * Holds weak references to the running controller and the soldier, so neither is kept alive from
 * here and the getters give null once the object is gone.
 */
#include "Global/Scene/Playing.h"

SCP_METHODS(SceneController)

namespace {
Weak<SceneController> running;
Weak<Object> role;
}  // namespace

SceneController* Playing::controller() { return running.get(); }

OwnSoldier* Playing::soldier() { return dynamic_cast<OwnSoldier*>(role.get()); }

Object* Playing::soldierObject() { return role.get(); }

int Playing::battleMode() { return running ? running->battleMode() : 0; }

void Playing::setController(SceneController* controller) {
  running = controller;
  // The old soldier is forgotten with his scene, so setSoldier has to come after setController.
  role = nullptr;
}

void Playing::setSoldier(Object* soldier) { role = soldier; }
