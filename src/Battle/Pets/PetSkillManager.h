// The skills of one pet in a battle. Those of its ordinary attacks queue up as they cool down and take turns;
// one waits for its anger.
#pragma once

#include <deque>

#include "Battle/Pets/PetSkill.h"

class PetSkillManager {
 public:
  /// Makes the skills of a list of SkillInfo records, which may be null. The pet has its effect pool by now.
  PetSkillManager(Pet& pet, const Table* entries);

  void updateSkill(double clock);
  // These release a skill, and tell whether there was one.
  bool doCDSkill(double clock);
  bool doAngerSkill();

 private:
  Pet& m_tSprite;
  std::vector<Ref<PetSkill>> m_tPetSkillList;
  std::vector<PetSkill*> m_tCDSkillList;
  std::deque<PetSkill*> m_tCanUseSkillList;
  PetSkill* m_tAngerSkill = nullptr;
  double m_nPublicCdTimeStamp = 0, m_nAttackStamp = 0;
};
