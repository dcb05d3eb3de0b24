// Shots, from the muzzle to the hit.
#include <array>

#include "platform/screen/figure.h"

namespace {
using namespace Material;

FIGURE(flash) {
  if (f.progress >= 1) return;
  double length = f.size.w * (0.6 + 0.4 * f.pulse()), y = f.size.h / 2;
  std::array star{Point{0, y - 4}, Point{length * 0.4, y - 12}, Point{length, y}, Point{length * 0.4, y + 12},
                  Point{0, y + 4}};
  f.canvas.glow({length * 0.3, y}, length * 0.7, length * 0.6, f.paint({255, 190, 90}, 0.8));
  f.canvas.polygon(star, f.paint({255, 240, 190}));
}

FIGURE(shell) { f.canvas.line({3, 5}, {13, 5}, 5, f.shaded({220, 176, 84})); }

FIGURE(bullet) {
  Color light = f.color(0.35, 1);
  Point middle{f.size.w / 2, f.size.h / 2};
  if (f.index == 0) {
    f.canvas.line(middle - Point{12, 0}, middle + Point{12, 0}, 9, f.paint(light));
    f.canvas.line(middle - Point{2, 0}, middle + Point{12, 0}, 4, f.paint(Palette::white));
  } else {
    f.canvas.glow(middle, 40 * f.progress, 40 * f.progress, f.paint(light, 1 - f.progress));
  }
}

FIGURE(beam) {
  double strength = f.index == 0 ? f.progress : f.index == 2 ? 1 - f.progress : 0.9 + 0.1 * f.wave();
  Point from{0, f.size.h / 2}, to{f.size.w, f.size.h / 2};
  f.canvas.line(from, to, 36 * strength, f.paint({110, 200, 255}, 0.5));
  f.canvas.line(from, to, 14 * strength, f.paint({226, 246, 255}));
}
}  // namespace
