// The genes of the player's present star are made one after another; with the last one he evolves.
#pragma once

#include "UI/Growth/GrowthWindow.h"

class WndGene : public GrowthWindow {
  GROWTH_WINDOW(WndGene)

 public:
  static void onOpenWnd();
  static void updateWndStuff() { refresh(); }
  WndGene() : GrowthWindow("Gene") {}

 private:
  void onOpen() override;
  void requestChoices() override;
  void offerChosen() override;
  void parse_PLAYER_GetGeneListOk(const Table& reply);
  void parse_PLAYER_GetGeneInfoOk(Table& reply);
  void parse_PLAYER_CompoundGeneOk();

  Card m_map;
  Value m_evolving;  // the gene that is made and by which he can evolve now, if any
};
