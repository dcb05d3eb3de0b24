// Tells the player that he has reached a higher level, and what that brings.
#pragma once

#include "UI/PopUp.h"

class WndGradeUpPanel : public PopUp {
  UI_WINDOW(WndGradeUpPanel, PopUp)

 public:
  /// Opens with {nCurrLevel, nUpLevel, nCurrMobility, nUpMobility, nCurrMaxMobility, nUpMaxMobility, nHp,
  /// nAttack, nDefense, nCrit, nAccurate, sCurrUnLock}
  static void openWnd(const Ref<Table>& levels);
  explicit WndGradeUpPanel(Ref<Table> levels) : m_levels(std::move(levels)) {}

 private:
  void onOpen() override;

  Ref<Table> m_levels;
};

/// The rise of the combat power, shown for a moment. It waits for nobody and is in nobody's way.
class WndArmatrueCombatUp : public View {
  UI_VIEW(WndArmatrueCombatUp, View)

 public:
  /// Shows the rise, which is the second number. The others make no difference.
  static void onOpenWnd(const Table& numbers);
};
