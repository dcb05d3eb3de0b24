// Runs the abilities of one monster. Those with a cooldown queue up, and one of them is cast every three
// seconds.
#pragma once

#include "Battle/Monsters/MonsterParams.h"
#include "core/ref.h"

class Actor;
class FeatureSkill;

class FeatureSkillManager {
 public:
  FeatureSkillManager();
  ~FeatureSkillManager();

  /// Gives the owner these abilities in place of his former ones. One without a row or a class is left out.
  void init(Actor& owner, const FeatureSkillList& skills);
  void updateSkill(double clock);
  void doConditionSkill(SkillEvent event);

 private:
  void _doCDSkill(double clock);

  Actor* m_tSprite = nullptr;
  Pool::Vector<Ref<FeatureSkill>> m_tFeatureSkillList;
  Pool::Vector<FeatureSkill*> m_tCanUseSkillList;  // the queue; one may stand in it more than once
  double m_nPublicCdTimeStamp = 0;
};
