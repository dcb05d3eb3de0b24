/*
 * Makes a pet's skills and decides when those with a cool-down may be cast. One list owns the
 * skills, while the cool-down list, the queue and the anger slot only point into it. updateSkill
 * puts a skill into the queue when its cool-down has run out, and doCDSkill casts the one at the
 * front once the pet's attack interval has passed as well.
 */
#include "Battle/Pets/PetSkillManager.h"

#include "Battle/Buffs/EffPoolManager.h"
#include "Battle/Pets/Pet.h"

PetSkillManager::PetSkillManager(Pet& pet, const Table* entries) : m_tSprite(pet) {
  constexpr size_t mostSkills = 16;
  if (!entries) return;
  const double shorter = pet.isPlayers() ? pet.getEffPoolProperty(EP_PET_ADD_CD) : 0;
  for (const Value& item : entries->items()) {
    const Record* entry = Record::from(item);
    Ref<PetSkill> skill = entry && m_tPetSkillList.size() < mostSkills ? PetSkill::create(*entry) : nullptr;
    if (!skill) continue;
    m_tPetSkillList.push_back(skill);
    if (entry->get("SkillType") == angerSkill) m_tAngerSkill = skill.get();
    if (entry->get("SkillType") != cdControlSkill) continue;
    double& cooldown = skill->m_tSkillData.CdTime;
    // The pet's own attack interval, if it has one, replaces the cool-down of the row. An interval
    // of 2 and a reduction of 0.25 give 1.5.
    cooldown = (pet.m_nAttackInterval > 0 ? pet.m_nAttackInterval : cooldown) * (1 - shorter);
    m_tCDSkillList.push_back(skill.get());
  }
}

void PetSkillManager::updateSkill(double clock) {
  constexpr double m_nPublicCdTime = 0.1;
  if (clock - m_nPublicCdTimeStamp >= m_nPublicCdTime) {
    m_nPublicCdTimeStamp = clock;
    for (PetSkill* skill : m_tCDSkillList) {
      if (clock - skill->m_nCdTimeStamp < skill->m_tSkillData.CdTime) continue;
      // The cool-down starts anew when the skill joins the queue, not when it is cast.
      skill->m_nCdTimeStamp = clock;
      m_tCanUseSkillList.push_back(skill);
    }
  }
  for (const Ref<PetSkill>& skill : m_tPetSkillList) skill->update(m_tSprite, clock);
}

bool PetSkillManager::doCDSkill(double clock) {
  if (clock - m_nAttackStamp < m_tSprite.m_nAttackInterval || m_tCanUseSkillList.empty()) return false;
  m_nAttackStamp = clock;
  m_tCanUseSkillList.front()->doSkill(m_tSprite);
  m_tCanUseSkillList.pop_front();
  return true;
}

bool PetSkillManager::doAngerSkill() {
  if (m_tAngerSkill) m_tAngerSkill->doSkill(m_tSprite);
  return m_tAngerSkill;
}
