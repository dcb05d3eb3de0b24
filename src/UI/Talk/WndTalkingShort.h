// Stands at the edge of the screen while the player is near an NPC: a tap begins the talk.
#pragma once

#include "UI/Window.h"

class WndTalkingShort : public View {
  UI_VIEW(WndTalkingShort, View)

 public:
  void onShowDetail();

 private:
  void onOpen() override;
};
