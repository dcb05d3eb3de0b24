// The move stick. While a finger holds it the soldier walks where it points.
#pragma once

#include <optional>

#include "UI/BattleHud/CellControlHint.h"
#include "UI/Window.h"

class CellCompass : public View {
  UI_VIEW(CellCompass, View)

 public:
  /// The one on the screen, or null.
  static CellCompass* getInstance();
  /// Lets go of it, if a finger holds it; whoever walked by it stands. Harmless without a stick.
  static void reset();
  /// Whether it shows.
  static bool getVisible();

  /// Points at the stick; the first touch ends the hint and the tutorial goes on.
  void setNewTeaching(std::string_view text);
  /// Counts as that touch; does nothing while no hint shows.
  void newTeachingTouch();

 private:
  void onOpen() override;
  void onClosed() override;
  bool onTouch(std::string_view event, double x, double y);
  void onTick();
  void letGo();

  bool m_bHeld = false;
  std::optional<double> m_nAngle;  // none: held in its middle
  Ref<CellControlHint> m_hint;
};
