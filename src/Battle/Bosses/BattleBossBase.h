// A monster with attacks of its own. Each is a chain of states from FIRST_SKILL_STATE on, of which one leads
// to the next when its animation ends; meanwhile the boss decides nothing and no hit staggers it.
#pragma once

#include "Battle/Monsters/CommonEnemy.h"

/// The rows of the table of skills that are such attacks.
enum BossAttSkillIdList {
  CRUSH_ATTACK_SKILL_ID = 51,
  JUMP_ATTACK_SKILL_ID = 52,
  FLASHOUT_ATTACK_SKILL_ID = 53,
  JUMP_ROBOT_ATTACK_SKILL_ID = 55,
  SHOT_ATTACK_SKILL_ID = 57
};

/// Kills the soldier, at the end of an attack that nobody survives. Once the battle is over it does nothing.
void killRole();

class BattleBossBase : public CommonEnemy {
  SCP_CLASS(BattleBossBase, CommonEnemy)

 public:
  static constexpr int FIRST_SKILL_STATE = 100;

  /// Starts an attack, if the boss has one of that id and is free to.
  void useSkill(int skillId);

  void initAfterAddToMap() override { Actor::initAfterAddToMap(); }
  /// Takes over the life that the other players have left the boss.
  void _initProInfoFromServer(const Table& battleData) override;
  /// Enters a state. An ordinary one breaks off the running attack.
  void setState(int state) override;
  void setHideSwitch(bool) override {}
  /// Takes a hit, and tells the controller of it where many players fight the boss together.
  bool beAttack(AttInf& hit, int hits = 1) override;

  bool m_bIsUseAttackSkill = false;

 protected:
  /// Gives the state with which an attack begins; 0: the boss has no such attack.
  virtual int firstStateOf(int /*skillId*/) const { return 0; }
  bool canUpdate() const override { return !m_bIsUseAttackSkill && CommonEnemy::canUpdate(); }
  bool hasHurtState() const override { return !m_bIsUseAttackSkill; }
  /// Gives the first animation of a state. Those of the attacks follow the ordinary ones, in the order of
  /// their states.
  int getOffset(int state) const override;
  /// Hits the soldier wherever he is, and kills him.
  void disAttackRole();
};
