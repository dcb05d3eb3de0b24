// Uses or sells some of an item of the bag.
#pragma once

#include "Records/Record.h"
#include "UI/PopUp.h"

class WndUseOrSale : public PopUp {
  UI_WINDOW(WndUseOrSale, PopUp)

 public:
  /// Opens the window to "USE" or to "SALE" an item.
  static void openWnd(std::string_view what, const Value& item);
  WndUseOrSale(bool sells, Ref<Record> item) : m_sells(sells), m_item(std::move(item)) {}
  void dismiss(int answer) override;

 private:
  void onOpen() override;
  void onFewer() { setCount(m_count - 1); }
  void onMore() { setCount(m_count + 1); }
  void onAll() { setCount(owned()); }
  void onDo();
  void order();
  int owned() const { return std::max(1, m_item->get("ItemCount").integerOr(1)); }
  void setCount(int count);
  void parse_PLAYER_UseItemOk(Table& reply);
  void parse_PLAYER_SaleItemOk(const Table& reply);

  bool m_sells;
  Ref<Record> m_item;
  int m_count = 1;
};
