// Announces a devil that has just been found, and leads to the devil panel.
#pragma once

#include "UI/PopUp.h"

class WndDevilFound : public PopUp {
  UI_WINDOW(WndDevilFound, PopUp)

 public:
  /// Opens the window. The data may name the devil's picture in "sFile".
  static void onOpenWnd(const Value& tDataIn = nil);
  explicit WndDevilFound(const Value& data) : PopUp({.closeSound = {}}), m_tDataIn(data) {}

 private:
  void onOpen() override;
  void onCheakButton();

  Value m_tDataIn;
};
