// Opens the tutorial of the first battle, which waits until the player has read it.
#pragma once

#include "UI/PopUp.h"

class WndGuideStart : public PopUp {
  UI_WINDOW(WndGuideStart, PopUp)

 public:
  static void openWnd();
  WndGuideStart();
  void dismiss(int answer) override;
  void close() override;
};
