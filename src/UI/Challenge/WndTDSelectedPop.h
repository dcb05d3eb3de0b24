// The difficulty picker of the endless and the dodge mode. It starts a run, or sweeps one.
#pragma once

#include "UI/Window.h"

struct WaveModeInfo;

class WndTDSelectedPop : public Window {
  UI_WINDOW(WndTDSelectedPop, Window)

 public:
  /// Opens the picker for a WaveModeInfo::Type; without one for that of the last opening.
  static void onOpenWnd(const Value& type = nil);
  explicit WndTDSelectedPop(const WaveModeInfo& mode) : Window({.closeSound = {}}), m_mode(mode) {}

  /// Gives the place of the start button, for tutorial steps.
  static Value getBtnLeadPos() { return getPosition("btnStart"); }

 private:
  void onOpen() override;
  void showDifficulties();
  /// Gives the chosen difficulty, from 1 to 4; 0 while none is open.
  int difficulty() const;
  /// Tells whether a difficulty is selected, and else asks the player to choose one.
  bool chkDifficulty() const;

  void onStart();
  void onQuickStart();
  void chkVipRaids();
  void parseSweep(const Table& reply);

  const WaveModeInfo& m_mode;
};
