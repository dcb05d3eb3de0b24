// What enemies drop.
#include "platform/screen/looks/body.h"

namespace {
using namespace Material;

// Draws one frame of a dropped thing, with f.index choosing both the thing and its stage. The
// stage is applied first, by moving f.feet or adding a glow, and the shape is then drawn at the
// moved feet. The helpers are shared between kinds, which differ mainly in colour.
void chest(Figure& f, Color color) {
  f.canvas.box({f.feet.x - 20, f.feet.y, 40, 20}, 4, f.inked(color));
  f.canvas.box({f.feet.x - 21, f.feet.y + 18, 42, 13}, 6, f.inked(darker(color, 0.15)));
  f.canvas.box({f.feet.x - 4, f.feet.y + 13, 8, 10}, 2, f.paint(lighter(color, 0.6)));
}

void coin(Figure& f, Color color) {
  // The width follows a turning coin: half is 13, a full circle, at progress 0 and 1, and 3 at
  // 0.5, so the coin never vanishes edge on.
  const double half = 3 + 10 * std::abs(std::cos(f.progress * M_PI));
  f.canvas.ellipse(f.at(0, 14), half, 13, f.inked(color));
  f.canvas.ring(f.at(0, 14), half * 0.68, 9, 2, f.paint(lighter(color, 0.55)));
}

void box(Figure& f, Color color, Color mark, bool cross) {
  f.canvas.box({f.feet.x - 18, f.feet.y, 36, 28}, 5, f.inked(color));
  f.canvas.line(f.at(-8, 14), f.at(8, 14), 6, f.paint(mark));
  // Without this upright the mark stays a plain bar.
  if (cross) f.canvas.line(f.at(0, 6), f.at(0, 22), 6, f.paint(mark));
}

FIGURE(loot) {
  constexpr Color gold{240, 190, 74}, silver{190, 200, 212};
  // The two chests have four pictures each and the rest three: index 21 gives kind 2 + 13 / 3 = 6
  // and step 13 % 3 = 1. A chest's step 3 matches none of the stages below, so it stands still.
  int kind = f.index < 4 ? 0 : f.index < 8 ? 1 : 2 + (f.index - 8) / 3;
  int step = f.index < 8 ? f.index % 4 : (f.index - 8) % 3;  // falls, lies, is picked up
  // Must come before feet.y changes, so that the shadow stays on the ground while the thing is in
  // the air.
  f.shadow(24);
  if (step == 0) f.feet.y += 24 * f.pulse();
  if (step == 1) f.canvas.glow(f.at(0, 14), 34, 30, f.paint({255, 240, 190}, 0.25 + 0.15 * f.wave()));
  if (step == 2) f.feet.y += 30 * f.progress;
  switch (kind) {
    case 0:
      return chest(f, gold);
    case 1:
      return chest(f, silver);
    case 2:
      return coin(f, gold);
    case 3:
      return coin(f, {150, 110, 220});
    case 4:
      // The rounds start at y 22, below the box's top at 28, so the box drawn next makes them
      // stand in it.
      for (int x : {-10, 0, 10}) f.canvas.taper(f.at(x, 22), f.at(x, 35), 7, 4, f.inked(gold));
      return box(f, {92, 116, 76}, gold, false);
    case 5:
      return box(f, {236, 236, 232}, Palette::red, true);
    case 6:
      f.disc(f.at(0, 18), 18, f.inked({226, 96, 40}));
      f.canvas.box({f.feet.x - 4, f.feet.y + 6, 8, 13}, 1, f.paint(Palette::white));
      return f.canvas.polygon({f.at(-11, 18), f.at(11, 18), f.at(0, 31)}, f.paint(Palette::white));
    case 7:
      f.canvas.box({f.feet.x - 28, f.feet.y, 56, 28}, 5, f.inked({86, 132, 196}));
      // At 0.7 the rifle reaches from about -21 to 21, centred on a crate that ends at 28 either
      // way.
      return f.placed(f.at(-11, 15), 0, {0.7, 0.7}, [&] { drawGun(f, Gun::Rifle); });
    default:
      return coin(f, {222, 112, 92});
  }
}
}  // namespace
