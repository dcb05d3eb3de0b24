// What only a new player's first minutes have.
#include "platform/screen/looks/body.h"
#include "platform/screen/looks/bursts.h"
#include "platform/screen/sketch.h"

namespace {
using namespace Material;

/// An open sports car, with its driver as long as it drives.
FIGURE(car) {
  constexpr Color paint{222, 58, 52};
  // Indexes 0 and 3 drive; the others show the car empty and still. From 3 on the driver also has
  // a strand of hair that blows backwards.
  const bool drives = f.index % 3 == 0;
  // Added to body and driver but not to wheels and shadow, so the car bounces on wheels that keep
  // to the ground.
  const double up = drives ? f.wave() * 1.5 : 0;
  f.shadow(140);
  if (drives) {
    f.canvas.box({f.feet.x - 34, f.feet.y + 50 + up, 34, 26}, 9, f.inked({70, 104, 150}));
    if (f.index >= 3)
      f.canvas.taper(f.at(-30, 96 + up), f.at(-64, 90 + 4 * up), 16, 5, f.inked({110, 72, 48}));
    f.canvas.ellipse(f.at(-17, 90 + up), 18, 18, f.inked({110, 72, 48}));
    f.canvas.ellipse(f.at(-11, 86 + up), 13, 13, f.paint(skin));
    f.canvas.line(f.at(-10, 89 + up), f.at(1, 89 + up), 6, f.paint(dark));
    f.glow(f.at(-130, 24), 14 + 6 * f.pulse(), Light::fire, 0.9);
  }
  f.canvas.polygon({f.at(22, 54 + up), f.at(56, 54 + up), f.at(18, 92 + up), f.at(10, 92 + up)},
                   f.inked({160, 214, 236}));
  f.canvas.line(f.at(-102, 54 + up), f.at(-108, 72 + up), 5, f.inked(dark));
  f.canvas.line(f.at(-124, 76 + up), f.at(-92, 73 + up), 7, f.inked(darker(paint, 0.2)));
  // Painted after the driver, whose lower edge at 50 vanishes behind the body's upper edge, and
  // before the wheels, which overlap it.
  f.canvas.polygon({f.at(-114, 14 + up), f.at(122, 14 + up), f.at(126, 34 + up), f.at(54, 58 + up),
                    f.at(-108, 62 + up), f.at(-120, 40 + up)},
                   f.inked(paint));
  f.canvas.line(f.at(-108, 44 + up), f.at(84, 40 + up), 5, f.paint(Palette::white, 0.85));
  f.glow(f.at(118, 32 + up), 13, Light::gold, 1);
  for (double x : {-70.0, 72.0}) {
    f.canvas.ellipse(f.at(x, 20), 23, 23, f.inked(dark));
    f.canvas.ellipse(f.at(x, 20), 12, 12, f.paint(lighter(metal, 0.5)));
  }
}

FIGURE(door) {
  // Only index 1 switches off, losing its power over one run; other indexes stay at full power.
  const double power = f.index == 1 ? 1 - f.progress : 1;
  // The glow fades with the power, but the lightning has no opacity to fade, so it stops at 0.1.
  // The lamps change colour at the same limit, and both must keep the same number.
  for (int i = 0; i < 3 && power > 0.1; ++i) {
    const double y = 6 + 40 * i;
    f.canvas.glow(f.at(0, y), 120, 22, f.paint(Light::ice, 0.4 * power));
    drawLightning(f, f.at(-104, y), f.at(104, y), Light::ice);
  }
  for (int side : {-1, 1}) {
    // The posts come after the lightning and cover its ends: they reach from 97 to 123 on each
    // side, and the bolts end at 104.
    f.canvas.box({f.feet.x + side * 110 - 13, f.feet.y - 22, 26, 136}, 6, f.inked(metal));
    f.glow(f.at(side * 110, 122), 16, power > 0.1 ? Light::blood : Light::venom, 1);
  }
}

FIGURE(lighthouse) {
  constexpr double untilGround = 2.2 / 2.6, height = 280;
  constexpr Color plaster{232, 226, 216};
  // Cubed, so the tower tips slowly and then rushes down. Halfway to the impact it has made an
  // eighth of its quarter turn, about 11 degrees. From about 0.85 of the run it lies still, since
  // min holds the value at 1.
  const double fallen = f.index == 1 ? std::pow(std::min(1.0, f.progress / untilGround), 3) : 0;
  f.shadow(90);
  f.canvas.box({f.feet.x - 56, f.feet.y - 6, 112, 30}, 8, f.inked(metal));
  // Turns about a point in the base, which is drawn outside and stays standing. Coordinates inside
  // count from that point, with the tower's axis at x = 0.
  f.placed(f.at(0, 20), -fallen * M_PI / 2, {1, 1}, [&] {
    auto storeys = [&](double from, double to, const Paint& paint) {
      // Half the width falls from 44 at the foot to 28 at the top. The red stripes use the same
      // formula, so their ends stay on the tower's sides: at 70 it gives 40.
      const double low = 44 - 16 * from / height, high = 44 - 16 * to / height;
      f.canvas.polygon({{-low, from}, {low, from}, {high, to}, {-high, to}}, paint);
    };
    storeys(0, height, f.inked(plaster));
    for (double y : {70.0, 180.0}) storeys(y, y + 50, f.paint(Palette::red));
    f.canvas.box({-12, 2, 24, 42}, 9, f.paint(dark));
    // The lamp goes out at the impact, together with its glow below.
    f.canvas.box({-22, height, 44, 44}, 4, f.inked(fallen < 1 ? Light::gold : dark));
    f.canvas.box({-40, height - 4, 80, 12}, 4, f.inked(dark));
    f.canvas.polygon({{-32, height + 44}, {32, height + 44}, {0, height + 72}}, f.inked(Palette::red));
    if (fallen < 1) f.glow({0, height + 24}, 70, Light::gold, 0.4 + 0.4 * f.pulse());
  });
}

/// Arrows on it say where to go.
FIGURE(bump) {
  const double light = f.index == 1 ? f.progress : 0;
  // Brightens along with the blocks while index 1 runs.
  f.canvas.glow(f.feet, 220, 60, f.paint(Light::gold, 0.25 + 0.25 * f.pulse() + 0.4 * light));
  for (int i = 0; i < 10; ++i)
    f.canvas.box({f.size.w * i / 10 + 2, 12, f.size.w / 10 - 4, 36}, 6,
                 f.inked(mix(i % 2 ? Color{240, 196, 70} : dark, {150, 255, 170}, light)));
  // The arrows vanish as soon as index 1 begins. Each tip climbs from -52 to -32 in a run, and its
  // arms hang 18 below it, so it points up.
  for (int i = -1; i <= 1 && f.index == 0; ++i) {
    const Point tip = f.at(i * 110, -52 + 20 * f.progress);
    for (int side : {-1, 1})
      f.canvas.line(tip, tip + Point{side * 22.0, -18}, 8, f.paint(Light::gold, 0.3 + 0.7 * f.pulse()));
  }
}

FIGURE(ani_effect_overload) {
  f.glow(f.middle(), 170 + 40 * f.pulse(), Light::fire, 0.8);
  for (double lag : {0.0, 0.33, 0.66}) {
    // Rings close in from 290 to nothing, growing thicker and stronger. They start with no
    // opacity, so the jump back to the outside is unseen.
    const double way = std::fmod(f.progress + lag, 1), radius = 290 * (1 - way);
    f.canvas.ring(f.middle(), radius, radius * 0.7, 4 + 8 * way, f.paint(Light::gold, way));
  }
}

// ---- who speaks to him

void eyes(Sketch& s, double y, double apart) {
  // Draw this after the face, or it would be covered. The glints shift the same way in both eyes,
  // which keeps them looking in one direction. The blush moves outwards with the spacing: an eye
  // at 0.65 has its cheek at 0.74.
  for (double x : {0.5 - apart, 0.5 + apart}) {
    s.canvas.ellipse(s.at(x, y), s.length(0.035), s.length(0.048), s.paint(dark));
    s.canvas.ellipse(s.at(x - 0.01, y + 0.015), s.length(0.013), s.length(0.015), s.paint(Palette::white));
    s.canvas.glow(s.at(x + (x - 0.5) * 0.6, y - 0.07), s.length(0.07), s.length(0.045),
                  s.paint({255, 120, 140}, 0.7));
  }
}

SKETCH(piglet) {
  constexpr Color fur{176, 126, 90};
  // Body and ears come before the head, which covers the ears' roots.
  s.canvas.ellipse(s.at(0.5, 0.24), s.length(0.32), s.length(0.26), s.shaded(darker(fur, 0.08)));
  for (double side : {-1, 1})
    s.canvas.taper(s.at(0.5 + side * 0.2, 0.64), s.at(0.5 + side * 0.33, 0.77), s.length(0.2), s.length(0.04),
                   s.shaded(darker(fur, 0.15)));
  s.canvas.ellipse(s.at(0.5, 0.48), s.length(0.35), s.length(0.3), s.shaded(fur));
  eyes(s, 0.53, 0.15);
  // The snout follows the eyes, and tusks and nostrils follow the snout, because each lies on top
  // of what is painted before it.
  s.canvas.ellipse(s.at(0.5, 0.42), s.length(0.13), s.length(0.09), s.shaded({236, 128, 142}));
  for (double side : {-1, 1})
    s.canvas.taper(s.at(0.5 + side * 0.15, 0.37), s.at(0.5 + side * 0.21, 0.46), s.length(0.055), 2,
                   s.shaded({244, 238, 216}));
  for (double x : {0.455, 0.545})
    s.canvas.ellipse(s.at(x, 0.42), s.length(0.02), s.length(0.035), s.paint({150, 66, 82}));
}

SKETCH(genie) {
  constexpr Color light{150, 226, 250};
  s.canvas.glow(s.at(0.5, 0.5), s.length(0.5), s.length(0.5), s.paint(light, 0.6));
  for (double side : {-1, 1})
    for (double y : {0.62, 0.42})
      s.canvas.taper(s.at(0.5, 0.47), s.at(0.5 + side * 0.37, y), 4, s.length(y * 0.3),
                     s.paint(Palette::white, 0.6));
  // Wings, body and feeler all start behind the head, which is painted later and hides where they
  // join.
  s.canvas.taper(s.at(0.5, 0.42), s.at(0.58, 0.24), s.length(0.26), 4, s.shaded(light));
  s.canvas.line(s.at(0.5, 0.68), s.at(0.54, 0.78), 5, s.paint(light));
  s.canvas.ellipse(s.at(0.54, 0.79), s.length(0.035), s.length(0.035), s.shaded(Light::gold));
  // Reaches up to 0.74, so it covers the feeler's foot at 0.68 but not the golden ball at 0.79.
  s.canvas.ellipse(s.at(0.5, 0.52), s.length(0.24), s.length(0.22), s.shaded(lighter(light, 0.4)));
  eyes(s, 0.53, 0.09);
  s.canvas.ellipse(s.at(0.5, 0.45), s.length(0.028), s.length(0.02), s.paint({196, 84, 104}));
}
}  // namespace
