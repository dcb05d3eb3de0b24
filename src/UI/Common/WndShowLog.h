// Shows script errors and other texts to those who test the game.
#pragma once

#include "UI/PopUp.h"

class WndShowLog : public PopUp {
  UI_WINDOW(WndShowLog, PopUp)

 public:
  /// While it is open, newer texts take the place of the old ones.
  static void openWnd(const Ref<Table>& texts);
  /// What the file of script errors holds, if there is one.
  static void openLastErrors();

 private:
  void showTexts(const Table& texts);
};
