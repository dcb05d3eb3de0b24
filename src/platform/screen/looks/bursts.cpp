/*
 * Draws bursts, motes, flames and lightning out of layered glows, discs, rings and tapers, and
 * keeps nothing between pictures: place, size and strength are worked out anew from the figure's
 * progress. An explosion lays a shockwave, billows and sparks over one another, and all three fade
 * with what is left of the run. Random details come from a Pattern started in the call itself,
 * from the figure's name where they must hold still from picture to picture.
 */
#include "platform/screen/looks/bursts.h"

#include <string>
#include <utility>

namespace {
/// Quick at first, then slower.
double spread(const Figure& f) { return 1 - 0.8 * std::pow(1 - f.progress, 3); }
}  // namespace

void drawSparks(Figure& f, Point centre, double radius, Color light) {
  const double left = 1 - f.progress;
  if (left <= 0) return;
  Pattern pattern(f.name);
  f.glow(centre, radius * 0.75 * left, light, left);
  f.glow(centre, radius * 0.4 * left * left, Palette::white);
  for (int i = 0; i < 9; ++i) {
    // Nine steps of 0.7 radians make about one full turn, so the sparks surround the centre.
    const Point way = heading(i * 0.7 + pattern.next(0, 0.5)) * (radius * pattern.next(0.6, 1) * spread(f));
    // The tail starts at 0.3 of the way and catches up with the head, so the streak has no length
    // left at the end.
    f.canvas.taper(centre + way * (0.3 + 0.7 * f.progress), centre + way, 0.5, (2 + radius / 20) * left,
                   f.paint(lighter(light, 0.6 * left)));
  }
}

void drawShockwave(Figure& f, Point centre, double radius, Color light) {
  const double left = 1 - f.progress, reach = radius * spread(f);
  if (left > 0)
    f.canvas.ring(centre, reach, reach * 0.8, 1 + radius / 12 * left,
                  f.paint(lighter(light, 0.5), left * left));
}

void drawExplosion(Figure& f, Point centre, double radius, Color light) {
  const double t = f.progress, left = 1 - t;
  if (left <= 0) return;
  f.glow(centre, radius, light, left * left);
  drawShockwave(f, centre, radius, light);
  // Billows: smoke outside, then fire, then its white heart, which burns out first.
  const Color colors[] = {mix(darker(light, 0.3), {66, 62, 66}, std::min(1.0, t * 2)), light,
                          lighter(light, 0.7)};
  for (int layer = 0; layer < 3; ++layer) {
    // Starting the Pattern again gives each layer the same radii, so fire and heart sit in their
    // own smoke billow.
    Pattern pattern(f.name);
    // The last factor reaches zero near t = 0.56 for the heart and 0.73 for the fire, but the
    // smoke still has 0.4 at the end.
    const double size = spread(f) * (1 - 0.2 * layer) * (1 - t * t * (0.6 + 1.3 * layer));
    for (int i = 0; i < 8; ++i) {
      const Point way = heading(i * 2.4) * (radius * spread(f) * i * (0.07 - 0.012 * layer));
      f.disc(centre + way + Point{0, radius * 0.25 * t}, radius * pattern.next(0.22, 0.36) * size,
             f.shaded(colors[layer], std::min(1.0, left * 1.8)));
    }
  }
  drawSparks(f, centre, radius, light);
}

void drawMotes(Figure& f, Color light, double opacity) {
  Pattern pattern(f.name);
  f.canvas.ring(f.feet, 38, 13, 2.5, f.paint(light, 0.7 * opacity));
  for (int i = 0; i < 9; ++i) {
    // Ages lie a ninth apart and wrap at 1, where the sine is zero, so no mote is seen jumping
    // back to the ground.
    const double age = std::fmod(f.progress + i / 9.0, 1), strength = std::sin(age * M_PI) * opacity;
    const Point at = f.at(pattern.next(-34, 34), 100 * age);
    f.glow(at, 10, light, strength);
    f.disc(at, 2.5, f.paint(lighter(light, 0.6), strength));
  }
}

void drawFlames(Figure& f, Point foot, Size size, Color light) {
  f.canvas.glow(foot, size.w * 0.7, size.w * 0.35, f.paint(light, 0.6));
  const Color hottest = light.b > light.r ? Color{150, 255, 230} : Color{255, 244, 170};
  for (double heart : {0, 1}) {
    Pattern pattern(f.name);
    for (int i = 0; i < 7; ++i) {
      // Two whole waves fit into one run, so the loop closes without a jerk.
      const double flicker = std::sin(f.progress * 4 * M_PI + i * 2.1), x = (i - 3) / 7.0;
      const Point root = foot + Point{x * size.w, pattern.next(-0.1, 0.1) * size.w};
      const double height = size.h * (0.8 + 0.2 * flicker - std::abs(x)) * (1 - 0.45 * heart);
      const Point belly = root + Point{-flicker * 2, height * 0.35}, tip = root + Point{flicker * 7, height};
      const Paint paint = f.paint(mix(light, hottest, heart), 0.8);
      const double width = size.w * (0.22 - 0.1 * heart);
      f.canvas.taper(root, belly, width * 0.8, width * 1.15, paint);
      f.canvas.taper(belly, tip, width * 1.15, 1, paint);
    }
  }
}

void drawLightning(Figure& f, Point from, Point to, Color light) {
  constexpr int bends = 6;
  // Progress in the seed changes the bends with each step, and the end point lets parallel bolts
  // differ.
  Pattern pattern(std::to_string(f.progress + to.x + to.y));
  const Point way = to - from, across{way.y, -way.x};
  for (int i = 1; i <= bends; ++i) {
    // Counted back from the end point because the loop moves the start along. The last bend gets
    // no offset and so lands exactly on the target.
    const Point next =
        to - way * (1 - i / double{bends}) + across * (i < bends ? pattern.next(-0.14, 0.14) : 0);
    f.canvas.line(from, next, 6, f.paint(light, 0.6));
    f.canvas.line(std::exchange(from, next), next, 2, f.paint(Palette::white));
  }
}
