// What stands at the edge of the screen while the game is played: sticks, round buttons, signs, counters.
#include <array>

#include "platform/screen/lettering.h"
#include "platform/screen/sketch.h"

namespace {
constexpr Color glass{14, 20, 32};

// The base of the round controls: shadow first, then face, then rim. Callers draw their symbols
// afterwards, or the face would cover them. The radius of 0.48 leaves room for the shadow, which
// lies 0.02 lower and so just reaches the edge of a square box at 0.5. Opacity weakens all three
// parts alike.
void disc(Sketch& s, Color color, double opacity = 1) {
  double r = s.length(0.48);
  Point middle = s.at(0.5, 0.5);
  s.canvas.ellipse(middle - Point{0, s.length(0.02)}, r, r, s.paint(Palette::black, 0.35 * opacity));
  s.canvas.ellipse(middle, r, r, s.shaded(color, opacity));
  s.canvas.ring(middle, r * 0.97, r * 0.97, s.length(0.04), s.paint(lighter(color, 0.5), 0.8 * opacity));
}

// White letters with a dark edge stay readable on a ground of any colour.
void word(Sketch& s, double size) {
  drawCaption(s.canvas, s.words, s.box, s.length(size), Paint(Palette::white, glass), s.length(0.03));
}

/// A tile with one character.
SKETCH(sign) {
  Color ground = s.own(0.5, 0.62);
  // The shadow is the same tile two units lower, so only a thin strip shows under it. That
  // distance is fixed, while corners and edge grow with the tile.
  s.canvas.box({s.box.x, s.box.y - 2, s.box.w, s.box.h}, s.length(0.24), s.paint(Palette::black, 0.35));
  s.canvas.box(s.box, s.length(0.24), s.shaded(ground));
  s.canvas.boxOutline(s.box, s.length(0.24), s.length(0.045), s.paint(lighter(ground, 0.55), 0.9));
  word(s, 0.56);
}

/// Base and knob of a stick.
SKETCH(stick) {
  Point middle = s.at(0.5, 0.5);
  double r = s.length(0.48);
  s.canvas.ellipse(middle, r, r, s.paint(glass, 0.38));
  s.canvas.ring(middle, r, r, s.length(0.025), s.paint({190, 208, 236}, 0.7));
  for (int i = 0; i < 4; ++i) {
    // Quarter turns give right, up, left and down, and side is the same direction turned by 90
    // degrees. For i = 0 the arrowhead has its tip at 0.9 r and its base at 0.76 r, reaching 0.13
    // r to both sides.
    Point way{std::cos(i * M_PI / 2), std::sin(i * M_PI / 2)}, side{-way.y, way.x};
    std::array tip{middle + way * (r * 0.9), middle + way * (r * 0.76) + side * (r * 0.13),
                   middle + way * (r * 0.76) - side * (r * 0.13)};
    s.canvas.polygon(tip, s.paint({190, 208, 236}, 0.7));
  }
}

SKETCH(knob) {
  disc(s, {104, 138, 190}, 0.92);
  s.canvas.ellipse(s.at(0.5, 0.5), s.length(0.26), s.length(0.26), s.paint({146, 178, 226}, 0.8));
}

/// The fire button.
SKETCH(trigger) {
  disc(s, {206, 78, 62}, 0.95);
  Point middle = s.at(0.5, 0.5);
  s.canvas.ring(middle, s.length(0.25), s.length(0.25), s.length(0.045), s.paint(Palette::white));
  s.canvas.ellipse(middle, s.length(0.05), s.length(0.05), s.paint(Palette::white));
  for (int i = 0; i < 4; ++i) {
    Point way{std::cos(i * M_PI / 2), std::sin(i * M_PI / 2)};
    // The four strokes run from 0.17 to 0.35 and so cross the ring at 0.25, but leave a gap around
    // the dot in the middle.
    s.canvas.line(middle + way * s.length(0.17), middle + way * s.length(0.35), s.length(0.045),
                  s.paint(Palette::white));
  }
}

/// A round button with a word.
SKETCH(round) {
  disc(s, namedColor(s.name, {66, 82, 112}), 0.92);
  // Much smaller than the single character of a sign, since a whole word has to fit into the
  // circle.
  if (!s.words.empty()) word(s, 0.3);
}

/// Lies over a button that is not ready.
SKETCH(veil) {
  // Has the same radius as the face in disc() and must change with it, or a bright rim would stay
  // uncovered.
  s.canvas.ellipse(s.at(0.5, 0.5), s.length(0.48), s.length(0.48), s.paint(Palette::black, 0.62));
}

/// Something new waits.
SKETCH(dot) {
  // The white disc goes first; the red one covers all but a rim of 0.1.
  s.canvas.ellipse(s.at(0.5, 0.5), s.length(0.5), s.length(0.5), s.paint(Palette::white));
  s.canvas.ellipse(s.at(0.5, 0.5), s.length(0.4), s.length(0.4), s.shaded({226, 52, 44}));
}

/// Dark glass under texts on the map.
SKETCH(glass) {
  // Low boxes get fully round ends, tall ones stop at 12: a height of 16 gives 8, a height of 40
  // gives 12.
  double radius = std::min(s.box.h / 2, 12.0);
  s.canvas.box(s.box, radius, s.paint(glass, 0.62));
  s.canvas.boxOutline(s.box, radius, 1, s.paint({150, 172, 208}, 0.35));
}

SKETCH(switch) {
  // The state comes from the end of the name alone; a name without that ending is drawn as off.
  bool on = s.name.ends_with("_on");
  s.canvas.box(s.box, s.box.h / 2, s.shaded(on ? Palette::green : Color{84, 92, 108}));
  s.canvas.boxOutline(s.box, s.box.h / 2, 1.5, s.paint(Palette::white, 0.4));
  // A word takes the place of the handle, so with words only the ground colour tells on from off.
  if (!s.words.empty()) return word(s, 0.55);
  double r = s.box.h * 0.4;
  // The handle's centre lies 1.25 r, which is half the height, from the end, and so in the middle
  // of the rounding. At a height of 20 the radius is 8 and a gap of 2 remains all around.
  s.canvas.ellipse({on ? s.box.x + s.box.w - r * 1.25 : s.box.x + r * 1.25, s.at(0, 0.5).y}, r, r,
                   s.shaded({236, 240, 248}));
}

SKETCH(pause) {
  disc(s, {66, 82, 112}, 0.9);
  for (double x : {0.39, 0.61})
    s.canvas.line(s.at(x, 0.34), s.at(x, 0.66), s.length(0.1), s.paint(Palette::white));
}

SKETCH(plus) {
  disc(s, darker(Palette::green, 0.2));
  s.canvas.line(s.at(0.5, 0.3), s.at(0.5, 0.7), s.length(0.12), s.paint(Palette::white));
  s.canvas.line(s.at(0.3, 0.5), s.at(0.7, 0.5), s.length(0.12), s.paint(Palette::white));
}

SKETCH(coin) {
  disc(s, {236, 178, 62});
  s.canvas.ring(s.at(0.5, 0.5), s.length(0.3), s.length(0.3), s.length(0.05), s.paint({178, 118, 30}));
  // Starts at 0.42 and 0.34 with sides of 0.16 and 0.32, which centres the bar in a square box.
  s.canvas.box({s.at(0.42, 0).x, s.at(0, 0.34).y, s.length(0.16), s.length(0.32)}, s.length(0.04),
               s.paint({178, 118, 30}));
}

SKETCH(gem) {
  std::array outline{s.at(0.26, 0.82), s.at(0.74, 0.82), s.at(0.96, 0.58), s.at(0.5, 0.08), s.at(0.04, 0.58)};
  s.canvas.polygon(outline, s.shaded(namedColor(s.name, {72, 172, 232})));
  // The gleam stays inside the outline and keeps its pale colour, whatever colour the name gives
  // the stone.
  std::array light{s.at(0.34, 0.76), s.at(0.58, 0.76), s.at(0.5, 0.58), s.at(0.24, 0.58)};
  s.canvas.polygon(light, s.paint({196, 234, 255}, 0.9));
}

SKETCH(bolt) {
  disc(s, {88, 158, 96});
  std::array upper{s.at(0.58, 0.84), s.at(0.3, 0.46), s.at(0.52, 0.46)};
  // The upper half turned by 180 degrees about the middle: 0.58, 0.84 becomes 0.42, 0.16. The
  // halves overlap there and look like one bolt, so move their points in pairs.
  std::array lower{s.at(0.42, 0.16), s.at(0.7, 0.54), s.at(0.48, 0.54)};
  for (auto& half : {upper, lower}) s.canvas.polygon(half, s.paint({255, 236, 130}));
}

SKETCH(magnifier) {
  const Point lens = s.at(0.42, 0.58);
  const double r = s.length(0.28);
  // The wide dark pass comes first and remains as an edge around the narrower amber one. Only the
  // first pair names its types; the second takes them from it.
  for (auto [width, color] : {std::pair{0.15, Color{40, 46, 60}}, {0.09, Palette::amber}}) {
    s.canvas.line(s.at(0.65, 0.35), s.at(0.86, 0.14), s.length(width + 0.04), s.paint(color));
    s.canvas.ring(lens, r, r, s.length(width), s.paint(color));
  }
  s.canvas.ellipse(lens, r * 0.78, r * 0.78, s.paint({170, 220, 255}, 0.75));
  s.canvas.line(s.at(0.31, 0.6), s.at(0.39, 0.69), s.length(0.05), s.paint(Palette::white));
}

SKETCH(chat) {
  s.canvas.box({s.at(0.06, 0).x, s.at(0, 0.3).y, s.box.w * 0.88, s.box.h * 0.56}, s.length(0.18),
               s.shaded({140, 190, 236}));
  // The tail reaches up to 0.36, past the bubble's lower edge at 0.3, so no gap opens between
  // them.
  std::array tail{s.at(0.24, 0.36), s.at(0.24, 0.1), s.at(0.5, 0.36)};
  s.canvas.polygon(tail, s.paint({124, 172, 218}));
  for (double x : {0.3, 0.5, 0.7})
    s.canvas.ellipse(s.at(x, 0.58), s.length(0.06), s.length(0.06), s.paint({40, 62, 92}));
}
}  // namespace
