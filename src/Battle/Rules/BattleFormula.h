// How hard a hit lands, and how likely critical hits are.
#pragma once

class Actor;
struct AttInf;

namespace BattleFormula {
/// Replaces the record's attack by the damage: a whole number, at least as much as the attacker's level.
void GetAttackDamage(AttInf& hit, const Actor& target);
/// Gives the critical or accuracy rate that a soldier or pet of that strength has, in ten-thousandths.
double GetAttackRate(double strength);
}  // namespace BattleFormula
