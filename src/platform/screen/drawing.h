// What the looks of pictures and of figures have in common.
#pragma once

#include <algorithm>
#include <string_view>

#include "platform/screen/canvas.h"
#include "platform/screen/colors.h"

/// A look is drawn once and kept, so it depends on nothing but what it is handed: no clock, no chance. Tint,
/// opacity, gray, the flash of a hit, turning and mirroring are added when it is placed.
struct Drawing {
  Canvas& canvas;

  static Paint paint(Color color, double opacity = 1) { return {color, opacity}; }
  /// Lit from above.
  static Paint shaded(Color color, double opacity = 1) {
    return {lighter(color, 0.12), darker(color, 0.18), opacity};
  }
};

/// One unit long, at so many radians from the right, against the clock.
inline Point heading(double angle) { return {std::cos(angle), std::sin(angle)}; }

/// Numbers from 0 to 1 that are always the same for one name.
class Pattern {
 public:
  explicit Pattern(std::string_view name) : state_(hashText(name) | 1) {}
  double next() {
    state_ = state_ * 6364136223846793005u + 1442695040888963407u;
    return static_cast<double>(state_ >> 40) / (1 << 24);
  }
  double next(double low, double high) { return low + (high - low) * next(); }

 private:
  uint64_t state_;
};
