// The killer: he vanishes in a flash, and his strike falls where the soldier stands.
#include "Battle/Bosses/BattleBossBase.h"
#include "Battle/World/SpriteFactory.h"
#include "Battle/World/World.h"

class BattleBoss2 : public BattleBossBase {
  SCP_CLASS(BattleBoss2, BattleBossBase)
  static constexpr int FLASH_OUT = FIRST_SKILL_STATE, STRIKE_GROUP = 1002;

  int firstStateOf(int skillId) const override { return skillId == FLASHOUT_ATTACK_SKILL_ID ? FLASH_OUT : 0; }

  void setState(int state) override {
    // The ring of light disappears with him and returns with whatever state follows, even if the
    // attack is broken off.
    if (m_armatureLightRing) m_armatureLightRing->setVisible(state != FLASH_OUT);
    BattleBossBase::setState(state);
  }

  void handleActionOver() override {
    if (m_nState != FLASH_OUT) return BattleBossBase::handleActionOver();
    // He stands again whether or not there is a soldier. The strike starts at the soldier's
    // position of this moment, so moving during the flash doesn't avoid it.
    setState(ST_STAND);
    if (const Actor* role = world().role)
      BulletGroup::fire(STRIKE_GROUP, role->m_position, getAngleToTarget(*role), ShotInf::of(*this));
  }
};

SCP_METHODS(BattleBoss2)
SPRITE_CLASS(BattleBoss2)
