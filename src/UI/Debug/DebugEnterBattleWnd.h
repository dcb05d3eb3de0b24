// For developers: lists the stages' scene files in BattleSceneData/BattleNormal and plays one, without the
// server.
#pragma once

#include "UI/Window.h"

class DebugEnterBattleByLocal;

class DebugEnterBattleWnd : public Window {
  UI_WINDOW(DebugEnterBattleWnd, Window)

 public:
  /// Selects a row, or no row when it is the selected one.
  void select(DebugEnterBattleByLocal& row);

 private:
  void onOpen() override;
  void _onBegain();

  Weak<DebugEnterBattleByLocal> m_tCurSelCell;
};
