// The badge window: a strip of all badges, and the bonus and achievements of the selected one.
#pragma once

#include "UI/ListWindow.h"

class WndBadgeInfo : public ListWindow {
  UI_WINDOW(WndBadgeInfo, ListWindow)

 public:
  /// Opens at that position of the strip, from 0; with nil, at the badge that is being earned.
  static void onOpenWnd(const Value& index = nil);
  /// Gives the place of the close button, for tutorial steps.
  static Value getBtnPos() { return getPosition("conCloseBtn"); }
  explicit WndBadgeInfo(const Value& index = nil);

  // ---- for the cells

  /// Gives the badge at that position, or null when the list has none there.
  static Record* getBadge(int position);
  int selection() const { return m_nLastSelTag; }
  /// Selects the badge at that position.
  void onClickCallBack(int position);
  /// Stores the bonus of all badges that a reply tells, and shows it.
  void setTotals(const Table& reply);
  /// Sets the selected badge's red dot by whether one of its achievements can be claimed.
  void checkRedPoint();
  /// Counts a claim towards the selected badge. With the last one the player owns it.
  void updateBadgeState();

 private:
  void onOpen() override;
  void onClosed() override;
  void requestList() override;
  Ref<Table> getDataInfoList() override;
  void updateUIWnd() override;
  void scheduleTimeAll() override;

  void setBottomCellList();
  void refreshStrip();
  void showArrows();
  void updateLeftUI();
  void showTotals();
  void updateRightUI();

  void onWearIt();
  void onTakeOff() { wear(0); }
  /// Puts a badge on; 0 takes the worn one off.
  void wear(const Value& badgeId);
  void onBtnPre();
  void onBtnNext();

  void parse_MEDAL_GetMedalListOk(const Table& reply);
  // Their replies name no badge.
  void storeAchievements(int position, const Table& reply);
  void onWorn(int position, const Table& reply);

  Value m_nOpenIndex;
  int m_nLastSelTag = 0;
  std::vector<Weak<Cell>> m_tObject;  // the strip's cells so far
};
