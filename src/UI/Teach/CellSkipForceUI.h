// For testers: a button that skips the forced step of a tutorial, in town and battle. It shows while there is
// one.
#pragma once

#include "UI/Window.h"

class CellSkipForceUI : public View {
  UI_VIEW(CellSkipForceUI, View)

 public:
  /// Adds the button above all else in the scene, unless the build allows no skipping.
  static void addTo(HXUIElement& scene);

 private:
  void onOpen() override;
  void onTick();
  void onSkip();
};
