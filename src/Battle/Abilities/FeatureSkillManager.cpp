/*
 * Builds a monster's abilities from their rows and drives them by three routes: update reaches all
 * of them, cooldown skills are cast through a queue, and condition skills answer events. The queue
 * holds bare pointers to abilities that m_tFeatureSkillList keeps alive, so the two lists must be
 * cleared together.
 */
#include "Battle/Abilities/FeatureSkillManager.h"

#include "Battle/Abilities/FeatureSkill.h"
#include "Global/Debug/Switches.h"

FeatureSkillManager::FeatureSkillManager() = default;
FeatureSkillManager::~FeatureSkillManager() = default;

void FeatureSkillManager::init(Actor& owner, const FeatureSkillList& skills) {
  m_tSprite = &owner;
  m_tCanUseSkillList.clear();
  m_tFeatureSkillList.clear();
  if (GOLBLE_SWITCH::DEBUG_CLOSE_ENEMY_SKILL) return;
  for (const auto [id, level] : skills) {
    const auto row = SkillProcess::getSkillInfo(id, level);
    const Ref<FeatureSkill> skill =
        row ? FeatureSkillFactory::create(row->ScpTableName, owner, *row) : nullptr;
    if (!skill) continue;
    m_tFeatureSkillList.push_back(skill);
    skill->start();
  }
}

void FeatureSkillManager::updateSkill(double clock) {
  constexpr double m_nPublicCdTime = 3;
  if (clock - m_nPublicCdTimeStamp >= m_nPublicCdTime) _doCDSkill(m_nPublicCdTimeStamp = clock);
  // Tested anew for each ability, because an update may kill the owner, as FeatureSkillExplode
  // does.
  for (const Ref<FeatureSkill>& skill : m_tFeatureSkillList)
    if (!m_tSprite->isDying()) skill->update(clock);
}

void FeatureSkillManager::_doCDSkill(double clock) {
  for (const Ref<FeatureSkill>& skill : m_tFeatureSkillList) {
    // Cooldowns are looked at only on the three-second beat, so a CdTime of 4 really means about 6
    // seconds.
    if (skill->m_row.SkillType != cdControlSkill || clock - skill->m_nCdTimeStamp < skill->m_row.CdTime)
      continue;
    skill->m_nCdTimeStamp = clock;
    m_tCanUseSkillList.push_back(skill.get());
  }
  // If the owner can't cast now, the queue is kept for a later beat.
  if (m_tCanUseSkillList.empty() || m_tSprite->isDying() || !m_tSprite->canUseSkill()) return;
  FeatureSkill* first = m_tCanUseSkillList.front();
  m_tCanUseSkillList.erase(m_tCanUseSkillList.begin());
  first->doSkill();
}

void FeatureSkillManager::doConditionSkill(SkillEvent event) {
  for (const Ref<FeatureSkill>& skill : m_tFeatureSkillList)
    if (skill->m_row.SkillType == conditionSkill) skill->onEvent(event);
}
