// The opponent in a duel: a copy of another player, who hunts the soldier by himself. The level places him
// (template 3), the battle's data describe him (RoleKit::ofOpponent), and he is world().pvpRole.
#pragma once

#include "Battle/Player/Role.h"

class PvPPlayer : public Role {
  SCP_CLASS(PvPPlayer, Role)

 public:
  /// Gives the opponent of the running duel; null in other battles.
  static PvPPlayer* current();

  void initAfterAddToMap() override;
  void onCreated() override;
  bool updateLogic(double clock) override;
  bool beAttack(AttInf& hit, int hits = 1) override;
  /// Shows his life also where a boss's shows.
  void _hpChangeUpdate() override;
  Actor* turnToNearestEnemy() override;
  /// Makes him stand, aim at nobody and use no more skills.
  void ceaseFire();

  /// Whether this is the player's first duel, which is made easy for him.
  bool m_bFirstArena = false;

 private:
  RoleKit enlist() override;
  Actor* checkRoleInFireRange() const;
  void moveToRole();
};
