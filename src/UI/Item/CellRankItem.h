// One place of a ranking.
#pragma once

#include "UI/Window.h"

class CellRankItem : public View {
  UI_VIEW(CellRankItem, View)

 public:
  /// Sets the size of the cell. Call it before setWndData.
  void setConSize(double width, double height);
  /// Shows a place of the ranking, a RankingInfo record.
  void setWndData(const Value& place);
};
