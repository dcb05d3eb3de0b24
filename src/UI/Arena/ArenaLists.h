// The arena's two lists: the player's last fights, and the top of the ladder.
#pragma once

#include "UI/Window.h"

class WndBattleRecord : public Window {
  UI_WINDOW(WndBattleRecord, Window)

 public:
  WndBattleRecord() : Window({.closeAfter = 0.3}) {}
  static void onOpenWndBattleRecord() { open(); }

 private:
  void onOpen() override;
  void parse_ARENA_GetBattleRecordOk(const Table& reply);
};

class CellBattleRecord : public View {
  UI_VIEW(CellBattleRecord, View)

 public:
  void updatePlayerBattleRecordUI(const Value& fight);

 private:
  void onCheakPlayerInfo();

  Value m_tPlayerInfo;
};

/// The top of the ladder. It stands in place of the hidden arena window: back shows that again, close closes
/// both.
class WndRankingList : public Window {
  UI_WINDOW(WndRankingList, Window)

 public:
  WndRankingList() : Window({.closeAfter = 0.3}) {}
  static void onOpenWndRankingList() { open(); }

  void onBack() override;
  void onClickOut() override;
  void close() override;

 private:
  void onOpen() override;
  void parse_ARENA_GetArenaTopListOk(const Table& reply);
  void parse_ARENA_GetRewardInfoOk(const Table& reply);
  void showRewardInfo(const Table& rules);

  Value m_sPlayerTopRemark = "";
};

class CellRankingList : public View {
  UI_VIEW(CellRankingList, View)

 public:
  /// Draws a player. The root's tag is the row's place, from 0.
  void updateRankingPalyerUI(const Value& player);

 private:
  void onCheakPlayerInfo();

  Value m_tPlayerInfo;
};
