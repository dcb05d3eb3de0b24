// The open-server fund: bought once with diamonds, it pays a pack at each of the player levels on its list.
#pragma once

#include "UI/ListWindow.h"

class WndOpenFund : public ListWindow {
  UI_WINDOW(WndOpenFund, ListWindow)

 public:
  WndOpenFund();
  static void onOpenWnd() { open(); }
  void close() override;

 private:
  void onOpen() override;
  void requestList() override;
  Ref<Table> getDataInfoList() override;
  void updateUIWnd() override;

  void onClickShopBtn();
  void doPay();
  void doBuy();
  void parse_ACTIVITIES_GetOpenFundInfoOk(const Table& reply);
  void parse_ACTIVITIES_ReceiveOpenFundOk();

  bool m_hasList = false;  // before, the record may be that of an earlier opening
};

/// A row for one pack of the fund.
class CellTabConOpenFund : public Cell {
  UI_VIEW(CellTabConOpenFund, Cell)

 public:
  void updateUICell() override;

 private:
  void onClickGet();
  void parse_ACTIVITIES_ReceiveOpenFundOk();
};
