// All tasks that the player holds.
#pragma once

#include "UI/ListWindow.h"
#include "UI/PopUp.h"

class WndTaskList : public PopUp {
  UI_WINDOW(WndTaskList, PopUp)

 public:
  static void openWnd();
  /// Gives the place of the button that leads to another task than this one; nil while there is none.
  static Value getOtherTaskPos(const Value& taskId);
  WndTaskList();
  /// Redraws the list when the tasks have changed.
  void updateUIWnd();

 private:
  void onOpen() override;
  void onTick();

  LazyList m_list;
  Ref<Table> m_tasks = list();  // by row
};

class CellTaskList : public Cell {
  UI_VIEW(CellTaskList, Cell)

 public:
  void updateUICell() override;

 private:
  void onGo();
};
