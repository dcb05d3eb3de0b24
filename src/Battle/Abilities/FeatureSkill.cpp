/*
 * Turns an ability's row into hits and shots, and paces the abilities that spawn one thing after
 * another. For those, doSkill opens a round and update works it off, with made_ == count_ meaning
 * that none is running.
 */
#include "Battle/Abilities/FeatureSkill.h"

#include <algorithm>

#include "Battle/Bullets/ShotInf.h"
#include "core/whole.h"

AttInf FeatureSkill::skillHit() const {
  return {.nAttType = ATT_TYPE_SKILL,
          .nSkillPara1 = m_row.Para1,
          .nSkillPara2 = m_row.Para2,
          .nSkillDamegeRate = m_row.PercentHurt};
}

AttInf FeatureSkill::skillHitWithBuff() const {
  AttInf hit = skillHit();
  hit.nBuffType = m_row.BuffType;
  hit.nBuffTime = m_row.BuffTime;
  hit.nBuffPara1 = m_row.BuffPara1;
  hit.nBuffPara2 = m_row.BuffPara2;
  return hit;
}

ShotInf FeatureSkill::shotOf(const AttInf& hit) const {
  ShotInf shot = ShotInf::of(m_tSprite);
  shot.tAttInf = hit;
  shot.nHeight = m_tSprite.m_colSize.h / 2;
  return shot;
}

int FeatureSkill::countOf(int least) const {
  constexpr int most = 360;
  return std::clamp(wholeOf(m_row.Para3), least, most);
}

// ---- one thing after another

namespace {
constexpr double SPAWN_INTERVAL = 0.1;
}

void SpawningSkill::doSkill() {
  // A cast during a running round doesn't start it afresh; it only resets the wait for the next
  // thing.
  if (made_ == count_) made_ = 0;
  nextAfter_ = startsAtOnce_ ? 0 : world().clock + SPAWN_INTERVAL;
}

void SpawningSkill::update(double clock) {
  if (made_ == count_ || clock <= nextAfter_) return;
  nextAfter_ = clock + SPAWN_INTERVAL;
  // Counts before the attempt, so a failed spawn uses up its number and the round still ends.
  spawn(++made_);
}
