/*
 * Starts a boss's own attacks and settles the hits it takes. useSkill asks the derived class for a
 * first state and raises m_bIsUseAttackSkill; the derived handleActionOver leads through the
 * chain, and setState lowers the flag once a state below FIRST_SKILL_STATE comes. In the shared
 * modes beAttack also reports to the battle's controller.
 */
#include "Battle/Bosses/BattleBossBase.h"

#include "Battle/Modes/GameControllBattleBase.h"
#include "Battle/Rules/BattleFormula.h"
#include "Battle/World/AutoMoveCtrl.h"
#include "Battle/World/World.h"
#include "Global/Debug/Switches.h"
#include "Global/State/BattleMode.h"

SCP_METHODS(BattleBossBase)

void killRole() {
  Actor* role = world().role;
  if (!role || role->isDying() || world().isBattleEnd() || GOLBLE_SWITCH::DEBUG_ROLE_INVISIBLE) return;
  role->setPro(PRO_HP, 0);
  role->_hpChangeUpdate();
  role->setState(ST_DIE);
}

void BattleBossBase::_initProInfoFromServer(const Table& battleData) {
  CommonEnemy::_initProInfoFromServer(battleData);
  // Must follow the base call, whose life value stays when the server gives no number.
  m_tPro.resetPro(PRO_HP, battleData["nRemainderHp"].toNumber().numberOr(getPro(PRO_HP)));
}

// ---- its attacks

void BattleBossBase::useSkill(int skillId) {
  const int state = firstStateOf(skillId);
  // canUpdate is false while an attack runs, so a second one can't cut into it.
  if (!state || isDying() || !canUpdate()) return;
  m_tMoveCtrl.moveToCancel();
  if (m_tAutoMoveCtrl) m_tAutoMoveCtrl->_resetFindPathTableAndCount();
  m_bIsUseAttackSkill = true;
  setFaceToRole();
  setState(state);
}

void BattleBossBase::setState(int state) {
  if (state < FIRST_SKILL_STATE) m_bIsUseAttackSkill = false;
  CommonEnemy::setState(state);
}

int BattleBossBase::getOffset(int state) const {
  // The attacks' animations start at 4: state 100 gives 4, state 102 gives 6.
  return state >= FIRST_SKILL_STATE ? 4 + state - FIRST_SKILL_STATE : CommonEnemy::getOffset(state);
}

void BattleBossBase::disAttackRole() {
  // Whatever the hit does, killRole then takes the rest of his life.
  if (world().role) hit(*world().role);
  killRole();
}

// ---- being hit

bool BattleBossBase::beAttack(AttInf& hit, int) {
  const bool shared = world().mode() == BT_MODE_CONSORTIA || world().mode() == BT_MODE_CONSORTI_WARBOSS ||
                      world().mode() == BT_MODE_EVILGOD;
  GameControllBattleBase* counter = shared ? world().battle : nullptr;
  if (counter) counter->setEveryAttackHurt(0);
  if (!canBeAttack()) return false;
  rollCrit(hit);
  if (isMissed(hit)) {
    if (counter) counter->sendConsortiaHpToServer(0);
    return false;
  }
  BattleFormula::GetAttackDamage(hit, *this);
  if (!m_bIsInvincible && !GOLBLE_SWITCH::DEBUG_MONSTER_INVISIBLE) {
    if (isShielded(hit)) return false;
    loseLife(hit);
  }
  showHit(hit);
  if (counter) counter->setEveryAttackHurt(hit.nAtt);
  if (getPro(PRO_HP) <= 0) {
    dieOf(hit);
  } else {
    AttInf taken = hit;
    // Only the copy loses its buff, so an invincible boss catches none while reactToHit still sees
    // the hit unchanged.
    if (m_bIsInvincible) taken.nBuffType = 0;
    surviveHit(taken);
  }
  if (counter) counter->sendConsortiaHpToServer(hit.nAtt);
  reactToHit(hit);
  return true;
}
