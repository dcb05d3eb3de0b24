// The skills of one soldier: the active ones by their slot, from 1, what the passive ones do, and automatic
// use. All of it runs on the clock of the battle; the control pad only shows it.
#pragma once

#include <map>
#include <vector>

#include "core/ref.h"

class Actor;
class Role;
class RoleSkill;
class Weapon;
struct AttInf;
struct PlayerSkillLevel;

class RoleSkillManage {
 public:
  explicit RoleSkillManage(Role& holder);
  ~RoleSkillManage();

  /// Takes up the skills of the holder's kit, once he has his gun and his effect pool. One without a row or a
  /// class is left out.
  void init();
  void update(double clock);

  /// Gives the skill in a slot; null for an empty one.
  RoleSkill* getSkill(int slot) const;
  /// Gives the slot of a skill; 0 when the soldier doesn't have it.
  int getSkillIndexById(int skillId) const;
  /// Uses a skill. Gives false when it isn't ready, or he has used one just now. Whether he can act is asked
  /// by Role::useSkill.
  bool useSkill(RoleSkill& skill);

  /// Gives the attack that the running kill streak adds.
  double getPassiveSkillAtt() const;
  /// Adds the passive skills' damage to a hit, and the better chance of a critical one on a target far away.
  void addPassiveSkills(AttInf& hit, const Actor& target) const;
  /// Lets a gun that was just made shoot faster and recover bullets sooner, as his passive skills say.
  void upgradeGun(Weapon& gun) const;

  /// Whether he uses his skills by himself, until the battle is decided.
  bool m_bCanAutoUse = false;

 private:
  static constexpr double PUBLIC_SKILL_CD = 0.2, AUTO_SKILL_CD = 2;

  void initPassiveSkill(const PlayerSkillLevel& row);
  void upgrade(int skillId, const PlayerSkillLevel& passive);
  void roleBloodReturn(double clock);
  bool hasFightForAutoUse() const;
  void autoUseSkillPro(double clock);

  Role& m_tSprite;
  std::map<int, Ref<RoleSkill>> m_tRoleSkillList;
  std::vector<Ref<RoleSkill>> m_tPasiveSkillList;    // those that go off by themselves
  double m_nBulletRecovery = 0, m_nShotSpeedUp = 0;  // for each gun that comes into his hand
  double m_nBloodReturnRate = 0, m_nStrengAtt = 0, m_nExtraCriRate = 0;
  double m_nBloodReturnStamp = 0, m_nUseSkillStamp = -PUBLIC_SKILL_CD, m_nAutoUseSkillStamp = 0;
};
