// The challenge hub: a column each for the endless, the dodge and the limits mode, with its tries and drops.
#pragma once

#include "UI/Window.h"

class WndTDChallengePanel : public Window {
  UI_WINDOW(WndTDChallengePanel, Window)

 public:
  WndTDChallengePanel();
  static void openTDChallengePanel();
  /// Makes the hub come back after the battle.
  static void onDelayTDChallenge();
  /// Asks the server anew, if the hub is open or hidden.
  static void updateWndStuff();

  // These show a mode's tries, and a halo while there are some.
  void updateTdEndlessNumAndState(int tries);
  void updateTdDodgeNumAndState(int tries);
  void updateTdUltimateNum(int tries);

  // For tutorial steps.
  static Value getBtnEndlessPos() { return getPosition("btnEndlessMode"); }
  static Value getBtnAvoidPos() { return getPosition("btnAvoidMode"); }
  static Value getBtnLimitsPos() { return getPosition("btnLimitsMode"); }

  /// A column of a mode that comes in waves.
  struct Column;

 private:
  void onOpen() override;
  void onEntered() override;
  void onClosed() override;
  void onInfo() override;
  void parse_TDDEKARON_GetTdDekaronInfoOk(Table& reply);

  /// Follows the records: the drops, and the tries, which purchases and other windows change.
  void _scheduleTime();
  void displayPlayerData();
  void showColumn(const Column& column);
  void showTries();
  void showTriesOf(const Column& column, int tries);
  void showDrops(std::string_view table, std::string_view member);

  void onEndlessModeFunction();
  void onAvoidModeFunction();
  void onLimitsModeFunction();
  void onBuyEndLessModelCount();
  void onBuyEludeModelCount();
  void pickDifficulty(const Column& column);

  bool m_bIsDrawn = false;
};
