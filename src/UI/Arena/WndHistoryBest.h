// Congratulates the player on a new best rank in the arena, and shows the diamonds that it has brought.
#pragma once

#include "UI/Window.h"

class WndHistoryBest : public Window {
  UI_WINDOW(WndHistoryBest, Window)

 public:
  /// Queues it for the return to town, ahead of the arena window. Gets the reply that settled the fight.
  static void onDelayOpenWndHistoryRanking(const Table& reply);
  /// Opens it at once, with the same reply.
  static void onOpenWndOther(const Table& reply);

  WndHistoryBest();
  /// The best rank is the one before this fight; 0 or less: there was none.
  void setDataInfoWnd(int bestRank, int rank, int diamonds);

 private:
  void onOpen() override;
  void onSure();
};
