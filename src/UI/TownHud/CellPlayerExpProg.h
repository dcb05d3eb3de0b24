// The player's level and experience, along the bottom of the town.
#pragma once

#include "UI/Window.h"

class CellPlayerExpProg : public View {
  UI_VIEW(CellPlayerExpProg, View)

 private:
  void onOpen() override;
  void onTick();
};
