// A hint at a control of the battle, which stands still until the player has followed it.
#pragma once

#include "UI/Window.h"

class CellControlHint : public View {
  UI_VIEW(CellControlHint, View)

 public:
  /// Shows a hint over a control, an element of the view.
  static Ref<CellControlHint> point(const View& view, const HXUIElement& control, std::string_view text);
  static bool isShown();
  /// Ends the hint, which the player has followed, and lets the battle go on.
  void followed();

 private:
  void onOpen() override;
  void onClosed() override;
  /// Keeps the hint over its control and within the screen, whose shape may change.
  void onTick();

  const HXUIElement* m_control = nullptr;
};
