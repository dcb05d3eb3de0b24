// The player's head with what he is to do next. A tap leads him there.
#pragma once

#include "UI/Window.h"

class CellHeadAndTaskBtn : public View {
  UI_VIEW(CellHeadAndTaskBtn, View)

 public:
  /// Opens the window of the goal task.
  static void onCurGuildTask();
  /// Gives the place of the main task's button, {x, y} in fractions of the screen, for tutorial steps; or
  /// nil.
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
