// The crest of a guild and the planets of the star battle.
#include "platform/screen/sketch.h"

namespace {
// Draws a crest and a planet in fractions of the sketch's box, with y growing upwards, so both
// scale with the box. Each is painted back to front, later shapes covering earlier ones. The crest
// ignores the sketch's name, while the planet takes its ground colour from it.
SKETCH(crest) {
  const auto shield = [&](double edge, const Paint& paint) {
    s.canvas.polygon({s.at(edge, 0.92 - edge), s.at(0.5, 1 - edge), s.at(1 - edge, 0.92 - edge),
                      s.at(1 - edge, 0.36), s.at(0.5, edge), s.at(edge, 0.36)},
                     paint);
  };
  constexpr Color gold{232, 186, 84}, steel{226, 234, 246};
  shield(0.03, s.inked(gold));
  // Lies 0.07 further in than the gold shield, and that margin is what stays visible as the rim.
  shield(0.1, s.shaded({52, 88, 158}));
  for (double side : {-1.0, 1.0}) {
    // Mirrors x about the middle, so one set of numbers gives both swords: x 0.24 becomes 0.74 for
    // side 1 and 0.26 for side -1.
    const auto along = [&](double x, double y) { return s.at(0.5 + side * x, y); };
    s.canvas.taper(along(-0.13, 0.41), along(0.24, 0.75), s.length(0.08), s.length(0.02), steel);
    s.canvas.line(along(-0.21, 0.47), along(-0.07, 0.35), s.length(0.04), gold);
    s.canvas.line(along(-0.14, 0.4), along(-0.21, 0.33), s.length(0.05), gold);
  }
}

SKETCH(planet) {
  const Color ground = containsAny(s.name, {"rust"})    ? Color{196, 104, 62}
                       : containsAny(s.name, {"frost"}) ? Color{128, 190, 236}
                                                        : Color{84, 184, 132};
  const Point centre = s.at(0.5, 0.5);
  s.canvas.glow(centre, s.length(0.56), s.length(0.56), s.paint(ground, 0.6));
  // Comes before the disc, which then hides its middle: the ring shows only from 0.36 out to 0.52
  // at either side.
  s.canvas.ring(centre, s.length(0.52), s.length(0.13), s.length(0.025), s.paint(Palette::white, 0.55));
  s.canvas.ellipse(centre, s.length(0.36), s.length(0.36), s.inked(ground));
  constexpr struct {
    double x, y, radius;
  } craters[] = {{0.38, 0.64, 0.07}, {0.63, 0.55, 0.05}, {0.52, 0.33, 0.085}, {0.3, 0.45, 0.035}};
  for (auto [x, y, radius] : craters)
    s.canvas.ellipse(s.at(x, y), s.length(radius), s.length(radius * 0.8), s.paint({20, 26, 38}, 0.22));
}
}  // namespace
