// Congratulates the player on a new best rank in the arena, and shows the diamonds that it has brought.
#pragma once

#include "UI/Window.h"

class WndHistoryBest : public Window {
  UI_WINDOW(WndHistoryBest, Window)

 public:
  /// Queues the window for the return to town, ahead of the arena window. It takes the reply that settled the
  /// fight.
  static void onDelayOpenWndHistoryRanking(const Table& reply);
  /// Opens the window at once, with the same reply.
  static void onOpenWndOther(const Table& reply);

  WndHistoryBest();
  /// Sets what the window shows. The best rank is the one before this fight; 0 or less: there was none.
  void setDataInfoWnd(int bestRank, int rank, int diamonds);

 private:
  void onOpen() override;
  void onSure();
};
