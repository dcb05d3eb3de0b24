// One skill of a pet. Its row names the class and says what it does; the pet's record says how it is
// released.
#pragma once

#include "ClientData/Tables/SkillProcess.h"

class Pet;

class PetSkill : public Shared {
 public:
  /// Where its bullets start; from RELEASE_TYPE_ALLFRIEND on, who gets its buff.
  enum ReleaseType : int {
    RELEASE_TYPE_BARRAGE = 1,
    RELEASE_TYPE_TARGETAOE,
    RELEASE_TYPE_TARGETPOINT,
    RELEASE_TYPE_SELFAOE,
    RELEASE_TYPE_ALLFRIEND,
    RELEASE_TYPE_OWNER,
    RELEASE_TYPE_SELF
  };
  enum PetSkillType : int { PET_SKILL_TYPE_ATTACK = 1, PET_SKILL_TYPE_ANGER, PET_SKILL_TYPE_PASSIVE };

  /// Makes the skill of a SkillInfo record. Gives null when there is no such row, or it names no pet's skill.
  static Ref<PetSkill> create(const Record& entry);

  virtual void update(Pet& /*pet*/, double /*clock*/) {}
  /// Casts the skill: the pet starts an animation, at whose key frames the skill acts.
  virtual void doSkill(Pet& pet);
  bool isBuffSkill() const { return m_nReleaseType > RELEASE_TYPE_SELFAOE; }

  PlayerSkillLevel m_tSkillData;
  PetSkillType m_nPetSkillType = PET_SKILL_TYPE_ATTACK;
  ReleaseType m_nReleaseType = RELEASE_TYPE_BARRAGE;
  bool m_bPreludeEffect = false;  // the monsters around the owner are pushed away
  double m_nCdTimeStamp = 0;      // when its cool-down began
};
