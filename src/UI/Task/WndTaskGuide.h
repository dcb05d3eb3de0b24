// The goal task: what leads to the player's next big item, and how far he is.
#pragma once

#include "UI/PopUp.h"

class WndTaskGuide : public PopUp {
  UI_WINDOW(WndTaskGuide, PopUp)

 private:
  void onOpen() override;
  void onTick();
  void onGo();
};
