// The shop. Each page sells for a currency of its own; the last one has bargains that are sold once.
#pragma once

#include "UI/ListWindow.h"
#include "UI/PopUp.h"

class WndAllShop : public PopUp {
  UI_WINDOW(WndAllShop, PopUp)

 public:
  /// Opens the shop at one of GlobalDefine::ShopType, or another page from 0 to 7.
  static void onOpenWnd(const Value& page);
  explicit WndAllShop(int page);
  /// Buys something, after a question.
  void buy(const Ref<Table>& goods);

 private:
  void onOpen() override;
  void onPage();
  void onTick() { m_goods.scheduleStep(); }
  void requestGoods();
  void parse_GoodsOk(Table& reply);
  void parse_BuyOk();
  void showGoods(const Ref<Table>& goods);
  void showBalance(const Table& reply);

  int m_page;
  bool m_isPageChosen = false;  // by the player
  Ref<Table> m_shown;           // the goods of this page; null until they have come
  LazyList m_goods;
};

class CellShopGoods : public Cell {
  UI_VIEW(CellShopGoods, Cell)

 public:
  void updateUICell() override;

 private:
  void onBuy() { parent<WndAllShop>()->buy(&m_tDataIn.table()); }
};
