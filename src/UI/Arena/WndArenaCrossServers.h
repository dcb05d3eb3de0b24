// The cross-server arena: the player's figures of the season, and his opponents from other servers.
#pragma once

#include "UI/Window.h"

class WndArenaCrossServers : public Window {
  UI_WINDOW(WndArenaCrossServers, Window)

 public:
  WndArenaCrossServers()
      : Window({.cover = Cover::Scene, .buttons = StandardButtons{.back = true, .info = true}}) {}
  static void onOpenWnd();
  /// Queues the window for the return from a fight.
  static void onDelayOpenWnd();
  /// Takes up bought tries or refreshes: their number is then what the purchase grants.
  static void buyOkCallBack(int shopItem, int granted);
  /// Gives the record PlayerArenaCrossServers; null until the first list since the login.
  static Record* season();

  void onBack() override;
  void onInfo() override;

 private:
  void onOpen() override;
  void requestList(bool isRefresh);
  void parse_ARENA_GetChallengeListOk(const Table& reply);
  void showFigures();

  void onClickBillboard();
  void onClickGiftBag();
  void onClickShop();
  void onClickRefresh() { requestList(true); }
  void onClickAdd();
  void onClickAddRefresh();
};

/// The card of one opponent; its data is an ArenaRodeoPlayerInfo record, its tag its place from 0.
class CellArenaCrossServersRodeoPlayer : public Cell {
  UI_VIEW(CellArenaCrossServersRodeoPlayer, Cell)

 public:
  void updateUICell() override;

 private:
  void onClickRodeoPyaler();
  void onClickTiaozhan();
};
