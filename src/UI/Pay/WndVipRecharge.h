// The gifts of the next VIP level: to be taken, or a reason to buy diamonds.
#pragma once

#include "UI/PopUp.h"

class WndVipRecharge : public PopUp {
  UI_WINDOW(WndVipRecharge, PopUp)

 public:
  static void openWndCurVip();

 private:
  void onOpen() override;
  void onClosed() override;
  void onButton();
  void request(int level);
  void parse_ACTIVITIES_GetVipActivitiesInfoOk(Table& reply);
  void parse_ACTIVITIES_ReceiveVipActivitiesOk(const Table& reply);

  int m_level = 0;
  bool m_canTake = false;
};
