// The way into a challenge of the limits mode: a stage with an objective.
#pragma once

namespace LimitsStart {
/// Remembers the challenge to start, by its number in the server's list and its stage.
void choose(int number, int pointId);
/// Asks for the chosen challenge, if there is one. The reply leads into the battle.
void request();
}  // namespace LimitsStart
