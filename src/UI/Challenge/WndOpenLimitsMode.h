// The limits mode: the challenges that the server has drawn for the player, until it draws new ones or he
// pays for that.
#pragma once

#include "UI/Window.h"

class WndOpenLimitsMode : public Window {
  UI_WINDOW(WndOpenLimitsMode, Window)

 public:
  WndOpenLimitsMode() : Window({.cover = Cover::Scene, .closeAfter = 0.3}) {}
  static void onOpenWnd();
  /// Lets the list come back after the battle.
  static void backopenWnd();
  /// Asks the server anew, if the window is open.
  static void updateWndStuff();
  /// Gives the place of the first row's go button, for tutorial steps.
  static Value getTeachPos();

  /// Tells whether VIP players get more of this reward.
  bool earnsBonus(const Value& itemId) const;

 private:
  void onOpen() override;
  void onBack() override;
  void onClickOut() override;
  void close() override;
  void parse_TDDEKARON_GetUltimateInfoOk(const Table& reply);
  void parse_TDDEKARON_RefreshUltimateOk();

  void updateUIWnd();
  void showTimeToNewList(int seconds);
  void showStaminaAndTries();

  void onFreshWndByCourage();
  void payForNewList();
  void onGotoCourageShop();

  Value tAdditionItemId;
  Weak<Cell> m_firstRow;
};
