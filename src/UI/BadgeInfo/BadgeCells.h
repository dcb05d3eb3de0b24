// The cells of the badge window.
#pragma once

#include "UI/Window.h"

/// A badge in the strip.
class CellTabConBadgeInfoChoice : public Cell {
  UI_VIEW(CellTabConBadgeInfoChoice, Cell)

 public:
  void updateUICell() override;
  /// Gives the badge's position, from 0.
  int getCellTag() const { return root().getTag(); }

 private:
  /// Draws the red dot.
  void updateNew();
  void onClick();
};

/// A row for one line of a badge's bonus.
class CellBadgeBonus : public Cell {
  UI_VIEW(CellBadgeBonus, Cell)

 public:
  void updateUICell() override;

 private:
  void onOpen() override {}
};

/// An achievement of the selected badge, with its rewards and its claim or "go" button.
class CellTabConBadgeInfo : public Cell {
  UI_VIEW(CellTabConBadgeInfo, Cell)

 public:
  void updateUICell() override;
  /// Gives the achievement this status, and brings the window up to date. It does nothing once the row has
  /// gone.
  void parseRewardBack(int status);
  /// Leads the player to where the achievement is earned.
  void doGoto();

 private:
  void onGetReward();
  void onGoto();
  void parse_MEDAL_ReceiveAchievementOk(Table& reply);
  void showReceived(Table& reply);
};
