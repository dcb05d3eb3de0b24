// The wishing well: diamonds thrown in come back in a number that the server chooses.
#pragma once

#include "UI/Window.h"

class WndWishingWell : public Window {
  UI_WINDOW(WndWishingWell, Window)

 public:
  WndWishingWell() : Window({.cover = Cover::Sprites, .buttons = StandardButtons{.close = false}}) {}
  static void onOpenWnd() { open(); }

 private:
  void onOpen() override;
  void onClose() override;
  void close() override;
  void parse_ACTIVITIES_GetWishPoolInfoOk(const Table& reply);
  void parse_ACTIVITIES_ReceiveWishPoolOk(const Table& reply);
  void onClickWishingBtn();
  void endWish(int diamonds, bool isLast);
  void showEffect(std::string_view layout);

  std::optional<int> m_nNeedDiamond;  // none until the server has named its terms
  bool m_isWishing = false;
};
