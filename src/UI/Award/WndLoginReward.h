// Gifts for signing in: one each day, and more for many days.
#pragma once

#include "UI/PopUp.h"

class WndLoginReward : public PopUp {
  UI_WINDOW(WndLoginReward, PopUp)

 public:
  static void onOpenWndLoginReward();

 private:
  void onOpen() override;
  void requestGifts();
  void parse_ACTIVITIES_GetSignAwardListOk(Table& reply);
  void parse_SignOk();
};

/// The gift of a day.
class CellSignDay : public Cell {
  UI_VIEW(CellSignDay, Cell)

 public:
  void updateUICell() override;

 private:
  void onTake();
};

/// The gift for so many days.
class CellSignStep : public Cell {
  UI_VIEW(CellSignStep, Cell)

 public:
  void updateUICell() override;

 private:
  void onTake();
};
