// A battle that is over and waits for the server: a controller without a world that notes what it is told.
#pragma once

#include <functional>

#include "Battle/World/GameControllBase.h"

class SettlingController : public GameControllBase {
 public:
  void takeSettlement(MessageId, Table& data) override {
    told += "takeSettlement ";
    result = &data;
    if (onResult) onResult(&data);
  }
  void onClickBackTownPro() override { told += "onClickBackTownPro "; }

  std::string told;
  Value result;  // the last one
  std::function<void(const Ref<Table>& reply)> onResult;
};

struct Settling {
  explicit Settling(const SceneInf& inf = {}) { controller->start(inf); }
  ~Settling() { controller->leaveScene(); }

  Ref<SettlingController> controller = make<SettlingController>();
};
