// The shop that sells for the essence of devils.
#pragma once

#include "UI/Devil/WndDevilPanel.h"

class WndDevilJY : public DevilPage {
  UI_WINDOW(WndDevilJY, DevilPage)

 public:
  static void onOpenWnd() { open(); }
  /// The offer that was asked for has been bought.
  static void exchangeSuccess();

 private:
  void onOpen() override;
  void _scheduleTime();
  void showOffers();
  /// Selects an offer by its place, from 1.
  void selectItem(int tag);
  void exchangeItem(int answer);

  std::vector<Value> m_offers;  // as they are drawn
  Value m_awaited;              // the offer whose confirmation or reply is to come
};
