// The player's settings. Each takes effect, and is saved, as soon as it is switched.
#pragma once

#include "UI/PopUp.h"

class WndSetUp : public PopUp {
  UI_WINDOW(WndSetUp, PopUp)

 public:
  static void openWnd();

 private:
  void onOpen() override;
  void onSwitch();
  /// Sends the gift code that stands in the field.
  void onExchange();
  void parse_EXCHANGECODE_SendExchangeCodeOk(const Table& reply);
  void onLogOut();
};

/// The switches of music and sounds, here and in the pause of a battle.
class CellAudioSwitches : public View {
  UI_VIEW(CellAudioSwitches, View)

 private:
  void onOpen() override;
  void onMusic();
  void onEffects();
};
