// After a victory: shall the stranger who has helped become a friend?
#pragma once

#include "UI/PopUp.h"

class WndAddRecommendFriend : public PopUp {
  UI_WINDOW(WndAddRecommendFriend, PopUp)

 public:
  /// Offers to befriend a helper, who is one of StageStart::assistRows.
  static void onOpenWnd(const Ref<Table>& helper) { open(helper); }
  explicit WndAddRecommendFriend(Ref<Table> helper);

 private:
  void onOpen() override;
  void _onAdd();
  /// Closes the window at any tap, also right after the request.
  void onClose() override;
  void parse_FRIEND_AddFriendOk(const Table& reply);

  Ref<Table> m_tData;
};
