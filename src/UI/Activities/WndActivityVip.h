// The players who have reached the VIP level of one tier of the shared fortune.
#pragma once

#include "UI/Window.h"

class WndActivityVip : public Window {
  UI_WINDOW(WndActivityVip, Window)

 public:
  static void openWnd(int tierId, int vipLevel) { open(tierId, vipLevel); }
  WndActivityVip(int tierId, int vipLevel);
  int vipLevel() const { return m_nVipLevel; }

 private:
  void onOpen() override;
  void onEntered() override;
  /// Gives the tier's record; null when the panel's list no longer has it.
  Record* tier() const;
  void parse_ACTIVITIES_GetVipPlayerListOk(const Table& reply);
  void showPlayers(const Table& players);

  int m_nParentID, m_nVipLevel;
};

/// A row for one of the players.
class CellActivityVip : public Cell {
  UI_VIEW(CellActivityVip, Cell)

 public:
  void updateUICell() override;

 private:
  void onPlayerInfo();
};
