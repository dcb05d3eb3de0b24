// A hint over something in a battle that a beginner should know about.
#pragma once

#include "UI/Window.h"

struct BattleHint {
  std::string_view m_sTextTip;  // key of its text
  /// Below 0: to the left of the place, below it. Other sizes than 1 stretch the ground.
  double m_nTextBgScalseX = 1, m_nTextBgScalseY = 1;
};

class CellBattleTeach : public View {
  UI_VIEW(CellBattleTeach, View)

 public:
  /// At that place of the parent. Whoever opens it hides, shows and removes its element.
  static Built<CellBattleTeach> openWnd(Point place, const BattleHint& hint, HXUIElement& parent);

 private:
  void draw(const BattleHint& hint);
};
