// What the player owns: gold, diamonds and stamina. Each has a button that leads to more.
#pragma once

#include "UI/Window.h"

class CellGoldCount : public View {
  UI_VIEW(CellGoldCount, View)

 private:
  void onOpen() override;
  void onTick();
  void onGold();
  void onTickets();
  void onMobility();
};
