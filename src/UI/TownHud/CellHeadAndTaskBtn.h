// The player's head with what he is to do next. A tap leads him there.
#pragma once

#include "UI/Window.h"

class CellHeadAndTaskBtn : public View {
  UI_VIEW(CellHeadAndTaskBtn, View)

 public:
  /// The goal task in its window.
  static void onCurGuildTask();
  /// For tutorial steps: {x, y} in fractions of the screen, or nil.
  static Value getBtnMainPos();

 private:
  void onOpen() override;
  void onClosed() override;
  void onTick();
  void drawHead();
  void drawTasks();
  void onHead();
  void onMainTask();
  void onGoal() { onCurGuildTask(); }
};
