// Shows script errors and other texts to those who test the game.
#pragma once

#include "UI/PopUp.h"

class WndShowLog : public PopUp {
  UI_WINDOW(WndShowLog, PopUp)

 public:
  /// Shows texts, also in place of those in an open window.
  static void openWnd(const Ref<Table>& texts);
  /// Shows what the file of script errors holds, if there is one.
  static void openLastErrors();

 private:
  void showTexts(const Table& texts);
};
