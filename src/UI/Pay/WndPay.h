// Where diamonds are bought, and what VIP levels give.
#pragma once

#include "UI/PopUp.h"

class WndPay : public PopUp {
  UI_WINDOW(WndPay, PopUp)

 public:
  static void onOpenWnd() { openPage(false); }
  static void onOpenVipWnd() { openPage(true); }
  /// Offers a higher VIP level. `answered` gets GlobalDefine::MsgBoxRet, at the earliest a second after the
  /// call: before that its callers take no further tap.
  static void openShopWithTip(std::string_view text, const Callback& answered);

  explicit WndPay(bool showsVip) : PopUp({.cover = Cover::Scene}), m_showsVip(showsVip) {}
  /// Buys a product, a ProductPayInfo record.
  void buy(const Record& product);

 private:
  static void openPage(bool showsVip);
  void onOpen() override;
  void onPage();
  void onGifts();
  void requestProducts();
  void showProducts();
  void parse_PURCHASE_GetProductListOk(const Table& reply);
  /// Charges an ordered product through the SDK.
  void pay(const Record& product, const std::string& order);
  void parse_VIP_GetVipPreferentialOk(const Table& reply);

  bool m_showsVip;
};

class CellProduct : public Cell {
  UI_VIEW(CellProduct, Cell)

 public:
  void updateUICell() override;

 private:
  void onBuy() { parent<WndPay>()->buy(record()); }
};

/// What one VIP level gives.
class CellVipLevel : public Cell {
  UI_VIEW(CellVipLevel, Cell)

 public:
  void updateUICell() override;
};
