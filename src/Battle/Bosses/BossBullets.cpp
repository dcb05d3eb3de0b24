// What the bosses' own attacks shoot.
#include "Battle/Bosses/BattleBossBase.h"
#include "Battle/Bullets/Bullet.h"
#include "Battle/World/SpriteFactory.h"

/// A sting. It hits as a skill does, whatever its group says, and knocks back by its speed.
class ScorpionBullet : public Bullet {
  SCP_CLASS(ScorpionBullet, Bullet)

  AttInf getAttInf() override {
    return {.tAttacker = this,
            .nAtt = getPro(PRO_ATT),
            .nAttType = ATT_TYPE_SKILL,
            .nAttributesType = m_nAttributeType,
            .nHitBackSpeed = m_tMoveCtrl.getSpeed() / 4,
            .nHitBackAngle = m_nMoveAngle,
            .nBuffPara1 = {},
            .nBuffPara2 = {}};
  }
};

/// The flash strike: it hits like a sting but stays where it falls, and ends with the soldier's death, hit or
/// miss.
class KofBullet : public ScorpionBullet {
  SCP_CLASS(KofBullet, ScorpionBullet)

 public:
  KofBullet() { m_anchor = {0.48, 0.59}; }

  void updateMove(double) override {}
  void dead() override {
    ScorpionBullet::dead();
    killRole();
  }
};

SCP_METHODS(ScorpionBullet)
SPRITE_CLASS(ScorpionBullet)
SCP_METHODS(KofBullet)
SPRITE_CLASS(KofBullet)
