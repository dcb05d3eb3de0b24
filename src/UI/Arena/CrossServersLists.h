// The two lists of the cross-server arena: the season's ranking, and the packs for winning streaks.
#pragma once

#include "UI/ListWindow.h"

class WndArenaCrossServersRanking : public ListWindow {
  UI_WINDOW(WndArenaCrossServersRanking, ListWindow)

 public:
  WndArenaCrossServersRanking();
  static void onOpenWnd() { open(); }

 private:
  void onOpen() override;
  void requestList() override;
  Ref<Table> getDataInfoList() override;
  void updateUIWnd() override;
  void parse_ARENA_GetChallengeTopListOk(const Table& reply);

  int m_nMyrank = 0;
  Ref<Table> m_tMyAwardDataList;  // null while the player is in no row
};

class CellTabConArenaCrossServersRanking : public Cell {
  UI_VIEW(CellTabConArenaCrossServersRanking, Cell)

 public:
  void updateUICell() override;

 private:
  void showRewards(const Ref<Table>& items);
  void onCheakPlayerInfo();
};

class WndArenaCrossServersWinningAward : public ListWindow {
  UI_WINDOW(WndArenaCrossServersWinningAward, ListWindow)

 public:
  WndArenaCrossServersWinningAward();
  static void onOpenWnd() { open(); }
  /// Asks for a pack, an ArenaCrossServersWinningAward record.
  void claim(Record& pack);

 private:
  void onOpen() override;
  void requestList() override;
  Ref<Table> getDataInfoList() override;
  void updateUIWnd() override;
  void parse_ARENA_GetStraightPackListOk(Table& reply);
};

class CellArenaCrossServersWinningAward : public Cell {
  UI_VIEW(CellArenaCrossServersWinningAward, Cell)

 public:
  void updateUICell() override;

 private:
  void onReceive() { parent<WndArenaCrossServersWinningAward>()->claim(record()); }
};
