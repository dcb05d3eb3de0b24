// Offers to sweep a stage of the bio-base for tickets, or to fight it.
#pragma once

#include "Records/Record.h"
#include "UI/Window.h"

class WndBiobaseRaids : public Window {
  UI_WINDOW(WndBiobaseRaids, Window)

 public:
  /// Opens the window for a stage's BioMonster record.
  static WndBiobaseRaids* onOpenWnd(Record& node) { return open(node); }
  explicit WndBiobaseRaids(Record& node)
      : Window({.closeSound = {}, .panel = "conFather", .flyIn = Fly{{0, 0.5}}}), m_tData(&node) {}

 private:
  void onOpen() override;
  void updateUIWnd();
  int index() const { return m_tData->get("Index").integer(); }
  void onRaids();
  void parse_POINTS_RaidsBiochemistryPointsOk();
  void onPlayGame();

  Ref<Record> m_tData;
};
