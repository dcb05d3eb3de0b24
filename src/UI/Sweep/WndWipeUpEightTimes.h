// Sweeps a stage: it counts as won so many times without a battle.
#pragma once

#include "UI/PopUp.h"

class WndWipeUpEightTimes : public PopUp {
  UI_WINDOW(WndWipeUpEightTimes, PopUp)

 public:
  /// Opens the window, which sweeps at once. The caller has made sure that the player may.
  static void onOpenWndOut(int runs, int stageId);
  WndWipeUpEightTimes(int runs, int stageId) : m_runs(runs), m_stageId(stageId) {}

 private:
  void onOpen() override;
  void parse_POINTS_RaidsPointsOk(Table& reply);

  int m_runs, m_stageId;
};
