// The friend whom the soldier calls in a stage. For ten seconds he follows him, shoots at the monsters around
// him and draws them on himself; nothing hurts him.
#pragma once

#include "Battle/Player/Role.h"

class RoleFriend : public Role {
  SCP_CLASS(RoleFriend, Role)

 public:
  static constexpr int TEMPLATE = 6;
  /// Loads his figure with the scene, so that the call doesn't hold up the fight.
  static void preCreateFriend();

  void onCreated() override;
  void initShowInf() override;
  bool updateLogic(double clock) override;
  bool canUpdate() const override { return Role::canUpdate() && !m_bIsDisappear; }
  double _getCurSpeedByState(int state) const override { return 1.5 * Role::_getCurSpeedByState(state); }
  bool canBeAttack() const override { return !isDying(); }
  bool beAttack(AttInf&, int) override { return false; }
  bool checkEffectByBuff(int buffId) const override { return buffId == BUFF_CHANG_ATTACK; }
  bool leavesTomb() const override { return false; }
  void showDisappearAni() override;

 private:
  RoleKit enlist() override;
  Actor* nearestMonster(double radius) const;
  Actor* checkMonsterInFireRange() const;
  void moveToNearestMonster();
  void moveToRole();

  double m_nLeaveStamp = 0;
};
