// The player's level and experience, along the bottom of the town.
#pragma once

#include "UI/Hud/Hud.h"

class CellPlayerExpProg : public View {
  UI_VIEW(CellPlayerExpProg, View)

 private:
  void onOpen() override;
  void onTick();
};
