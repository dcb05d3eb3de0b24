// The monster teleports to the soldier.
#include "Battle/Abilities/FeatureSkill.h"
#include "Battle/World/World.h"
#include "Global/State/GlobalDefine.h"

namespace {
// Moves the monster by doTransfer. One that is dying, imprisoned or frozen stays put, and as the
// test comes first, the sound isn't played either.
class FeatureSkillTransfer : public FeatureSkill {
  using FeatureSkill::FeatureSkill;

  void doSkill() override {
    if (m_tSprite.isDying() || m_tSprite.m_bIsImprison || m_tSprite.m_tBufferMgr.find("BuffFrozen")) return;
    world().playSound(GlobalDefine::tAudioDefine::FIGHT_COMMONENEMY_CONVEY);
    m_tSprite.doTransfer();
  }
};
FEATURE_SKILL(FeatureSkillTransfer)
}  // namespace
