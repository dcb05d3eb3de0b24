// The player's friends, those who are online first. A tap on one shows him.
#pragma once

#include "UI/ListWindow.h"

class WndFriends : public ListWindow {
  UI_WINDOW(WndFriends, ListWindow)

 public:
  WndFriends();
  static void onOpenWnd();

 private:
  void onOpen() override;
  void requestList() override;
  Ref<Table> getDataInfoList() override;
  void updateUIWnd() override;
  void parse_FRIEND_GetFriendListOk(const Table& reply);
};

class CellFriend : public Cell {
  UI_VIEW(CellFriend, Cell)

 public:
  void updateUICell() override;

 private:
  void onLook();
};
