// One offer of a shop that sells for the currency of a mode. Its owner makes the exchange.
#pragma once

#include "UI/Window.h"

class CellExchangeReward : public View {
  UI_VIEW(CellExchangeReward, View)

 public:
  /// An honour offer needs so much honour (ItemTypeHope), costs gold (ItemCountHope) and is sold once
  /// (ItemCount 1, then 0). An essence offer costs essence (ItemCountHope) and gives ItemCount items.
  enum Kind { Honour = 1, Essence = 2 };

  /// Shows an offer. The tag is the row's number, from 1. The data of an essence offer is its item; that of
  /// an honour offer is {nRefer = the honour owned, tData = its item}. `exchange` gets `exchangeData`, or
  /// else the tag, and the row.
  void setWndData(int nCellTag, const Value& tData, Kind kind = Honour, double scale = 1,
                  const Callback& exchange = {}, const Value& exchangeData = nil);
  void setCellTag(int tag);
  void updateRewardUI(const Value& tData);

 private:
  int number(std::string_view field) const { return m_tData[field].integerOr(0); }
  void showIcon();
  void onExchangeRewardButton();
  void _callBackBuy(int answer);
  void callOwner();
  void onCheakRewardButton();

  Kind m_kind = Honour;
  int m_nCellTag = 0;
  Value m_tData, m_exchangeData;
  Callback m_exchange;
};
