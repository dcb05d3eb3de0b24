// The badges that achievements earn.
#include <numbers>

#include "platform/screen/lettering.h"
#include "platform/screen/sketch.h"

namespace {
/// A star of rays on two ribbons. The later the badge, the finer its metal and the more rays it has.
SKETCH(badge_medal) {
  struct Make {
    Color metal, enamel;
    int rays;
  };
  const Make make = containsAny(s.name, {"coast"})    ? Make{{214, 142, 84}, {44, 128, 196}, 6}
                    : containsAny(s.name, {"jungle"}) ? Make{{204, 214, 228}, {52, 146, 84}, 8}
                                                      : Make{{255, 206, 72}, {112, 104, 214}, 12};
  const Point middle = s.at(0.5, 0.56);
  for (double side : {-1, 1})
    s.canvas.polygon(
        {middle, s.at(0.5 + 0.2 * side, 0.56), s.at(0.5 + 0.34 * side, 0.1), s.at(0.5 + 0.14 * side, 0.02)},
        s.inked(darker(make.enamel, 0.15)));
  const auto around = [&](double ray, double radius) {
    const double angle = 2 * std::numbers::pi * ray / make.rays;
    return middle + Point{std::sin(angle), std::cos(angle)} * s.length(radius);
  };
  for (int ray = 0; ray < make.rays; ++ray)
    s.canvas.polygon({around(ray - 0.5, 0.27), around(ray, 0.43), around(ray + 0.5, 0.27)},
                     s.inked(make.metal));
  s.disc(middle, s.length(0.3), s.inked(make.metal));
  s.disc(middle, s.length(0.24), s.shaded(make.enamel));
  const double height = s.length(0.3);
  drawCaption(s.canvas, s.words, {s.box.x, middle.y - height, s.box.w, 2 * height}, height,
              Paint(Palette::white, darker(make.enamel, 0.5)), s.length(0.02));
}
}  // namespace
