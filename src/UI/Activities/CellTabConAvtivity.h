// A row of the activities panel's lists: a reward with its progress, a tier or the server-wide count of the
// shared fortune, or the head of its page. Its data decide which layout it shows.
#pragma once

#include "UI/Window.h"

class CellTabConAvtivity : public Cell {
  UI_VIEW(CellTabConAvtivity, Cell)

 public:
  void updateUICell() override;

 private:
  bool useLayout(std::string_view name);
  void showRewards(std::string_view places);
  void updateLimitInfo();
  void updateBlissInfo();
  void updateCountInfo();
  void showRebateHead();

  void onClick();
  void onShareClickBack();
  void onMore();

  int m_nType = 0, m_nCurActivityID = 0;  // of its page
  bool m_hasLayout = false;
};
