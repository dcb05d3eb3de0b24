// A monster that leaves a fire ball where it dies, whatever abilities its spawn point has to give.
#include "Battle/Monsters/CommonEnemy.h"
#include "Battle/World/SpriteFactory.h"

class RevengeEnemy : public CommonEnemy {
  SCP_CLASS(RevengeEnemy, CommonEnemy)
  static constexpr FeatureSkillEntry REVENGE{9, 1};

  void onCreated() override {
    CommonEnemy::onCreated();
    setFeatureSkills({REVENGE});
  }
  void initFeatureSkill(FeatureSkillList&, int) override {}
};

SCP_METHODS(RevengeEnemy)
SPRITE_CLASS(RevengeEnemy)
