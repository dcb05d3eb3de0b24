// For developers: lists the stages' scene files in BattleSceneData/BattleNormal and plays one, without the
// server.
#pragma once

#include "UI/Window.h"

class DebugEnterBattleByLocal;

class DebugEnterBattleWnd : public Window {
  UI_WINDOW(DebugEnterBattleWnd, Window)

 public:
  /// The selected row, again, is selected no more.
  void select(DebugEnterBattleByLocal& row);

 private:
  void onOpen() override;
  void _onBegain();

  Weak<DebugEnterBattleByLocal> m_tCurSelCell;
};
