// The activities panel: a tab for each activity that the server runs, and beside them the page of the
// selected one.
#pragma once

#include <map>
#include <set>

#include "UI/ListWindow.h"
#include "UI/PopUp.h"

class WndActivity : public PopUp {
  UI_WINDOW(WndActivity, PopUp)

 public:
  /// Selects the activity with that id, without an id the first of that type, else the first of all.
  static void onOpenWnd(const Value& type = nil, const Value& activityId = nil);
  static void onOpenRechargeWelfareWnd();
  static void setRechargeWelfareId(int activityId);
  /// Notes that an activity has something to claim. An open panel shows the red dot, and asks for the
  /// activity anew when it shows that page.
  static void markChanged(int activityId);
  /// Shows the red dots as they are now on the tabs of an open panel.
  static void showDots();
  /// Draws what an open panel shows of an activity again, after a claim.
  static void refresh(int activityId);

  WndActivity(Value type, Value activityId);
  void onClose() override;
  void onClickOut() override { onClose(); }

  /// Selects a tab by its place, from 0.
  void setCellSel(int tag);
  /// These give the type and id of the selected activity.
  int selectedType() const { return m_nClickType; }
  int selectedId() const { return m_nActivityId; }

 private:
  static constexpr int none = -1;

  void onOpen() override;
  void onClosed() override;
  void scheduleTimeAll();

  // The tabs
  void parse_ACTIVITIES_GetActivitiesListOk(const Table& reply);
  int initialId(const Table& reply) const;
  void showTabs(int selectedId);

  // The page
  Record* selected() const;
  LazyList* pageList();
  void checkPage();
  void checkList(LazyList& rows, const Record& activity, bool hasChanged);
  void requestRows();
  void updateUIWnd();
  void showMonthCard(const Record& card);
  void showMeal(const Record& meal);
  void showText(const std::string& text);

  // Its buttons
  static void claim(int type, int receiveId, int activityId);
  void playEating();
  void share(std::string_view platform);
  void onEat();
  void onObtainMonthSur();
  void onOpenSurvice();
  void onShareOnWeibo() { share("UMShareToSina"); }
  void onShareOnWechat() { share("UMShareToWechatTimeline"); }
  void onContactUs();

  Value m_nDefaultActivitiesType, m_nDefaultActivitiesId;
  int m_nClickType = none, m_nActivityId = none, m_nLastSelTag = none;

  LazyList m_tabs;
  std::map<int, LazyList> m_pageLists;  // by activity type
  std::set<int> m_tNewReceived;         // activities that have changed since they were asked for
  std::set<int> m_withRows;             // activities whose rows have come since the last list
  bool m_isPageDue = false;
  double m_nLastIn = 0;  // no page is rebuilt before
};

/// The tab of an activity.
class CellTabConActivityBtn : public Cell {
  UI_VIEW(CellTabConActivityBtn, Cell)

 public:
  void updateUICell() override;

 private:
  void onClick();
};
