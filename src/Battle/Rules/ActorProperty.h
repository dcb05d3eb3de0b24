// The twenty properties of an actor: as the battle began, and as they are now.
#pragma once

#include <array>

#include "Battle/BattleDefine.h"

struct NpcProperty;

class ActorProperty {
 public:
  /// Takes the properties of a row of the server's table. Bullets and skills copy their owner's whole set
  /// instead.
  void initialize(const NpcProperty& row);

  double getPro(Property which) const { return current_[which]; }
  double getOriPro(Property which) const { return initial_[which]; }
  /// Sets a property's current value. Life stays between 0 and the full life; the rates follow their
  /// strengths.
  void setPro(Property which, double value);
  void changePro(Property which, double by) { setPro(which, getPro(which) + by); }
  void setOriPro(Property which, double value) { initial_[which] = value; }
  /// Sets a property and its initial value at once. Set the full life before the life.
  void resetPro(Property which, double value);

  /// Whether the critical and accuracy rates come from the strengths by formula, as for soldiers and pets.
  /// For all others rate and strength are the same number.
  bool m_bRatesByFormula = false;

 private:
  double rateOf(Property strength) const;

  std::array<double, PRO_COUNT + 1> initial_{}, current_{};
};
