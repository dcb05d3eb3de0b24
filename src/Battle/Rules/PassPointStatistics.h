// What a battle counts for its settlement and its result window, and the one objective that it may watch.
#pragma once

#include <algorithm>
#include <array>
#include <functional>
#include <string>

#include "Battle/BattleDefine.h"

struct PassPointStatistics {
  int m_nBeHitNum = 0, m_nKillMonsterNum = 0, m_nMaxDoubleKill = 0;
  int m_nKillBossSkillId = -1;  // the skill that last killed an elite monster
  bool m_bKillBossByGun = false;
  int m_nCurGun = 1;   // the slot of the gun in hand
  int m_nRoleHp = -1;  // at the knock-out
  int m_nRoleOriHp = 1;
  int m_nConsumeTime = -1;  // whole seconds, at the end
  double m_nHighestAttack = 0, m_nHighestMoveSpeed = 0;
  std::array<double, PRO_ACC + 1> m_tHighestProList{};  // of the soldier, who looks every 5 s
  int m_nShotCount = 0, m_nCritCount = 0;
  int m_nAllPick = 0;   // -1 with each drop, +1 with each pick
  int m_nAllBuild = 0;  // props that stand
  bool m_bIsUseGun = false, m_bIsEatBullet = false, m_bIsDestoryBuild = false;

  void setHighestAttack(double damage) { m_nHighestAttack = std::max(m_nHighestAttack, damage); }
  void setHighestMoveSpeed(double speed) { m_nHighestMoveSpeed = std::max(m_nHighestMoveSpeed, speed); }
  void recordCritPercent(bool critical);
  void addBuild(int more);

  // Each of these may reach the objective, and so call what setUlimateStatictis was given.
  void recordMaxDoubleKill(int streak);
  void recordKillBossSkillId(int skillId);
  /// Takes the final count of hits taken and life left, when the battle is won.
  void recordKnockOut(double hp, double initialHp);
  void recordConsumeTime(int seconds, bool roleDied);
  /// Gives the slot of the gun in hand, once an elite monster has died by gun fire; else 0.
  int getCurGunPos();

  int getCritPercent() const { return m_nShotCount ? m_nCritCount * 100 / m_nShotCount : 0; }
  /// Gives the share of life left at the end, from 1 to 100.
  int getLeftHpPercentage() const {
    return std::clamp(static_cast<int>(100.0 * m_nRoleHp / m_nRoleOriHp), 1, 100);
  }

  /// Sets the objective to watch: "behit", "doublekill", "killbyskill", "killbygun", "lifepercent",
  /// "passtime" or "holdon". `reached` is called once, when it is reached.
  void setUlimateStatictis(std::string type, int count, std::function<void()> reached);

 private:
  void reachIf(std::string_view type, bool holds);

  std::string m_sStatisticsType;
  int m_nStatisticsCount = -1;
  std::function<void()> onReach_;
};
