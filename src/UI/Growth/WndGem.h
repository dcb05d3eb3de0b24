// Gems are set into the holes of the body's slots, taken out, and merged with their like from the bag.
#pragma once

#include "UI/Growth/GrowthWindow.h"

class WndGem : public GrowthWindow {
  GROWTH_WINDOW(WndGem)

 public:
  static void onOpenWnd();
  static void reFreshAuto() { refresh(); }
  WndGem() : GrowthWindow("Gem", {"GROWTH_INLAY", "GROWTH_MERGE"}) {}

 private:
  void onOpen() override;
  void requestChoices() override;
  void offerChosen() override;
  void parse_SMITHY_GetInlayListOk();
  void parse_SMITHY_GetGemInfoOk(const Table& reply);
};
