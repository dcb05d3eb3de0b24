/*
 * Keeps current values beside initial ones. Changes go through setPro, which limits life and
 * derives the rates.
 */
#include "Battle/Rules/ActorProperty.h"

#include <algorithm>
#include <cmath>

#include "Battle/Rules/BattleFormula.h"
#include "ClientData/Tables/ServerTables.h"

void ActorProperty::initialize(const NpcProperty& row) {
  current_ = {};
  current_[PRO_ATT] = row.attack;
  current_[PRO_DEF] = row.defense;
  // Life and full life are written directly, as setPro would cut life to the full life, still 0
  // here.
  current_[PRO_HP] = current_[PRO_MAX_HP] = row.hp;
  // Ten-thousandths become fractions: 2500 gives 0.25.
  current_[PRO_HURT_HDR] = row.minusHurt * 0.0001;
  current_[PRO_SCENE_OBJ_HDR] = row.sceneAvoidInjury * 0.0001;
  setPro(PRO_CRI, row.crit);
  setPro(PRO_ACC, row.accurate);
  initial_ = current_;
}

void ActorProperty::setPro(Property which, double value) {
  // Lowering the full life doesn't cut life until life is next set.
  current_[which] = which == PRO_HP ? std::max(0.0, std::min(value, current_[PRO_MAX_HP])) : value;
  if (which == PRO_CRI) current_[PRO_CRI_RATE] = rateOf(PRO_CRI);
  if (which == PRO_ACC) current_[PRO_ACC_RATE] = rateOf(PRO_ACC);
}

void ActorProperty::resetPro(Property which, double value) {
  setOriPro(which, value);
  setPro(which, value);
}

double ActorProperty::rateOf(Property strength) const {
  return std::floor(m_bRatesByFormula ? BattleFormula::GetAttackRate(getPro(strength)) : getPro(strength));
}
