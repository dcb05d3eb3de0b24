// The war of guilds: its bosses and, for the chosen one, his life and the bonus positions around him.
#pragma once

#include "UI/Window.h"

class WndConsortiasFlightPanel : public Window {
  UI_WINDOW(WndConsortiasFlightPanel, Window)

 public:
  WndConsortiasFlightPanel() : Window({.cover = Cover::Scene}) {}
  /// Opens the window on the boss that was chosen last.
  static void openWnd();
  /// Gives the bonus of a position as a line of text. The value is in percent.
  static std::string getEffectStringByTypeAndValue(int type, const Value& value);

  void choose(const Value& bossId);

 private:
  void onOpen() override;
  void onFight();
  void requestBoss();
  void parse_WARBOSS_GetWarInfoOk(const Table& reply);
  void parse_WARBOSS_GetBossInfoOk(const Table& reply);
};

class CellWarBoss : public Cell {
  UI_VIEW(CellWarBoss, Cell)

 public:
  void updateUICell() override;

 private:
  void onOpen() override {}  // a tab doesn't pop up
  void onChoose();
};

class CellWarPosition : public Cell {
  UI_VIEW(CellWarPosition, Cell)

 public:
  void updateUICell() override;

 private:
  void onAttack();
  void attack();
};
