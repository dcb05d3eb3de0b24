// The guilds of the game server, for a player who has none: he applies to one or founds his own.
#pragma once

#include "UI/ListWindow.h"

class WndConsortiaList : public ListWindow {
  UI_WINDOW(WndConsortiaList, ListWindow)

 public:
  WndConsortiaList();
  /// Tells the open window, if there is one, that a new list has been stored.
  static void showStoredList();
  /// Opens the player's guild in place of the list.
  void enterGuild();

 private:
  void onOpen() override;
  void requestList() override;
  Ref<Table> getDataInfoList() override;
  void updateUIWnd() override;

  void onCreate();
  void parse_CONSORTIA_ApplyJoinConsortiaOk(const Table& reply);
};

class CellConsortia : public Cell {
  UI_VIEW(CellConsortia, Cell)

 public:
  void updateUICell() override;

 private:
  void onApply();
};
