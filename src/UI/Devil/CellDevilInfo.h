// One devil in the panel's list. Its data is a DevilInfo record.
#pragma once

#include "UI/Window.h"

namespace DevilStatus {
constexpr int active = 1, fled = 2, killed = 3;
}

class CellDevilInfo : public Cell {
  UI_VIEW(CellDevilInfo, Cell)

 public:
  void updateUICell() override;
  // These set what tells the selected row from the others: its button, its frame and its texts.
  void setCellBtnEnable(bool takesTaps);
  void setCellBtnVisible(bool isSelected);
  void setCellFontColor(bool isSelected);

  const Record& devil() const { return record(); }
  const Value& id() const;

 private:
  void onOpen() override {}  // the list is drawn anew with each change
  void showState();
  void flee();
  void onBtnSelect();
  void onGainAward();
};
