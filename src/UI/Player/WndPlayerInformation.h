// A player: his figure, what he wears and his attributes; of oneself the bag, too.
#pragma once

#include "Records/Record.h"
#include "UI/PopUp.h"

class WndPlayerInformation : public PopUp {
  UI_WINDOW(WndPlayerInformation, PopUp)

 public:
  static void openPlayInfoWnd() { openOwn(false); }
  /// Opens the window on the page of the bag.
  static void openPackWnd() { openOwn(true); }
  /// Asks for another player's information, whose coming opens the window. The server id is that of a player
  /// of another server.
  static void openOtherPlayInfoWnd(int playerId, const Value&, bool isRobot, const Value& serverId);
  /// Shows another player, a PlayerInfo record.
  static void showOther(const Value& player);
  /// Redraws the player's own window when his data have come anew.
  static void setBtnPackStatus(bool hasCome);

  /// Makes the window of another player, or without one that of the player himself.
  explicit WndPlayerInformation(Ref<Record> other, bool showsPack = false)
      : PopUp({.cover = Cover::Scene}), m_other(std::move(other)), m_showsPack(showsPack) {}

 private:
  static void openOwn(bool showsPack);
  void onOpen() override;
  void onPage();
  void showPage();
  void showPlayer();
  void showWorn(const Record& player);
  void showAttributes(const Record& player);
  void onAddFriend();
  void parse_FRIEND_AddFriendOk(const Table& reply);
  void parse_Changed();

  Ref<Record> m_other;
  bool m_showsPack;
};
