// The way into a challenge of the limits mode: a stage with an objective.
#pragma once

namespace LimitsStart {
/// By its number in the server's list and its stage. The reply leads into the battle.
void request(int number, int pointId);
/// The last one once more, if there was one.
void again();
}  // namespace LimitsStart
