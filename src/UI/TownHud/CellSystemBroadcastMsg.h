// Messages of the system and of the world chat that run across the screen, one after the other.
#pragma once

#include <deque>

#include "UI/Window.h"

class CellSystemBroadcastMsg : public View {
  UI_VIEW(CellSystemBroadcastMsg, View)

 public:
  /// Gives the ticker on the screen, or null. Only tests call this so far.
  static CellSystemBroadcastMsg* getScpObject();
  /// Queues a message for the ticker on the screen. A full queue drops its oldest line, of a player if it has
  /// one.
  static void enqueue(const Ref<Table>& message);

  /// Chat messages that wait, as the server sent them. Special ones come first.
  std::deque<Ref<Table>> m_tbMsgQueue, m_tbMsgQueueSpecial;

 private:
  void onOpen() override;
  void onClosed() override;
  void onTick();
  void run(const Table& message);
  void onEnd(HXUIElement& text);
};
