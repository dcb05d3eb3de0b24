/*
 * Turns event names into entries of one constant muzzle table, picks random groups from it, and
 * times repeated attacks with randomly drawn waits.
 */
#include "Battle/Bosses/Airship.h"

#include <algorithm>

#include "core/random.h"

namespace Airship {
namespace {
// Muzzles that share a pivot must be neighbours, as drawVolley returns them as one span.
constexpr Muzzle muzzles[] = {
    {1, "sight1", "midpoint1", "1_cannon1_key"}, {2, "sight2", "midpoint2", "1_cannon2_key"},
    {3, "sight3", "midpoint2", "1_cannon3_key"}, {4, "sight4", "", "1_cannon4_key"},
    {5, "sight5", "midpoint4", "1_cannon5_key"}, {6, "sight6", "midpoint4", "1_cannon6_key"}};
}

const Muzzle* muzzleOf(std::string_view event) {
  constexpr std::string_view word = "_cannon";
  const size_t place = event.find(word);
  if (place == event.npos || place + word.size() == event.size()) return nullptr;
  const char digit = event[place + word.size()];
  return digit >= '1' && digit <= '6' ? &muzzles[digit - '1'] : nullptr;
}

std::span<const Muzzle> drawVolley() {
  // Drawing a muzzle, not a pivot, favours the pairs: drawing 2 or 3 gives midpoint2 and thus both
  // cannons.
  const std::string_view pivot = muzzles[Random::whole(0, std::size(muzzles) - 1)].pivot;
  return {std::ranges::find(muzzles, pivot, &Muzzle::pivot),
          size_t(std::ranges::count(muzzles, pivot, &Muzzle::pivot))};
}

Interval::Interval(int least, int most) : least_(least), most_(most), seconds_(Random::whole(least, most)) {}

bool Interval::fallsDue(double clock) {
  if (clock - stamp_ <= seconds_) return false;
  // The next wait counts from this call, so a late call delays what follows.
  stamp_ = clock;
  seconds_ = Random::whole(least_, most_);
  return true;
}
}  // namespace Airship
