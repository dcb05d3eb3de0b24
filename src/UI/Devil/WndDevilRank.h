// The two boards of damage dealt to devils, in one fight and in all, with what their places pay.
#pragma once

#include "UI/Devil/WndDevilPanel.h"
#include "UI/PopUp.h"

class WndDevilRank : public DevilPage {
  UI_WINDOW(WndDevilRank, DevilPage)

 public:
  WndDevilRank() : DevilPage(true) {}
  static void onOpenWnd() { open(); }

 private:
  void onOpen() override;
  void _scheduleTime();
  void showRanking(std::string_view list, const Record& board);
  void showTab(int tab);
  void onOneHurtBtn() { showTab(0); }
  void onAllHurtBtn() { showTab(1); }
  void onBack() override;
  void onInfo() override;

  int m_tab = 0;
};

/// What the places of both boards pay, in the server's words.
class CellDevilRankExplain : public PopUp {
  UI_WINDOW(CellDevilRankExplain, PopUp)

 public:
  CellDevilRankExplain()
      : PopUp({.panel = "conParent", .flyIn = Fly{{-0.5, 0.5}, 0.25}, .flyOut = Fly{{1.5, 0.5}, 0.25}}) {}
  static void onOpenWnd() { open(); }
  static Ref<HXUIElement> createOneAwardExplain(std::string_view rank, std::string_view reward);

 private:
  void onOpen() override;
  void onTick();
  void showRules(std::string_view table, const Value& ranks, const Value& rewards);
};
