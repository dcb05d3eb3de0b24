// Small windows that sell gold and stamina for diamonds, again and again.
#pragma once

#include "UI/PopUp.h"

class BuyPanel : public PopUp {
  SCP_CLASS(BuyPanel, PopUp)

 public:
  /// Makes a panel that sells a VipProcess::ShopItem. `bought` is told of each purchase, see
  /// VipProcess::doBuy.
  BuyPanel(int type, Callback bought) : m_type(type), m_bought(std::move(bought)) {}
  /// Tells whether a purchase is being shown. The player's new values wait for its end.
  bool isBuying() const { return m_isBuying; }

 protected:
  void onOpen() override;
  void onClosed() override { endPurchase(); }
  /// Draws what the next purchase costs and gives. That changes with each of them.
  virtual void showOffer();
  void buy(int subType);

 private:
  void showPurchase(int gain, int multiple);
  void showOwned(bool isShown);
  void endPurchase();

  int m_type;
  Callback m_bought;
  bool m_isBuying = false;
};

class CellBuyEnargy : public BuyPanel {
  UI_WINDOW(CellBuyEnargy, BuyPanel)

 public:
  explicit CellBuyEnargy(const Callback& bought) : BuyPanel(0, bought) {}
  static void onOpenWnd(const Callback& bought = {}) {
    removeOld(instance());
    open(bought);
  }

 private:
  void onBuy() { buy(0); }
};

class CellBuyGold : public BuyPanel {
  UI_WINDOW(CellBuyGold, BuyPanel)

 public:
  explicit CellBuyGold(const Callback& bought) : BuyPanel(5, bought) {}
  static void onOpenWnd(const Callback& bought = {}) {
    removeOld(instance());
    open(bought);
  }

 private:
  void showOffer() override;
  void onOne() { buy(1); }
  void onMany() { buy(m_many); }

  int m_many = 1;  // as many as the prices are known of
};
