// A hint at a control of the battle, which stands still until the player has followed it.
#pragma once

#include "UI/Window.h"

class CellControlHint : public View {
  UI_VIEW(CellControlHint, View)

 public:
  /// Over the control, an element of that view.
  static Ref<CellControlHint> point(const View& view, const HXUIElement& control, std::string_view text);
  static bool isShown();
  /// The player has done it: the battle goes on.
  void followed();

 private:
  void onOpen() override;
  void onClosed() override;
};
