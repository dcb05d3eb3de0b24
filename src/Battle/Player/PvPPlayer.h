// The opponent in a duel: a copy of another player, who hunts the soldier by himself. The level places him
// (template 3), the battle's data describe him (RoleKit::ofOpponent), and he is world().pvpRole.
#pragma once

#include "Battle/Player/Role.h"

class PvPPlayer : public Role {
  SCP_CLASS(PvPPlayer, Role)

 public:
  /// Null in other battles.
  static PvPPlayer* current();

  void initAfterAddToMap() override;
  void onCreated() override;
  bool updateLogic(double clock) override;
  bool beAttack(AttInf& hit, int hits = 1) override;
  /// His life also shows where a boss's does.
  void _hpChangeUpdate() override;
  Actor* turnToNearestEnemy() override;
  /// He stands, aims at nobody and uses no more skills.
  void ceaseFire();

  /// It is the player's first duel, which is made easy for him.
  bool m_bFirstArena = false;

 private:
  RoleKit enlist() override;
  Actor* checkRoleInFireRange() const;
  void moveToRole();
};
