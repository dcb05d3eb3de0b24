// The player's settings. Each holds, and is saved, as soon as it is switched.
#pragma once

#include "UI/PopUp.h"

class WndSetUp : public PopUp {
  UI_WINDOW(WndSetUp, PopUp)

 public:
  static void openWnd();

 private:
  void onOpen() override;
  void onSwitch();
};

/// Music and sounds, here and in the pause of a battle.
class CellAudioSwitches : public View {
  UI_VIEW(CellAudioSwitches, View)

 private:
  void onOpen() override;
  void onMusic();
  void onEffects();
};
