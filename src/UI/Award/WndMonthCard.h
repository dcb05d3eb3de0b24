// The two month cards: bought with money, each pays once a day while it runs.
#pragma once

#include "UI/Window.h"

class WndMonthCard : public Window {
  UI_WINDOW(WndMonthCard, Window)

 public:
  WndMonthCard() : Window({.cover = Cover::Scene}) {}
  static void onOpenWnd() { open(); }
  /// Lets an open window ask for the cards again, after a payment has been verified.
  static void reFreshUI();
  /// Redraws the cards on the screen, after a claim.
  void redrawCards();

 private:
  void onOpen() override;
  void close() override;
  void parse_ACTIVITIES_GetMonthCardInfoOk(const Table& reply);
  void updateUIWnd();

  Weak<Cell> m_cells[2];
};

/// A panel for one month card.
class CellMonthCard : public Cell {
  UI_VIEW(CellMonthCard, Cell)

 public:
  void updateUICell() override;

 private:
  void showLook(bool isBlue);
  void onClickBuy();
  void onClickRenewal() { onClickBuy(); }
  void onClickGet();
};
