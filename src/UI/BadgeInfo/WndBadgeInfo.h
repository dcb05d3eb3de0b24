// The badge window: a strip of all badges, and the bonus and achievements of the selected one.
#pragma once

#include "UI/ListWindow.h"

class WndBadgeInfo : public ListWindow {
  UI_WINDOW(WndBadgeInfo, ListWindow)

 public:
  /// Opens at that position of the strip, from 0; with nil, at the badge that is being earned.
  static void onOpenWnd(const Value& index = nil);
  /// The place of the close button, for tutorial steps.
  static Value getBtnPos() { return getPosition("conCloseBtn"); }
  explicit WndBadgeInfo(const Value& index = nil);

  // ---- for the cells

  /// Null when the list has no badge at that position.
  static Record* getBadge(int position);
  int selection() const { return m_nLastSelTag; }
  /// Selects the badge at that position.
  void onClickCallBack(int position);
  /// Replies name neither badge nor achievement, so only one request is out at a time. Gives false, and sends
  /// nothing, while another one waits for its reply.
  bool request(MessageId message, std::string_view field, const Value& id);
  void endRequest() { m_nWaitsUntil = 0; }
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
  bool isWaiting() const;

  void onWearIt() { sendProToWear(); }
  void onTakeOff() { sendProToTakeOff(); }
  void onBtnPre();
  void onBtnNext();

  void sendGetMEDAL_GetAchievementList();
  void sendProToWear();
  void sendProToTakeOff();
  void parse_MEDAL_GetMedalListOk(const Table& reply);
  void parse_MEDAL_GetAchievementListOk(const Table& reply);
  void parse_MEDAL_AdornMedalOk(const Table& reply);

  Value m_nOpenIndex;
  int m_nLastSelTag = 0;
  int m_nAskedTag = 0;  // the selection when the last request went out
  double m_nWaitsUntil = 0;
  std::vector<Weak<Cell>> m_tObject;  // the strip's cells so far
};
