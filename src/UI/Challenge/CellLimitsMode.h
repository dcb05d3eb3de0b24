// One challenge in the list of the limits mode. It is fought, or finished at once for sweep tickets.
#pragma once

#include "UI/Window.h"

class CellLimitsMode : public Cell {
  UI_VIEW(CellLimitsMode, Cell)

 public:
  void updateUICell() override;
  /// Starts the challenge whose go button was pressed last, without any check or question.
  static void beginToTD();

 private:
  std::string rewardText() const;
  void updateBtnState(bool isFinished);

  void gotoTD();
  void gotoQuickTD();
  void chkVipRaids();
  void parse_TDDEKARON_QuickFinishUltimateOk(const Table& reply);
};

/// A reward's icon and count, from its ItemBase record.
class CellTDReward : public Cell {
  UI_VIEW(CellTDReward, Cell)

 public:
  void updateUICell() override;

 private:
  void onOpen() override { updateUICell(); }
};
