// A mine: what it yields, who guards it, and the way into its battle.
#pragma once

#include "Protocol/Stages/DuelEntry.h"
#include "UI/PopUp.h"

class WndTreasurePop : public PopUp {
  UI_WINDOW(WndTreasurePop, PopUp)

 public:
  enum Type { Own = 9, Public = 10 };
  static void openWnd(int mineId, int type);

  /// Asks for the battle of the mine that was challenged last; after a defeat also without a window.
  static void onStartChallenge();

  WndTreasurePop(int mineId, int type) : m_mineId(mineId), m_type(type) {}

 private:
  void onOpen() override;
  void requestInfo();
  void onChallenge();
  void parse_MineInfoOk(Table& reply);
  void parse_TREASURE_GetOpenMineInfoOk(Table& reply);
  void parse_TREASURE_GetChallengeLogOk(const Table& reply);
  std::string holdingOf(const Table& mine, double passed) const;

  int m_mineId, m_type;
  std::optional<DuelEntry::Challenge> m_holder;  // he is fought in place of the guards
  std::string m_holding, m_challenges;           // what shows of a public mine
};
