// A duel with the copy of another player. Both appear, exchange a word, and fight ever more fiercely. Each
// kind of duel tells the server of the winner in its own way.
#pragma once

#include "Battle/Modes/GameControllBattleBase.h"

/// Gives the share of damage that a fighter of this combat power is spared against a much weaker one.
/// vnArenaRate are the server's two rates, in percent: how much stronger he must be, and the most that he is
/// spared.
double arenaCombatPress(double combat, double otherCombat, const Value& vnArenaRate);

class GameControllBattlePvP : public GameControllBattleBase {
  SCP_CLASS(GameControllBattlePvP, GameControllBattleBase)

 public:
  void showRoleAni() override;
  void showBattleBeginAni() override;
  void fightActionEnd() override;
  void update(double clock) override;
  void spriteDie(GameSprite& sprite) override;
  void goToResultPanel(bool cleared, bool late) override;

 protected:
  void init() override;
  void initSprites() override;
  void initFinish() override;

  /// Sends the result of the duel. The fields hold vsPlayerProperty, and vbyPlayerId, vbyWinnerId and
  /// vbyLoserId.
  virtual void settle(const Ref<Table>& fields) = 0;
  /// Settles the duel as lost and leaves it, for kinds in which giving up is losing.
  void settleAndLeave();

  bool m_bPlayerWin = false;

 private:
  void initCombatPress();
  void initCameraPos();
  void talkingEnd();

  double m_nCrazyStamp = 0;
};
