// Before a stage of the story: the player may take one of his friends, or a stranger, with him.
#pragma once

#include "UI/Window.h"

/// A row for a helper who is offered; its data are one of StageStart::assistRows.
class CellCallFriendIntoBattle : public Cell {
  UI_VIEW(CellCallFriendIntoBattle, Cell)

 public:
  void updateUICell() override;
  void setCellStatus(bool isSelected);
  Ref<Table> helper() const { return &m_tDataIn.table(); }

 private:
  void _onSelectFriendBegin();
  void _onCheakPlayerInfo();
};

class WndCallFriendIntoBattle : public Window {
  UI_WINDOW(WndCallFriendIntoBattle, Window)

 public:
  /// Opens the window for the stage that WndPointDetail has shown last.
  static void onOpenWnd();
  WndCallFriendIntoBattle() : Window({.closeAfter = std::nullopt}) {}
  /// Chooses the helper of a row, or nobody if he was the chosen one.
  void select(CellCallFriendIntoBattle& row);

 private:
  void onOpen() override;
  void onClose() override;
  void parse_POINTS_GetFriendCheerListOk(Table& reply);
  void initUi();
  bool chkFightTap();
  void onBeginBattle();
  void onBegainBattleNoFri();
  void explainUsedUp();

  Weak<CellCallFriendIntoBattle> m_tCurSelCell;
};
