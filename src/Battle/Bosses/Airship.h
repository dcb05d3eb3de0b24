// The guns of the flying machine, which the first battle's boss has too.
#pragma once

#include <span>
#include <string_view>

namespace Airship {
struct Muzzle {
  int number;
  std::string_view bone, pivot;  // the barrel points from the pivot to the bone
  std::string_view volley;       // the event of its plain shot

  /// Tells whether a shot goes along the barrel, as those of the salvoes do. All others go straight down.
  bool aims(std::string_view event) const { return event.front() > '1' && !pivot.empty(); }
};

/// Finds the muzzle that a key frame's event fires: "2_cannon5_key" names the fifth. Gives null for other
/// events.
const Muzzle* muzzleOf(std::string_view event);
/// Draws the cannons that fire next; the two of a wing fire together.
std::span<const Muzzle> drawVolley();

/// A timer that falls due again and again, each time after a number of whole seconds that is drawn anew.
class Interval {
 public:
  Interval(int least, int most);
  bool fallsDue(double clock);

 private:
  int least_, most_, seconds_;
  double stamp_ = 0;
};
}  // namespace Airship
