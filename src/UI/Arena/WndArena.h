// The arena: the player's standing on the ladder, and three opponents to challenge.
#pragma once

#include <array>

#include "UI/Window.h"

/// The card of one opponent; its data is an ArenaRodeoPlayerInfo record.
class CellCompetitor : public Cell {
  UI_VIEW(CellCompetitor, Cell)

 public:
  /// Draws the opponent on the card of that slot, from 1.
  void updateCompetitorUI(View& parent, const Value& opponent, int location);

 private:
  void onChallenge();
  void onCheckCompetitor();

  int m_nLocation = 0;
};

class WndArena : public Window {
  UI_WINDOW(WndArena, Window)

 public:
  WndArena();
  static void onOpenWndArena();
  /// Queues the window for the return from a fight.
  static void onDelayOpenWndArena();
  /// Shows the hidden window again, or opens one.
  static void onShowWnd();
  /// Takes up a purchase, whether the window is open or not.
  static void _callbackChanllengeDoBuy(int nShopItemType, int nShopItemNum);
  static Value getTeachPos() { return getPosition("btnExchangeRewards"); }
  static Value getChallengePos();

  /// Leaves at once; only the close button lets the window fly out.
  void onClose() override;
  void onBack() override;
  void onInfo() override;

 private:
  void onOpen() override;
  void onEntered() override;
  void requestList();
  void parse_ARENA_GetArenaListOk(const Table& reply);
  void parse_ARENA_ChangePlayerOk(const Table& reply);

  void _scheduleTime();
  void updateProtagonistUI(const Record& arena);
  void updateCompetitorsUI(const Ref<Table>& opponents);
  void showVipText(std::string_view label, int privilege);
  void updateCoolDowns(const Record* arena);
  void showChallengeWait(bool waits);
  void setCompetitorChallengeBtnHalo(bool shows);

  void onCloseWindow() { Window::onClose(); }
  void onChangeRodeo();
  void onChallengeCd();
  void onAddChanllengeCount();
  void onBattleRecord();
  void onRankingList();
  void onExchange();
  void onCheakPlayerInfo();

  std::array<Weak<CellCompetitor>, 3> m_cards;
};
