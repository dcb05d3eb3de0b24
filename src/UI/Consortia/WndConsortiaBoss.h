// The bosses of the player's guild: he summons them and fights them, by hand or automatically.
#pragma once

#include "UI/ListWindow.h"

class WndConsortiaBoss : public ListWindow {
  UI_WINDOW(WndConsortiaBoss, ListWindow)

 public:
  WndConsortiaBoss();
  /// Opens the window, or for a player without a guild the list of guilds.
  static void openWnd();

  void requestList() override;

 private:
  void onOpen() override;
  Ref<Table> getDataInfoList() override;
  void updateUIWnd() override;

  void onSwitchHook();
};

class CellConsortiaBoss : public Cell {
  UI_VIEW(CellConsortiaBoss, Cell)

 public:
  void updateUICell() override;

 private:
  void onSummon();
  void onFight();
};
