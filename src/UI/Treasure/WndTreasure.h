// The mines, floor by floor.
#pragma once

#include "UI/PopUp.h"

class WndTreasure : public PopUp {
  UI_WINDOW(WndTreasure, PopUp)

 public:
  static void onOpenWnd();
  WndTreasure() : PopUp({.cover = Cover::Scene}) {}

 private:
  void onOpen() override;
  void onUp() { request(m_floor - 1); }
  void onDown() { request(m_floor + 1); }
  void onStars();
  /// Asks for a floor; 0: the deepest that is open.
  void request(int floor);
  void parse_TREASURE_GetMineListOk(const Table& reply);

  int m_floor = 0;
};

class CellMine : public Cell {
  UI_VIEW(CellMine, Cell)

 public:
  void updateUICell() override;

 private:
  void onLook();
};
