// A hint over something in a battle that a beginner should know about.
#pragma once

#include "Battle/World/BattleHud.h"
#include "UI/Window.h"

class CellBattleTeach : public View {
  UI_VIEW(CellBattleTeach, View)

 public:
  /// Shows a hint at a place of the parent. Whoever opens it hides, shows and removes its element.
  static Built<CellBattleTeach> openWnd(Point place, const BattleHint& hint, HXUIElement& parent);

 private:
  void onOpen() override;
  void draw(const BattleHint& hint);
  /// Turns the hint to the side on which the screen has room for it, lowers it over its thing where the upper
  /// bars or the button below them would cover it, and hides it while its thing is out of sight.
  void onTick();
  void turn(double scaleX);

  double m_nScaleX = 1;  // for the side that the hint asks for
};
