// Emblems of the challenge modes and their difficulties.
#include "platform/screen/sketch.h"

/// A shooting target.
SKETCH(target) {
  constexpr int rings = 5;
  for (int ring = rings; ring >= 1; --ring) {
    const double radius = s.length(0.46) * ring / rings;
    s.canvas.ellipse(s.at(0.5, 0.5), radius, radius,
                     s.shaded(ring % 2 ? Color{206, 72, 62} : Color{238, 236, 226}));
  }
}

/// A shield in a difficulty's colour, with a stripe more for each step.
SKETCH(grade) {
  const Color color = namedColor(s.name, Palette::panelEdge);
  s.canvas.polygon(
      {s.at(0.5, 0), s.at(0.9, 0.28), s.at(0.9, 0.88), s.at(0.5, 1), s.at(0.1, 0.88), s.at(0.1, 0.28)},
      s.shaded(color));
  int stripes = 1;
  for (std::string_view name : {"green", "blue", "purple"}) {
    if (containsAny(s.name, {name})) break;
    ++stripes;
  }
  for (int i = 0; i < stripes; ++i) {
    const double y = 0.46 + 0.15 * (i - (stripes - 1) / 2.0);
    for (double x : {0.28, 0.72})
      s.canvas.line(s.at(0.5, y), s.at(x, y + 0.13), s.length(0.07), s.paint({255, 244, 214}));
  }
}

/// The ground of a card that is selected.
SKETCH(chosen) {
  drawPanel(s.canvas, s.box);
  s.canvas.boxOutline(s.box, s.length(0.08), s.length(0.025), s.paint(Palette::amber));
}
