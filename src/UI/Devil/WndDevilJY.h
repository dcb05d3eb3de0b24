// The shop that sells for the essence of devils.
#pragma once

#include "UI/Devil/WndDevilPanel.h"

class WndDevilJY : public DevilPage {
  UI_WINDOW(WndDevilJY, DevilPage)

 public:
  static void onOpenWnd() { open(); }

 private:
  void onOpen() override;
  void _scheduleTime();
  void showOffers();
  /// Selects an offer by its place, from 1.
  void selectItem(int tag);
  /// Takes the price of a bought offer from the player's essence.
  void pay(int price);

  std::vector<Value> m_offers;  // as they are drawn
};
