// The large enemies.
#include <array>

#include "platform/screen/figure.h"

namespace {
using namespace Material;

FIGURE(boss) {
  Color shell = f.pose == 3 ? lighter(metal, 0.5) : mix(metal, f.color(0.5, 0.6), 0.4);
  double stamp = f.pose == 1 ? f.wave() * 6 : 0, strike = f.pose >= 2 ? f.pulse() * 26 : 0;
  f.shadow(90);
  for (int side : {-1, 1}) {
    f.canvas.line(f.at(side * 36, 70), f.at(side * 44, 14 + std::max(0.0, side * stamp)), 30,
                  f.shaded(darker(shell, 0.25)));
    Point hand = f.at(side * 80, 70) + f.faces * strike;
    f.canvas.line(f.at(side * 58, 150), hand, 26, f.shaded(darker(shell, 0.12)));
    f.canvas.ellipse(hand, 19, 19, f.shaded(dark));
  }
  f.canvas.box({f.feet.x - 62, f.feet.y + 62, 124, 110}, 30, f.shaded(shell));
  f.canvas.ellipse(f.at(0, 112), 24, 24, f.paint(dark));
  f.canvas.glow(f.at(0, 112), 30, 30, f.paint({255, 150, 70}, 0.75 + 0.25 * f.wave()));
  f.canvas.box({f.feet.x - 30, f.feet.y + 164, 60, 46}, 16, f.shaded(darker(shell, 0.1)));
  if (f.faces.y < 0.6)
    f.canvas.line(f.at(f.faces.x * 14 - 14, 188), f.at(f.faces.x * 14 + 14, 188), 9, f.paint({255, 92, 70}));
}

FIGURE(plane) {
  Color shell = mix(metal, f.color(0.4, 0.55), 0.4);
  f.canvas.line(f.at(-200, 20), f.at(200, 20), 34, f.shaded(darker(shell, 0.2)));
  for (std::string_view bone : {"sight1", "sight2", "sight3", "sight4", "sight5", "sight6"})
    if (auto muzzle = f.bone(bone)) f.canvas.line(*muzzle + Point{0, 46}, *muzzle, 12, f.shaded(dark));
  f.canvas.ellipse(f.at(0, 24), 120, 66, f.shaded(shell));
  f.canvas.ellipse(f.at(0, 40), 56, 30, f.shaded({120, 180, 206}));
  for (int side : {-1, 1}) {
    f.canvas.ellipse(f.at(side * 176, 30), 34, 30, f.shaded(darker(shell, 0.1)));
    f.canvas.glow(f.at(side * 176, -8), 26, 34 + 6 * f.wave(), f.paint({120, 200, 255}, 0.8));
  }
}
}  // namespace
