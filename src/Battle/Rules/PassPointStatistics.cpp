/*
 * Gathers the figures of a battle and checks them against one goal. Most recorders store their
 * value and pass a condition to reachIf, which reports if the goal is of that type.
 * setUlimateStatictis has to come first, since nothing recorded earlier is checked again when a
 * goal is set.
 */
#include "Battle/Rules/PassPointStatistics.h"

#include <utility>

#include "core/value.h"
#include "core/whole.h"

void PassPointStatistics::recordCritPercent(bool critical) {
  ++m_nShotCount;
  m_nCritCount += critical;
}

void PassPointStatistics::addBuild(int more) {
  // A negative count means a loss, and the flag stays set even if buildings are added later.
  if (more < 0) m_bIsDestoryBuild = true;
  m_nAllBuild += more;
}

void PassPointStatistics::recordMaxDoubleKill(int streak) {
  m_nMaxDoubleKill = std::max(m_nMaxDoubleKill, streak);
  reachIf("doublekill", m_nMaxDoubleKill >= m_nStatisticsCount);
}

void PassPointStatistics::recordKillBossSkillId(int skillId) {
  m_nKillBossSkillId = skillId;
  reachIf("killbyskill", skillId == m_nStatisticsCount);
}

void PassPointStatistics::recordKnockOut(double hp, double initialHp) {
  m_nRoleHp = wholeOf(hp);
  // At least 1, as it divides below: 450 of 600 gives 75 percent.
  m_nRoleOriHp = std::max(1, wholeOf(initialHp, 1));
  reachIf("behit", m_nBeHitNum <= m_nStatisticsCount);
  reachIf("lifepercent", 100.0 * m_nRoleHp / m_nRoleOriHp >= m_nStatisticsCount);
}

void PassPointStatistics::recordConsumeTime(int seconds, bool roleDied) {
  m_nConsumeTime = seconds;
  reachIf("passtime", !roleDied && seconds <= m_nStatisticsCount);
  reachIf("holdon", !roleDied && seconds >= m_nStatisticsCount);
}

// This is more than a getter: asking for the gun is what checks the goal.
int PassPointStatistics::getCurGunPos() {
  if (m_nStatisticsCount == 0 || !m_bKillBossByGun) return 0;
  reachIf("killbygun", m_nCurGun == m_nStatisticsCount);
  return m_nCurGun;
}

void PassPointStatistics::setUlimateStatictis(std::string type, int count, std::function<void()> reached) {
  m_sStatisticsType = std::move(type);
  m_nStatisticsCount = count;
  onReach_ = std::move(reached);
}

void PassPointStatistics::reachIf(std::string_view type, bool holds) {
  // The callback is cleared before it runs, so it runs once and may itself set a new goal.
  if (holds && type == m_sStatisticsType && onReach_) std::exchange(onReach_, nullptr)();
}
