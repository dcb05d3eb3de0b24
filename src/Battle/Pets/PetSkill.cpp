/*
 * Turns a pet's skill record into a skill object, whose class is chosen by the table row for its
 * id and level. The classes enter the factory by name when the program loads, and create then
 * fills in the row and the release settings. A skill acts through doSkill, which either has the
 * pet start it or, for the frequency kind, gives the buff at once.
 */
#include "Battle/Pets/PetSkill.h"

#include "Battle/Pets/Pet.h"
#include "core/registry.h"

Ref<PetSkill> PetSkill::create(const Record& entry) {
  auto row =
      SkillProcess::getSkillInfo(entry.get("SkillId").integerOr(0), entry.get("CurrLevel").integerOr(0));
  Ref<PetSkill> skill = row ? Factory<PetSkill>::create(row->ScpTableName) : nullptr;
  if (!skill) return nullptr;
  skill->m_tSkillData = std::move(*row);
  skill->m_nPetSkillType = PetSkillType(entry.get("PetSkillType").integerOr(PET_SKILL_TYPE_ATTACK));
  skill->m_nReleaseType = ReleaseType(entry.get("ReleaseType").integerOr(RELEASE_TYPE_BARRAGE));
  return skill;
}

void PetSkill::doSkill(Pet& pet) {
  if (m_nPetSkillType != PET_SKILL_TYPE_PASSIVE) pet.startSkill(*this);
}

namespace {
using PetCDSkill = PetSkill;
using PetAngerSkill = PetSkill;

class PetSkillDefense : public PetSkill {
 public:
  PetSkillDefense() { m_bPreludeEffect = true; }
};

/// Gives its buff again and again, without a target or an animation.
class PetSkillFrequency : public PetSkill {
  void update(Pet& pet, double clock) override {
    // With a CdTime of 5 and the stamp still 0, a first update at 12 gives the buff, and the next
    // comes at 17 or later.
    if (clock - m_nDoSkillStamp < m_tSkillData.CdTime) return;
    m_nDoSkillStamp = clock;
    doSkill(pet);
  }
  void doSkill(Pet& pet) override { pet.createBuff(*this); }

  double m_nDoSkillStamp = 0;
};
}  // namespace

// The factory key is the name as written here, so the two aliases are keys of their own that make
// a plain PetSkill.
#define PET_SKILL(Class) \
  ON_LOAD(Factory<PetSkill>::add(#Class, []() -> Ref<PetSkill> { return make<Class>(); });)
PET_SKILL(PetSkill)
PET_SKILL(PetCDSkill)
PET_SKILL(PetAngerSkill)
PET_SKILL(PetSkillDefense)
PET_SKILL(PetSkillFrequency)
