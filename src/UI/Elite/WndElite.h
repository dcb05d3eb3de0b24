// The elite stages: their list, and the selected one with its drops and tries. From here it is fought or
// swept.
#pragma once

#include "UI/ListWindow.h"

class WndElite : public ListWindow {
  UI_WINDOW(WndElite, ListWindow)

 public:
  /// Opens the window with that stage selected, if the list has it.
  static void onOpenWndElite(const Value& eliteId = nil);
  explicit WndElite(int eliteId);

  /// Starts the selected stage, or without the window the last one again, if stamina and tries suffice.
  static void _gotoBattle();
  /// Lets the window come back after the battle.
  static void onDelayOpenWndElite(int eliteId);
  /// Asks the server anew, if the window is open.
  static void updateWndStuff();
  /// Gives the tries that a purchase adds to the stage that _gotoBattle would start.
  static int getEliteCurTotalChallengeTimes();

  // For tutorial steps: the start button, and the row of a stage.
  static Value getBtnGoPos() { return getPosition("btnStarElite"); }
  static Value getTeachPos(int eliteId);

  void setCellSel(int tag);
  bool isSelected(const Record& elite) const;

 private:
  void onOpen() override;
  void onInfo() override;
  void requestList() override;
  Ref<Table> getDataInfoList() override;
  void updateUIWnd() override;
  void scheduleTimeAll() override;
  void parse_POINTS_GetEliteListOk(Table& reply);

  /// Gives the selected stage, or without the window the one that was started last; may be null.
  static Record* stage();
  std::optional<int> tagOf(int eliteId) const;
  int getDefaultSelIndex() const;
  void teachOnceRowsShow();
  void updateEliteInfoUI();
  void showPower(const Record& elite);

  static bool chkCanFight(const Record& elite);
  static void buyTries(int subType);
  void onStartEliteButtoon();
  void start();
  void onPackageKnown();
  void onWipeEliteButtoon();
  void onAddEliteTimesButtoon();
  void onReset();
  void onAddSuggestCombat();

  int m_nEliteId;  // the selected stage; before the list has come, the one to be selected
  bool m_bHasList = false;
  bool m_bAwaitsRows = false;
  bool m_bIsStartDue = false;     // no answer of the update check has followed the last tap yet
  bool m_bIsNeedSuggest = false;  // the player is too weak for a stage that he has yet to clear
};

/// A stage in that list.
class CellElite : public Cell {
  UI_VIEW(CellElite, Cell)

 public:
  void updateUICell() override;

 private:
  void onCheakCell();
};
