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
  /// The limit is the server's, where it names one.
  void takeBattleTime();
  /// Which of so many wave points of the map, from 0, is the boss's place.
  virtual int choosePoint(int /*count*/) const { return 0; }

  Weak<CommonEnemy> m_tCurBoss;

 private:
  Point _getBossInitPoint() const;
};
