// The map of the bio-base: its floor, its fog and what stands on its nodes.
#include "platform/screen/looks/bursts.h"
#include "platform/screen/sketch.h"

namespace {
constexpr Color steel{92, 112, 124}, slime{110, 220, 130}, gloom{24, 32, 40};

void drawVat(Sketch& s, Point foot) {
  s.glow(foot + Point{0, 34}, 70, slime, 0.16);
  s.canvas.box({foot.x - 20, foot.y, 40, 70}, 10, s.shaded(mix(slime, gloom, 0.62)));
  s.canvas.ellipse(foot + Point{0, 34}, 8, 16, s.paint(gloom, 0.5));
  for (double y : {-4, 62}) s.canvas.box({foot.x - 24, foot.y + y, 48, 12}, 4, s.shaded(darker(steel, 0.25)));
}

SKETCH(lab_floor) {
  constexpr int tile = 64;
  constexpr Color floor{50, 68, 78};
  Pattern pattern(s.name);
  s.canvas.box(s.box, 0, s.paint(darker(floor, 0.22)));
  for (int x = 0; x < s.box.w; x += tile)
    for (int y = 0; y < s.box.h; y += tile)
      s.canvas.box({s.box.x + x + 1, s.box.y + y + 1, tile - 2, tile - 2}, 0,
                   s.paint(darker(floor, pattern.next(0, 0.12))));
  for (int i = 0; i < 7; ++i) {
    const Point puddle = s.at(pattern.next(0.1, 0.9), pattern.next(0.12, 0.72));
    s.canvas.glow(puddle, pattern.next(50, 90), 34, s.paint(slime, 0.2));
  }
  s.canvas.box({s.box.x, s.box.y + 492, s.box.w, s.box.h - 492}, 0, s.paint(darker(floor, 0.42)));
  s.canvas.box({s.box.x, s.box.y + 488, s.box.w, 6}, 0, s.shaded(steel));
  for (double x : {0.08, 0.14, 0.31, 0.56, 0.62, 0.68, 0.9}) drawVat(s, {s.at(x, 0).x, s.box.y + 462});
}

/// The first two thicken from left to right; the third is even. Where they meet, two may share a column of
/// pixels. Little is seen of that while the fog is thin, or through the thick one.
SKETCH(fog) {
  constexpr double thin = 0.08, thick = 0.94;
  const double from = s.name.ends_with('1') ? 0 : s.name.ends_with('2') ? thin : thick;
  const double to = s.name.ends_with('1') ? thin : thick;
  const double pixel = 1 / s.canvas.scale();
  for (double x = 0; x < s.box.w; x += pixel)
    s.canvas.box({s.box.x + x + pixel / 4, s.box.y, pixel / 2, s.box.h}, 0,
                 s.paint({86, 112, 104}, from + (to - from) * x / s.box.w));
}

SKETCH(lab_step) { s.disc(s.at(0.5, 0.5), s.length(0.4), s.paint({190, 226, 200}, 0.75)); }

SKETCH(lab_pad) {
  const double x = s.box.w * 0.48, y = s.box.h * 0.4;
  s.canvas.ellipse(s.at(0.5, 0.42), x, y, s.paint(darker(steel, 0.55)));
  s.canvas.ellipse(s.at(0.5, 0.56), x, y, s.shaded(steel));
  s.canvas.ring(s.at(0.5, 0.56), x * 0.84, y * 0.78, 3,
                s.paint(s.name.ends_with("_sel") ? Light::gold : slime, 0.9));
}

/// Five kinds, by the digit that the name ends in.
SKETCH(mutant) {
  constexpr Color skins[] = {
      {136, 178, 100}, {186, 120, 92}, {124, 168, 204}, {170, 122, 190}, {196, 184, 120}};
  const int kind = (s.name.back() - '0' + 4) % 5;
  const Color skin = skins[kind];
  s.canvas.ellipse(s.at(0.5, 0.16), s.length(0.42), s.length(0.16), s.inked(darker(skin, 0.45)));
  for (int spike = 0; spike < kind; ++spike) {
    const Point way = heading(M_PI * (spike + 1) / (kind + 1));
    s.canvas.taper(s.at(0.5, 0.52) + way * s.length(0.28), s.at(0.5, 0.52) + way * s.length(0.5), 12, 2,
                   s.inked(lighter(skin, 0.5)));
  }
  s.disc(s.at(0.5, 0.52), s.length(0.34), s.inked(skin));
  s.disc(s.at(0.37, 0.57), s.length(0.09), s.inked({255, 236, 120}));
  s.disc(s.at(0.63, 0.56), s.length(0.06), s.inked({255, 236, 120}));
  s.canvas.line(s.at(0.38, 0.35), s.at(0.62, 0.37), s.length(0.11), s.paint(gloom));
  for (double x : {0.42, 0.5, 0.58})
    s.canvas.taper(s.at(x, 0.4), s.at(x, 0.34), 4, 1, s.paint({240, 240, 226}));
}

/// Fire, thunder or ice, on a dark disc.
SKETCH(element_sign) {
  const bool isThunder = s.name.ends_with("ray") || s.name.ends_with("thunder");
  const Color light = s.name.ends_with("fire") ? Light::fire : isThunder ? Light::thunder : Light::ice;
  const Point middle = s.at(0.5, 0.5);
  s.disc(middle, s.length(0.48), s.paint(gloom));
  s.canvas.ring(middle, s.length(0.45), s.length(0.45), 2, s.paint(light));
  if (s.name.ends_with("fire"))
    return s.canvas.taper(s.at(0.5, 0.4), s.at(0.54, 0.8), s.length(0.38), 1, s.shaded(light));
  if (isThunder) {
    s.canvas.polygon({s.at(0.6, 0.84), s.at(0.3, 0.44), s.at(0.54, 0.44)}, s.paint(light));
    return s.canvas.polygon({s.at(0.4, 0.16), s.at(0.7, 0.56), s.at(0.46, 0.56)}, s.paint(light));
  }
  for (int i = 0; i < 3; ++i) {
    const Point way = heading(M_PI / 2 + i * M_PI / 3) * s.length(0.3);
    s.canvas.line(middle - way, middle + way, 2.5, s.paint(light));
  }
}

SKETCH(clip) {
  for (double x : {0.36, 0.5, 0.64})
    s.canvas.taper(s.at(x, 0.6), s.at(x, 0.92), s.length(0.14), 4, s.inked({232, 184, 84}));
  s.canvas.box({s.at(0.25, 0).x, s.at(0, 0.08).y, s.box.w * 0.5, s.box.h * 0.58}, 5,
               s.inked({132, 144, 160}));
  for (double y : {0.22, 0.36, 0.5}) s.canvas.line(s.at(0.35, y), s.at(0.65, y), 3, s.paint(gloom, 0.6));
}

SKETCH(wraith_stone) {
  constexpr Color stone{84, 206, 176};
  s.glow(s.at(0.5, 0.5), s.length(0.55), stone, 0.5);
  s.canvas.polygon({s.at(0.5, 0.94), s.at(0.2, 0.62), s.at(0.28, 0.14), s.at(0.72, 0.14), s.at(0.8, 0.62)},
                   s.inked(stone));
  for (double x : {0.39, 0.61})
    s.canvas.ellipse(s.at(x, 0.54), s.length(0.06), s.length(0.1), s.paint(gloom));
}
}  // namespace
