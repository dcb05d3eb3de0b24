// Celebrates a rare item. Several come one after another.
#pragma once

#include <deque>

#include "UI/PopUp.h"

class WndGetRareItem : public PopUp {
  UI_WINDOW(WndGetRareItem, PopUp)

 public:
  /// Celebrates an item. The kind, "Record" or "RecordAll", makes no difference here.
  static void openWnd(std::string_view kind, const Value& item);
  explicit WndGetRareItem(const Value& item) : m_items{item} {}
  /// Shows the next item, or closes the window after the last.
  void close() override;
  void dismiss(int answer) override;

 private:
  void onOpen() override { showItem(); }
  void showItem();

  std::deque<Value> m_items;  // the first one shows
};
