// Those that fly beside their owner.
#include "platform/screen/figure.h"

namespace {
using namespace Material;

/// A round body between two wings. Gives its middle.
Point drawFlier(Figure& f, Color color, Color wings) {
  const double strike = f.index > 0 ? f.pulse() : 0, flap = std::sin(f.progressOf("wings_01") * 6 * M_PI) * 9;
  const Point middle = f.at(-8 * strike, 50 + 4 * f.wave());
  f.shadow(22);
  if (strike > 0) f.glow(middle + Point{-34, 0}, (f.index == 4 ? 44 : 24) * strike, lighter(color, 0.5));
  for (double back : {-4, 12})
    for (int feather = 0; feather < 2; ++feather)
      f.canvas.taper(middle + Point{back, 12},
                     middle + Point{back * 2 + 6 + feather * 9, 36 - feather * 8 + flap}, 6, 10,
                     f.inked(wings));
  for (double x : {-9, 10}) f.disc(middle + Point{x, -19}, 5, f.inked(darker(color, 0.25)));
  f.canvas.ellipse(middle, 24, 20, f.inked(color));
  const double blink = f.progressOf("eyes_01") > 0.9 ? 0.2 : 1;
  for (double x : {-16, -4}) {
    f.canvas.ellipse(middle + Point{x, 6}, 4.5, 5.5 * blink, f.paint(Palette::white));
    f.canvas.ellipse(middle + Point{x - 1, 6}, 2.6, 3.6 * blink, f.paint(dark));
  }
  return middle;
}

Point drawPig(Figure& f, Color color) {
  const Point middle = drawFlier(f, color, {244, 244, 250}), snout = middle + Point{-17, -6};
  f.canvas.taper(middle + Point{5, 14}, middle + Point{9, 24}, 10, 2, f.inked(darker(color, 0.15)));
  f.canvas.ellipse(snout, 9, 6.5, f.inked({240, 150, 156}));
  for (double x : {-3, 3}) f.disc(snout + Point{x, 0}, 1.6, f.paint(dark));
  return snout;
}

FIGURE(pet) { drawFlier(f, f.color(0.4, 0.85), f.color(0.15, 1)); }

/// The boar.
FIGURE(ani_pet_pet001) {
  const Point snout = drawPig(f, {156, 110, 78});
  for (double x : {-10, 11})
    f.canvas.taper(snout + Point{x, -4}, snout + Point{x * 1.3, 7}, 5, 1, f.inked({244, 238, 216}));
}

FIGURE(ani_pet_pet002) { drawPig(f, {250, 186, 190}); }

/// The turtle.
FIGURE(ani_pet_pet003) {
  const Point shell = drawFlier(f, {130, 196, 116}, {200, 226, 240}) + Point{14, 2};
  f.canvas.ellipse(shell, 15, 20, f.inked(metal));
  for (Point plate : {Point{-3, 9}, {5, 0}, {-3, -9}}) f.disc(shell + plate, 4, f.inked(lighter(metal, 0.4)));
}

/// The thunderbird.
FIGURE(ani_pet_pet004) {
  const Point middle = drawFlier(f, {250, 208, 72}, {90, 160, 240});
  f.canvas.taper(middle + Point{-16, -4}, middle + Point{-34, -7}, 10, 1, f.inked({244, 128, 52}));
  f.canvas.taper(middle + Point{-10, 18}, middle + Point{-15, 31}, 7, 1, f.inked({244, 96, 60}));
  f.canvas.taper(middle + Point{22, -4}, middle + Point{40, -12}, 10, 2, f.inked({90, 160, 240}));
}
}  // namespace
