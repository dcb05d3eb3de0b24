// The one source of chance. Tests seed it.
#pragma once

#include <cstdint>

namespace Random {
void seed(uint64_t seed);
/// A whole number from low to high, both ends in.
int whole(int low, int high);
/// A fraction from 0 up to, but not including, 1.
double fraction();
}  // namespace Random
