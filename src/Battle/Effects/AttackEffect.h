// The numbers that jump from whoever is hit. Where they crowd, each sprite shows only some of its own.
#pragma once

class Actor;
struct AttInf;

namespace AttackEffect {
/// Shows the damage of a hit.
void showJumpString(Actor& target, const AttInf& hit);
/// Shows the damage of a poison or a fire.
void showJumpStringByBuff(Actor& target, double damage);
/// Shows the waiting numbers and moves those that fly. It is called once a frame.
void update();
/// Moves the numbers on by so many seconds while the clock of play stands still.
void runOn(double seconds);
}  // namespace AttackEffect
