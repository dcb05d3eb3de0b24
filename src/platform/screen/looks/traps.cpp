// What a map has to hurt with.
#include "platform/screen/looks/bursts.h"

namespace {
using namespace Material;

/// The warning of a blow: round, as the blow is.
FIGURE(ani_eskill_eskill001_3) {
  constexpr Color red{255, 80, 60};
  // The inner disc grows evenly and meets the rim when progress reaches 1, so it shows how much
  // time is left.
  const double radius = f.size.w / 2, inner = radius * f.progress;
  f.disc(f.feet, radius, f.paint(red, 0.14));
  f.disc(f.feet, inner, f.paint(red, 0.18));
  f.canvas.ring(f.feet, radius, radius, 2, f.paint(red, 0.85));
}

/// It comes from the upper right.
FIGURE(ani_item_meteor) {
  const Point rock = f.at(0, 24), back{0.45, 0.9};
  // The two tails swing against each other: while the outer one grows by up to 14, the inner one
  // shrinks by up to 10, which makes the fire flicker.
  f.canvas.taper(rock, rock + back * (150 + 14 * f.wave()), 62, 4, f.paint(Light::fire, 0.55));
  f.canvas.taper(rock, rock + back * (96 - 10 * f.wave()), 46, 4, f.paint(Light::gold, 0.8));
  f.glow(rock, 60, Light::fire, 0.7);
  f.disc(rock, 24, f.inked({96, 66, 58}));
  for (Point pit : {Point{-8, 6}, {9, 2}, {-2, -11}}) f.disc(rock + pit, 5, f.paint(Light::fire));
}

FIGURE(ani_item_tornado) {
  f.shadow(50);
  for (int i = 0; i < 9; ++i) {
    // Each layer is 0.8 rad ahead of the one below, so the funnel winds like a snake. The radius
    // grows from 10 to 64.4 and the sway from 2 to 11.6.
    const double turn = f.progress * 2 * M_PI + i * 0.8, radius = 10 + i * 4 + i * i * 0.35;
    const Point middle = f.at(std::sin(turn) * (2 + i * 1.2), 8 + i * 19);
    f.canvas.ellipse(middle, radius, 7 + radius * 0.22, f.shaded({150, 164, 178}, 0.7));
    f.canvas.ring(middle, radius, 5 + radius * 0.22, 3, f.paint({232, 240, 246}, 0.8));
    // Odd layers only get a piece of debris. It circles twice per run, a whole number, so it does
    // not jump when the animation repeats.
    if (i % 2)
      f.disc(middle + Point{std::cos(turn * 2) * (radius + 12), std::sin(turn * 2) * 9}, 4, f.inked(wood));
  }
}

/// The turret: a ball of iron with a fire in it.
FIGURE(ani_item_flame) {
  f.shadow(38);
  f.canvas.box({f.feet.x - 26, f.feet.y - 6, 52, 16}, 5, f.inked(dark));
  f.disc(f.at(0, 26), 24, f.inked({150, 84, 66}));
  f.glow(f.at(0, 26), 22, Light::fire, 0.8 + 0.2 * f.wave());
  f.disc(f.at(0, 26), 12, f.paint(Light::gold));
  // The bars come last, to stand in front of the fire.
  for (int x : {-8, 0, 8}) f.canvas.line(f.at(x, 14), f.at(x, 38), 3, f.paint(dark));
}

/// Its flame, to the right: where it will burn, and then the fire.
FIGURE(ani_item_jet) {
  const double length = f.size.w;
  if (f.index == 0) {
    f.canvas.box({f.feet.x, f.feet.y - 15, length, 30}, 12, f.paint({255, 96, 72}, 0.2 + 0.15 * f.pulse()));
    for (int i = 1; i < 7; ++i)
      for (int side : {-1, 1}) {
        // In one run each arrow moves on by one gap, to where the next one started, so they seem
        // to flow without end.
        const double x = (i + f.progress) * length / 7;
        f.canvas.line(f.at(x - 12, side * 10), f.at(x - 2, 0), 3, f.paint({255, 96, 72}, 0.9));
      }
    return;
  }
  // All the red puffs are laid before the golden ones of half their size; with the loops swapped,
  // red would cover the gold of its neighbours.
  for (double heart : {0, 1})
    for (int i = 0; i < 12; ++i) {
      // The fraction of twice the progress sends the puffs out two times per run. Along the way
      // they swell from 10 towards 28, sway more and fade.
      const double part = (i + f.progress * 2 - std::floor(f.progress * 2)) / 12;
      const Point at = f.at(part * (length - 20), std::sin(i * 2.4 + f.progress * 4 * M_PI) * 9 * part);
      f.disc(at, (10 + 18 * part) * (1 - 0.5 * heart),
             f.paint(heart ? Light::gold : Light::fire, 0.85 - 0.4 * part * part));
    }
}

FIGURE(ani_item_thorn) {
  // The thorns stay fully out until about 0.55 of the run and then sink. At any index but 1 only
  // tips of 5 units show.
  const double out = f.index == 1 ? std::clamp(2.2 * (1 - f.progress), 0.0, 1.0) : 0;
  f.canvas.box({f.feet.x - 32, f.feet.y - 26, 64, 52}, 6, f.inked({98, 104, 116}));
  // Rows go from the back to the front, so that nearer thorns cover those behind.
  for (int y : {15, 0, -15})
    for (int x : {-19, 0, 19}) {
      f.canvas.ellipse(f.at(x, y), 6, 4, f.paint(dark));
      f.canvas.polygon({f.at(x - 4, y), f.at(x + 4, y), f.at(x, y + 5 + 34 * out)}, f.inked({222, 228, 236}));
    }
}

/// Burning oil, as far as its box.
FIGURE(ani_item_oilfire) {
  const double radius = f.size.w / 2;
  f.disc(f.feet, radius, f.paint({20, 30, 60}, 0.3));
  f.canvas.ring(f.feet, radius, radius, 3, f.paint(Light::ownFire, 0.7));
  // The root spreads the flames evenly over the area instead of crowding them in the middle; the
  // last burns at 0.85 of the radius.
  for (int i = 0; i < 12; ++i)
    drawFlames(f, f.feet + heading(i * 2.4) * (radius * 0.85 * std::sqrt(i / 11.0)), {58, 38},
               Light::ownFire);
}
}  // namespace
