// The scorpion: it rears up, then lets a fan of stings fly the way it looks.
#include "Battle/Bosses/BattleBossBase.h"
#include "Battle/World/SpriteFactory.h"

class BattleBoss4 : public BattleBossBase {
  SCP_CLASS(BattleBoss4, BattleBossBase)
  static constexpr int SKILL_SHOT = FIRST_SKILL_STATE, STING_GROUP = 12;

  int firstStateOf(int skillId) const override { return skillId == SHOT_ATTACK_SKILL_ID ? SKILL_SHOT : 0; }

  void handleActionOver() override {
    if (m_nState != SKILL_SHOT) return BattleBossBase::handleActionOver();
    setState(ST_STAND);
    BulletGroup::fire(STING_GROUP, m_position, m_nFaceAngle, ShotInf::of(*this));
  }
};

SCP_METHODS(BattleBoss4)
SPRITE_CLASS(BattleBoss4)
