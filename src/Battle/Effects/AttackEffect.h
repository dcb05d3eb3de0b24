// The numbers that jump from whoever is hit. Where they crowd, each sprite shows only some of its own.
#pragma once

class Actor;
struct AttInf;

namespace AttackEffect {
void showJumpString(Actor& target, const AttInf& hit);
/// What a poison or a fire takes.
void showJumpStringByBuff(Actor& target, double damage);
/// Shows the waiting numbers and moves those that fly. It is called once a frame.
void update();
/// Moves the numbers on by so many seconds while the clock of play stands still.
void runOn(double seconds);
}  // namespace AttackEffect
