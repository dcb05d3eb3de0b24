// The end of a duel in the arena: the two face to face, and what it has brought the player.
#pragma once

#include "Protocol/Player/PlayerDress.h"
#include "UI/Results/ResultWindow.h"

struct ArenaResult {
  struct Side {
    std::string name;
    bool isMan = true;
    PlayerLook look = {};  // as he fought; without one a picture of his sex stands for him
  };
  Side left, right;  // the player, his opponent
  bool m_bIsWin = false;
  int m_nPlayerRankNumber = 0;  // ranks that he has risen or fallen
  int m_nPlayerHonor = 0;
};

class WndArenaResult : public ResultWindow {
  UI_WINDOW(WndArenaResult, ResultWindow)

 public:
  /// Ends the controls, and opens the window a moment later unless the battle has been left by then.
  static void onOpenWnd(const ArenaResult& result);
  explicit WndArenaResult(ArenaResult result) : m_result(std::move(result)) {}

 private:
  void onOpen() override;
  void showSide(const std::string& side, const ArenaResult::Side& player, bool hasWon);
  void onBackTown();

  ArenaResult m_result;
};
