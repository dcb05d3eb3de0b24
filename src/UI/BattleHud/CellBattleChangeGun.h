// The guns that the player carries, on the control pad: the one in hand in the middle, the next one above it.
// A tap changes them.
#pragma once

#include <span>

#include "UI/Window.h"
#include "platform/ui/widgets.h"

class CellBattleChangeGun : public View {
  UI_VIEW(CellBattleChangeGun, View)

 public:
  /// Adds the control, unless there are fewer than two icons or it is there already. The first gun is in
  /// hand.
  static void addToScene(HXUIElement& parent, std::span<const std::string> icons);
  /// Gives the control on the screen, or null.
  static CellBattleChangeGun* getInstance();

  /// Turns until that gun, counted from 0, is in the middle.
  void doChangeGun(size_t inHand);
  /// Changes the gun as a tap on the button does.
  void onChangeGun();

 private:
  void onOpen() override;
  HXUIElement& slot(size_t gun) const { return child("con" + std::to_string(gun + 1)); }
  HXUIImage& image(size_t gun) const { return child<HXUIImage>("imgGun" + std::to_string(gun + 1)); }

  size_t count_ = 0;
};
