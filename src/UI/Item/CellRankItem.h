// One place of a ranking.
#pragma once

#include "UI/Window.h"

class CellRankItem : public View {
  UI_VIEW(CellRankItem, View)

 public:
  /// Before the data.
  void setConSize(double width, double height);
  /// A RankingInfo record.
  void setWndData(const Value& place);
};
