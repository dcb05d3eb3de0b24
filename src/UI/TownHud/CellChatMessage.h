// The latest line of the chat. A tap opens the chat room.
#pragma once

#include "UI/Window.h"

class CellChatMessage : public View {
  UI_VIEW(CellChatMessage, View)

 public:
  static void setCanSee(bool visible);

 private:
  void onOpen() override;
  void onClosed() override;
  void onTick();
  void onTap();
};
