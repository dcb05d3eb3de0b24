// Those that fly beside their owner.
#include <array>

#include "platform/screen/figure.h"

namespace {
using namespace Material;

FIGURE(pet) {
  Color shell = f.color(0.4, 0.85);
  double hover = 4 * f.wave(), flap = std::sin(f.progress * 8 * M_PI) * 10,
         strike = f.index > 0 ? f.pulse() : 0;
  f.shadow(22);
  Point middle = f.at(-8 * strike, 50 + hover);
  for (int side : {-1, 1})
    f.canvas.line(middle + Point{side * 16.0, 4}, middle + Point{side * 40.0, 14 + flap}, 11,
                  f.paint(lighter(shell, 0.5), 0.8));
  f.canvas.ellipse(middle, 25, 23, f.shaded(shell));
  f.canvas.ellipse(middle + Point{-10, 2}, 12, 11, f.paint(Palette::white));
  f.canvas.ellipse(middle + Point{-13, 2}, 5.5, 6.5, f.paint(dark));
  if (strike > 0)
    f.canvas.glow(middle + Point{-30, 0}, 24 * strike, 24 * strike, f.paint(lighter(shell, 0.4)));
}
}  // namespace
