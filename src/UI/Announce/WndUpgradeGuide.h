// Shows the ways to get on that are open to the player, and leads there.
#pragma once

#include "UI/PopUp.h"

class WndUpgradeGuide : public PopUp {
  UI_WINDOW(WndUpgradeGuide, PopUp)

 public:
  /// What the player wants.
  enum Goal { LevelUp = 1, Gold = 2, Stronger = 3, Equip = 4 };
  /// Opens the ways to a goal; nil opens those to the first.
  static void onOpenWnd(const Value& goal);
  explicit WndUpgradeGuide(int goal) : m_goal(goal) {}

 private:
  void onOpen() override;
  void onTab();
  void showGoal();
  void parse_ACTIVITIES_GetDirectListOk(const Table& reply);

  int m_goal;
  Ref<Table> m_ways = list();
};

/// A row for one of the ways.
class CellUpgradeGuide : public Cell {
  UI_VIEW(CellUpgradeGuide, Cell)

 public:
  void updateUICell() override;

 private:
  void onGo();
};
