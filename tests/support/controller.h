// A stand-in for the controller of a town or battle, which runs while it lives and notes what it is told.
#pragma once

#include <string>
#include <vector>

#include "Global/Scene/Playing.h"
#include "Global/State/BattleMode.h"

class NotingController : public SceneController {
 public:
  static Ref<NotingController> start(int mode = BattleMode::BT_MODE_NORMAL) {
    auto controller = make<NotingController>();
    controller->mode = mode;
    Playing::setController(controller.get());
    return controller;
  }

  int battleMode() const override { return mode; }
  bool isBattle() const override { return fights; }
  void applicationWillResignActive() override { isInterrupted = true; }
  void dealErrorProtocol(std::string_view cause) override { refusal = cause; }
  void setAllSpriteVisible(bool show) override { spritesShown.push_back(show); }

  int mode = 0;
  bool fights = false, isInterrupted = false;
  std::string refusal;
  std::vector<bool> spritesShown;
};
