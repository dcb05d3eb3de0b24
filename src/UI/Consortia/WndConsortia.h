// The player's guild: its information, members, donations and technologies, and the ways to its battles.
#pragma once

#include "UI/Window.h"

class WndConsortia : public Window {
  UI_WINDOW(WndConsortia, Window)

 public:
  WndConsortia() : Window({.cover = Cover::Scene}) {}
  /// Opens the guild, or for a player without one the list of guilds.
  static void openWnd();
  /// Leads from the list of guilds to the player's guild when he has become a member, and closes its windows
  /// when he is none any more.
  static void followMembership();
  /// Lets the town after the coming battle open the guild, and over it the window that `openBattleWindow`
  /// opens.
  static void reopenAfterBattle(void (*openBattleWindow)());

 private:
  enum Page { Information, Members, Donation, Technologies };

  void onOpen() override;
  void onTab();
  void requestPage();
  void onTick();
  void showInformation(const Record& guild);
  void showDonation(const Record& guild);
  void showList(std::string_view table, std::string_view list, NewCell cell);

  void onBoss();
  void onWar();
  void onLeave();
  void onDonateGold();
  void onDonateDiamonds();
  void parse_CONSORTIA_DonateOk(const Table& reply);

  Page m_page = Information;
};

class CellConsortiaMember : public Cell {
  UI_VIEW(CellConsortiaMember, Cell)

 public:
  void updateUICell() override;
};

class CellConsortiaTechnology : public Cell {
  UI_VIEW(CellConsortiaTechnology, Cell)

 public:
  void updateUICell() override;

 private:
  void onOpen() override {}  // the list is built anew after each study, and shouldn't pop up again
  void onStudy();
};
