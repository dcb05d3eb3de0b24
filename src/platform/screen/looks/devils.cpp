// The portraits of devils, and their essence.
#include "platform/screen/sketch.h"

namespace {
/// Lies behind the dark text of the chosen devil.
SKETCH(devil_row) { drawButton(s.canvas, s.box, Palette::amber); }

/// In the colour that its name says.
SKETCH(devil) {
  constexpr Color bone{240, 228, 200}, ember{255, 226, 96};
  const Color skin = darker(namedColor(s.name, {214, 70, 64}), 0.12);
  // Mirrors a point about the middle, with x as the distance from it: side -1 and x 0.2 give 0.3,
  // side 1 gives 0.7.
  const auto at = [&s](double side, double x, double y) { return s.at(0.5 + side * x, y); };
  for (double side : {-1, 1}) {
    // Both pieces of a horn meet with a width of 0.11, so the bend shows no step. The head is
    // drawn later and covers the roots.
    s.canvas.taper(at(side, 0.2, 0.6), at(side, 0.38, 0.74), s.length(0.17), s.length(0.11), s.inked(bone));
    s.canvas.taper(at(side, 0.38, 0.74), at(side, 0.33, 0.95), s.length(0.11), s.length(0.02), s.inked(bone));
  }
  s.canvas.ellipse(s.at(0.5, 0.42), s.length(0.32), s.length(0.34), s.inked(skin));
  // Mixed from the skin, so the mouth suits each devil's colour.
  s.canvas.line(at(-1, 0.13, 0.24), at(1, 0.13, 0.24), s.length(0.09), s.paint(darker(skin, 0.75)));
  for (double side : {-1, 1}) {
    s.canvas.polygon({at(side, 0.04, 0.45), at(side, 0.24, 0.56), at(side, 0.19, 0.41)}, s.paint(ember));
    s.canvas.taper(at(side, 0.1, 0.22), at(side, 0.12, 0.34), s.length(0.06), s.length(0.01), s.paint(bone));
  }
}

SKETCH(essence) {
  constexpr Color violet{196, 96, 240};
  s.glow(s.at(0.5, 0.46), s.length(0.55), violet, 0.6);
  // Wide below and thin above, between a glow behind it and a bright core drawn last.
  s.canvas.taper(s.at(0.5, 0.4), s.at(0.56, 0.92), s.length(0.58), s.length(0.04), s.inked(violet));
  s.glow(s.at(0.5, 0.38), s.length(0.24), {255, 236, 255});
}
}  // namespace
