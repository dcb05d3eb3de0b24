// The goal task: what leads to the player's next big item, and how far he is.
#pragma once

#include "UI/Window.h"

class WndTaskGuide : public Window {
  UI_WINDOW(WndTaskGuide, Window)

 private:
  void onOpen() override;
  void onTick();
  void onGo();
};
