// A mine: what it yields, who guards it, and the way into its battle.
#pragma once

#include "Protocol/Stages/DuelEntry.h"
#include "UI/PopUp.h"

class WndTreasurePop : public PopUp {
  UI_WINDOW(WndTreasurePop, PopUp)

 public:
  enum Type { Own = 9, Public = 10 };
  static void openWnd(int mineId, int type);

  // Also without a window: after a battle the same mine can be fought again.

  /// The battle of the last challenged mine starts when the answer is GlobalDefine::MsgBoxRet::RET_CONFIRM.
  static void onStartChallenge(int answer);
  /// Enters the battle.
  static void parse_TREASURE_BeginMineOk(const Table& reply);

  WndTreasurePop(int mineId, int type) : m_mineId(mineId), m_type(type) {}

 private:
  void onOpen() override;
  void onChallenge();
  void parse_MineInfoOk(Table& reply);

  int m_mineId, m_type;
  std::optional<DuelEntry::Challenge> m_holder;  // he is fought in place of the guards
};
