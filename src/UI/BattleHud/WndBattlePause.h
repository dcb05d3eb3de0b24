// The pause of a battle: the player goes on or gives up.
#pragma once

#include "UI/PopUp.h"

class WndBattlePause : public PopUp {
  UI_WINDOW(WndBattlePause, PopUp)

 public:
  /// Pauses the battle and opens the window, unless it is open.
  static void openWnd();
  WndBattlePause() : PopUp({.closeAfter = std::nullopt}) {}
  /// Closes the window. Agreeing means to go on.
  void dismiss(int answer) override;

 private:
  void onOpen() override;
  void dismissUnattended() override { onGoOn(); }
  void onGoOn() { dismiss(GlobalDefine::MsgBoxRet::RET_CONFIRM); }
  void onQuit() { dismiss(GlobalDefine::MsgBoxRet::RET_CANCEL); }
};
