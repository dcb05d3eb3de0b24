// A battle against one boss, whom the server describes and who is there from the start.
#pragma once

#include "Battle/Modes/GameControllBattleBase.h"

class CommonEnemy;

class GameControllBattleOneBoss : public GameControllBattleBase {
  SCP_CLASS(GameControllBattleOneBoss, GameControllBattleBase)

 public:
  void fightActionEnd() override;
  void spriteDie(GameSprite& sprite) override;
  void connectStatusCallBack(bool connected) override { setWaitsForServer(!connected); }

 protected:
  void init() override;
  void initSprites() override;
  void initFinish() override;
  /// Takes the time limit that the server names, if it does.
  void takeBattleTime();
  /// Chooses the boss's place among the map's wave points, of which there are so many, counted from 0.
  virtual int choosePoint(int /*count*/) const { return 0; }

  Weak<CommonEnemy> m_tCurBoss;

 private:
  Point _getBossInitPoint() const;
};
