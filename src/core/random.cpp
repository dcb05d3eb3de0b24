/*
 * Draws from one shared engine, which starts with a random seed until seed() sets another.
 */
#include "core/random.h"

#include <random>

namespace {
std::mt19937_64& generator() {
  static std::mt19937_64 engine(std::random_device{}());
  return engine;
}
}  // namespace

void Random::seed(uint64_t seed) { generator().seed(seed); }

int Random::whole(int low, int high) {
  // An empty or reversed range gives low and leaves the engine's sequence untouched.
  return high <= low ? low : std::uniform_int_distribution<int>(low, high)(generator());
}

double Random::fraction() { return std::uniform_real_distribution<double>(0, 1)(generator()); }
