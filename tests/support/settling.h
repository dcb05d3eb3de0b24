// A battle that is over and waits for the server: a controller without a world that notes what it is told.
#pragma once

#include <functional>

#include "Battle/World/GameControllBase.h"

class SettlingController : public GameControllBase {
 public:
  const ClassInfo& classInfo() const override {
    static const Method methods[] = {
        {"showBattleResult", &methodThunk<&SettlingController::showBattleResult>},
        {"isMineCleared", [](Object*, Args) { return Value(false); }},
        {"getLoserId", [](Object*, Args) { return Value(42); }},
        {"showResultPanel", &methodThunk<&SettlingController::note>},
        {"submitWarBossHurtOk", &methodThunk<&SettlingController::note>},
        {"showWarBossPVPResult", &methodThunk<&SettlingController::note>},
        {{}, nullptr}};
    static const ClassInfo info{"SettlingController", &GameControllBase::staticClass(), methods};
    return info;
  }
  void onClickBackTownPro() override { told += "onClickBackTownPro "; }

  std::string told;
  Value first, second;  // of the last call
  std::function<void(const Ref<Table>& reply)> onResult;

 private:
  void note(const Value& a, const Value& b) {
    first = a;
    second = b;
  }
  void showBattleResult(const Value& isWon, const Value& reply) {
    told += "showBattleResult ";
    note(isWon, reply);
    if (onResult) onResult(&reply.table());
  }
};

struct Settling {
  explicit Settling(const SceneInf& inf = {}) { controller->start(inf); }
  ~Settling() { controller->leaveScene(); }

  Ref<SettlingController> controller = make<SettlingController>();
};
