// Sweeps a stage: it counts as won so many times without a battle.
#pragma once

#include "UI/PopUp.h"

class WndWipeUpEightTimes : public PopUp {
  UI_WINDOW(WndWipeUpEightTimes, PopUp)

 public:
  /// Sweeps the stage, and opens the window with what that has brought. The caller has made sure that the
  /// player may.
  static void onOpenWndOut(int runs, int stageId);
  explicit WndWipeUpEightTimes(const Ref<Table>& reply) : m_reply(reply) {}

 private:
  void onOpen() override;

  Ref<Table> m_reply;
};
