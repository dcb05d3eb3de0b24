// The one source of chance. Tests seed it.
#pragma once

#include <cstdint>

namespace Random {
void seed(uint64_t seed);
/// Draws a whole number from low to high, both included.
int whole(int low, int high);
/// Draws a fraction from 0 up to, but not including, 1.
double fraction();
}  // namespace Random
