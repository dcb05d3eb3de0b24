// The robot: it jumps, and the soldier doesn't outlive its landing.
#include "Battle/Bosses/BattleBossBase.h"
#include "Battle/World/SpriteFactory.h"

class BattleBoss3 : public BattleBossBase {
  SCP_CLASS(BattleBoss3, BattleBossBase)
  static constexpr int JUMP_ATTACK = FIRST_SKILL_STATE;

  int firstStateOf(int skillId) const override {
    return skillId == JUMP_ROBOT_ATTACK_SKILL_ID ? JUMP_ATTACK : 0;
  }

  bool updateLogic(double clock) override {
    // It turns towards the soldier for as long as the jump lasts.
    if (m_nState == JUMP_ATTACK) setFaceToRole();
    return BattleBossBase::updateLogic(clock);
  }

  void handleActionOver() override {
    if (m_nState != JUMP_ATTACK) return BattleBossBase::handleActionOver();
    // Standing first clears m_bIsUseAttackSkill through setState, so the boss is free again.
    // disAttackRole then asks for no distance.
    setState(ST_STAND);
    disAttackRole();
  }
};

SCP_METHODS(BattleBoss3)
SPRITE_CLASS(BattleBoss3)
