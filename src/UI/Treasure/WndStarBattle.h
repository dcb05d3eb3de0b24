// The star battle: energy pays for finding another player's planet, and for the duel that plunders it.
#pragma once

#include "UI/Window.h"

class WndStarBattle : public Window {
  UI_WINDOW(WndStarBattle, Window)

 public:
  WndStarBattle() : Window({.cover = Cover::Scene}) {}
  static void openWnd();

 private:
  void onOpen() override;
  void onSearch();
  void onPlunder();
  void parse_TREASURE_GetMyStarInfoOk(const Table& reply);
  void parse_TREASURE_SearchOtherStarOk(const Table& reply);
  void takeUpEnergy(const Table& reply);
  void showStar();

  int m_maxEnergy = 0;
};
