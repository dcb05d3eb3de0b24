// The player's mount is ridden or left, and advances by chance; each try that fails blesses the next.
#pragma once

#include "UI/Growth/GrowthWindow.h"

class WndVehicle : public GrowthWindow {
  GROWTH_WINDOW(WndVehicle)

 public:
  static void onOpenWnd();
  /// Tells whether the open window shows a mount that the player rides.
  static bool isRidden();
  WndVehicle() : GrowthWindow("Vehicle") {}

 private:
  void onOpen() override;
  void requestChoices() override;
  void offerChosen() override;
  void parse_PLAYER_GetHorseInfoOk(const Ref<Table>& reply);
  void parse_PLAYER_AdvancedHorseOk(const Table& reply);
  void showMount(const Value& lookCode);

  Ref<Table> m_info;
};
