// What the looks of pictures and of figures have in common.
#pragma once

#include <algorithm>
#include <string_view>

#include "platform/screen/canvas.h"
#include "platform/screen/colors.h"

/// A look that is being drawn. It is drawn once and kept, so it depends on nothing but what it is handed: no
/// clock, no chance. Tint, opacity, gray, the flash of a hit, turning and mirroring are added when it is
/// placed.
struct Drawing {
  Canvas& canvas;

  static Paint paint(Color color, double opacity = 1) { return {color, opacity}; }
  /// Gives the paint of something lit from above.
  static Paint shaded(Color color, double opacity = 1) {
    return {lighter(color, 0.12), darker(color, 0.18), opacity};
  }
  /// Gives a shaded paint with a dark line around it, which makes figures stand out from the ground.
  static Paint inked(Color color, double opacity = 1) {
    Paint paint = shaded(color, opacity);
    paint.rim = 1.6;
    return paint;
  }
  void disc(Point centre, double radius, const Paint& paint) {
    canvas.ellipse(centre, radius, radius, paint);
  }
  void glow(Point centre, double radius, Color color, double opacity = 1) {
    canvas.glow(centre, radius, radius, paint(color, opacity));
  }
  /// Moves what `draw` draws about 0, 0 to a place, turned against the clock and scaled.
  template <class Draw>
  void placed(Point at, double radians, Point scales, Draw draw) {
    const Transform outer = canvas.transform();
    const double c = std::cos(radians), s = std::sin(radians);
    canvas.setTransform(outer.after({c * scales.x, s * scales.x, -s * scales.y, c * scales.y, at.x, at.y}));
    draw();
    canvas.setTransform(outer);
  }
};

/// Gives the vector of length 1 at so many radians from the right, against the clock.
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
