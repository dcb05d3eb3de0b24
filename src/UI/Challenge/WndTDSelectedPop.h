// The difficulty picker of the endless and the dodge mode. It starts a run, or sweeps one.
#pragma once

#include "UI/Window.h"

struct WaveModeInfo;

class WndTDSelectedPop : public Window {
  UI_WINDOW(WndTDSelectedPop, Window)

 public:
  /// For a WaveModeInfo::Type; without one for that of the last opening.
  static void onOpenWnd(const Value& type = nil);
  explicit WndTDSelectedPop(const WaveModeInfo& mode) : Window({.closeSound = {}}), m_mode(mode) {}

  /// For a tutorial step: the start button.
  static Value getBtnLeadPos() { return getPosition("btnStart"); }

 private:
  void onOpen() override;
  void onClosed() override;
  void showDifficulties();
  /// From 1 to 4; 0 while none is open.
  int difficulty() const;
  /// Asks the player to choose one when none is selected.
  bool chkDifficulty() const;

  void onStart();
  void onQuickStart();
  void chkVipRaids();
  void parseSweep(const Table& reply);

  const WaveModeInfo& m_mode;
};
