// The boss of the war that all players fight together. It has no attack of its own.
#include "Battle/Bosses/BattleBossBase.h"
#include "Battle/World/SpriteFactory.h"

class BattleBossWar : public BattleBossBase {
  SCP_CLASS(BattleBossWar, BattleBossBase)
};

SCP_METHODS(BattleBossWar)
SPRITE_CLASS(BattleBossWar)
