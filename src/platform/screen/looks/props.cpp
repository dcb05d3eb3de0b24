// What stands on a map and moves or breaks.
#include <array>

#include "platform/screen/looks/body.h"
#include "platform/screen/looks/bursts.h"

namespace {
using namespace Material;

// The box is given by its lower left corner. The brace keeps 8 clear of the corners, so sides
// should be longer than 16, or its ends change places.
void crate(Figure& f, Rect box, Color color) {
  f.canvas.box(box, 5, f.inked(color));
  f.canvas.boxOutline(box, 5, 4, f.paint(darker(color, 0.3)));
  f.canvas.line({box.x + 8, box.y + 8}, {box.x + box.w - 8, box.y + box.h - 8}, 5,
                f.paint(darker(color, 0.2)));
}

/// Something that breaks: it shakes at each stage of its damage, cracks, and sinks in.
template <class Draw>
void breakable(Figure& f, double height, Draw draw) {
  // The last animation is the one of destruction, so with four of them it is number 3. The cast
  // comes before the subtraction to keep the sum signed, even for an empty list.
  const bool destroyed = f.index == static_cast<int>(f.data.animations.size()) - 1;
  // The shaking dies away as the animation ends, and the undamaged state does not shake at all.
  const double tilt = f.index > 0 ? 0.12 * f.wave() * (1 - f.progress) : 0;
  const Point feet = f.feet;
  // Kept outside the placed part, so that the shadow neither tilts nor sinks with the thing.
  f.shadow(f.size.w * 0.6);
  // Within this call the feet are the origin, which is why the shapes passed in count from (0, 0).
  // A destroyed thing sinks to 0.3 of its height.
  f.placed(feet, tilt, {1, destroyed ? 1 - 0.7 * f.progress : 1}, [&] {
    draw();
    // One more crack for each stage: stage 2 has them at x -14 and 3. They are drawn over the
    // thing and within its placing, and so tilt and sink with it.
    for (int i = 0; i < f.index; ++i) {
      // A crack starts 4 below the given height and zigzags down half of it: for 60 it goes from
      // 56 over 41 to 26. The height should therefore match what the caller draws.
      const Point from{-14.0 + 17 * i, height - 4}, bend = from + Point{7, -height * 0.25};
      f.canvas.line(from, bend, 3, f.paint(dark, 0.8));
      f.canvas.line(bend, from + Point{-3, -height * 0.5}, 2, f.paint(dark, 0.8));
    }
  });
}

// Stands on the origin, so it has to be drawn within breakable or another placing.
void drum(Figure& f, Color color) {
  f.canvas.box({-25, 0, 50, 64}, 9, f.inked(color));
  for (double y : {14.0, 46.0}) f.canvas.line({-24, y}, {24, y}, 4, f.paint(darker(color, 0.35)));
  f.canvas.ellipse({0, 62}, 24, 8, f.inked(lighter(color, 0.2)));
  f.canvas.ellipse({10, 63}, 4, 2, f.paint(dark));
}

FIGURE(prop) {
  breakable(f, 60, [&] {
    // The lid comes first. The crate covers it up to 56, and the strip from there to 70 looks like
    // a top seen from above.
    f.canvas.box({-33, 50, 66, 20}, 4, f.inked(lighter(wood, 0.2)));
    crate(f, {-33, 0, 66, 56}, wood);
  });
}

/// A bin.
FIGURE(ani_item_prop055) {
  constexpr Color green{84, 134, 104};
  breakable(f, 56, [&] {
    f.canvas.polygon({{-20, 0}, {20, 0}, {26, 56}, {-26, 56}}, f.inked(green));
    // The grooves draw together downwards by 0.8, much as the sides do from 26 to 20.
    for (double x : {-12.0, 0.0, 12.0}) f.canvas.line({x * 0.8, 9}, {x, 45}, 3, f.paint(darker(green, 0.3)));
    f.canvas.box({-8, 60, 16, 11}, 4, f.inked(metal));
    f.canvas.box({-29, 54, 58, 11}, 5, f.inked(lighter(green, 0.15)));
  });
}

/// A road obstacle.
FIGURE(ani_item_prop056) {
  breakable(f, 50, [&] {
    // Two legs meet at a height of 44, behind the board that is drawn next and spans 28 to 50.
    for (double x : {-24.0, 24.0})
      for (double foot : {-8.0, 8.0}) f.canvas.line({x + foot, 2}, {x, 44}, 5, f.inked(wood));
    f.canvas.box({-36, 28, 72, 22}, 3, f.inked({240, 236, 226}));
    // Stripes slant by 8 and stand 24 apart; the last ends at 34, inside the board's edge at 36.
    for (double x : {-33.0, -9.0, 15.0})
      f.canvas.polygon({{x, 29}, {x + 11, 29}, {x + 19, 49}, {x + 8, 49}}, f.paint({240, 124, 44}));
  });
}

FIGURE(ani_item_prop057) {
  breakable(f, 60, [&] { drum(f, {92, 124, 160}); });
}

/// A fence.
FIGURE(ani_item_prop059) {
  breakable(f, 62, [&] {
    for (double y : {16.0, 50.0}) f.canvas.line({-38, y}, {38, y}, 6, f.inked(metal));
    // Five posts from -32 to 32. These steps are exact in floating point, so the last post is not
    // lost.
    for (double x = -32; x <= 32; x += 16)
      f.canvas.taper({x, 2}, {x, 68}, 7, 3, f.inked(lighter(metal, 0.2)));
  });
}

/// An oil drum.
FIGURE(ani_item_prop261) {
  breakable(f, 60, [&] {
    drum(f, {206, 62, 48});
    f.canvas.polygon({{-13, 20}, {13, 20}, {0, 43}}, f.inked(Light::gold));
    f.canvas.taper({0, 26}, {0, 35}, 6, 1, f.paint(dark));
  });
}

/// A box with a gun.
FIGURE(ani_item_prop262) {
  constexpr Color blue{70, 112, 176};
  breakable(f, 50, [&] {
    f.canvas.box({-37, 0, 74, 46}, 5, f.inked(blue));
    f.canvas.box({-39, 42, 78, 16}, 5, f.inked(lighter(blue, 0.2)));
    f.canvas.box({-30, 8, 60, 28}, 4, f.paint(Light::gold));
    // The gun is given no place of its own; this inner placing sets it on the gold panel at three
    // quarters of its size, inside the one that shakes the box.
    f.placed({-13, 23}, 0, {0.75, 0.75}, [&] { drawGun(f, Gun::Rifle); });
  });
}

FIGURE(ani_item_barrier) {
  f.shadow(30);
  // Reaches 18 below the feet, so that it stands across its lane and not on a line.
  f.canvas.box({f.feet.x - 19, f.feet.y - 18, 38, 62}, 5, f.inked({150, 154, 160}));
  for (double y : {-4.0, 20.0}) f.canvas.line(f.at(-14, y), f.at(14, y + 10), 7, f.paint(Light::gold));
  f.glow(f.at(0, 46), 12, Palette::red, 0.5 + 0.5 * f.pulse());
}

FIGURE(ani_item_campfire) {
  // The negated side takes a log's far end over the middle, so the two cross. The flames come
  // later and rise in front of them.
  for (int side : {-1, 1}) f.canvas.line(f.at(side * 20, -4), f.at(side * -16, 8), 8, f.inked(wood));
  drawFlames(f, f.at(0, 8), {34, 48}, Light::fire);
}

FIGURE(ani_item_mouse) {
  constexpr Color fur{136, 128, 126}, pink{226, 164, 160};
  f.shadow(18);
  // Only the tip of the tail swings; its root stays under the body drawn next.
  f.canvas.taper(f.at(10, 6), f.at(30, 9 + 4 * f.wave()), 3, 1, f.paint(pink));
  f.canvas.ellipse(f.at(0, 8), 13, 8, f.inked(fur));
  f.canvas.taper(f.at(-9, 9), f.at(-20, 6), 11, 3, f.inked(fur));
  f.disc(f.at(-8, 16), 4, f.inked(pink));
  f.disc(f.at(-14, 10), 1.4, f.paint(dark));
}

/// Lies across its lane, and turns its lid to the viewer: of wood, gold, diamond, or full of explosives.
FIGURE(barrel) {
  const Color hull = f.named("002")   ? Color{240, 190, 60}
                     : f.named("003") ? Color{110, 200, 245}
                     : f.named("004") ? Color{208, 62, 50}
                                      : wood;
  const Color hoop = mix(hull, dark, 0.55);
  const Point lid = f.at(0, 26);
  // One whole turn per run, so that the rolling repeats without a jump; animation 1 rolls the
  // other way.
  const double turn = (f.index == 1 ? -2 : 2) * M_PI * f.progress;
  // Turns an angle and a radius into a point on the lid. Whatever is marked there must go through
  // this, or it would stand still while the barrel rolls.
  const auto onLid = [&](double angle, double radius) {
    return lid + Point{std::cos(turn + angle), std::sin(turn + angle)} * radius;
  };
  // Seven staves 0.9 apart almost fill the circle of 6.28. They travel from 20 to 90 while they
  // fade, and nothing of the whole barrel is drawn.
  if (f.index == 2) {  // its staves fly apart
    for (int i = 0; i < 7; ++i) {
      const double reach = 20 + 70 * f.progress;
      f.canvas.line(lid + Point{std::cos(i * 0.9), std::sin(i * 0.9)} * reach,
                    lid + Point{std::cos(i * 0.9 + 0.3), std::sin(i * 0.9 + 0.3)} * (reach + 16), 8,
                    f.paint(hull, 1 - f.progress));
    }
    return;
  }
  // From the far end to the near: a nearer disc leaves just a crescent of the one behind it, so
  // hull and hoops alternate along the barrel.
  for (double depth : {36.0, 27.0, 20.0, 9.0})
    f.disc(lid + Point{0, depth}, 31, depth == 20 || depth == 36 ? f.inked(hull) : f.inked(hoop));
  f.disc(lid, 31, f.inked(hoop));
  f.disc(lid, 25, f.paint(mix(hull, Palette::white, 0.2)));
  // Wood gets three parallel seams, since both ends of a seam lie at the same height on the lid.
  // Explosives get a triangle, its corners a third of a turn apart, and all others a diamond.
  if (f.named("001"))
    for (double off : {-0.9, 0.0, 0.9})
      f.canvas.line(onLid(off * 0.6, 23), onLid(M_PI - off * 0.6, 23), 2.5, f.paint(hoop));
  else if (f.named("004"))
    f.canvas.polygon({onLid(0, 18), onLid(2.09, 18), onLid(4.19, 18)}, f.inked(Palette::amber));
  else
    f.canvas.polygon({onLid(0, 19), onLid(M_PI / 2, 12), onLid(M_PI, 19), onLid(-M_PI / 2, 12)},
                     f.inked(mix(hull, Palette::white, 0.75)));
}

/// Where a barrel is about to come from. It is white, for its tint to tell which kind.
FIGURE(ani_item_lane) {
  const double y = f.size.h / 2 + 20;
  // Three arrowheads, 22 long and 30 apart. They are laid out on the canvas itself and not from
  // the feet.
  for (int i = 0; i < 3; ++i) {
    const double x = 10 + i * 30;
    // Brightness swings between 0.3 and 1, twice per run. Each arrowhead lags a quarter of a swing
    // behind the one before, so the light seems to run to the right.
    const Paint light =
        f.paint(Palette::white, 0.65 + 0.35 * std::sin((2 * f.progress - i / 4.0) * 2 * M_PI));
    for (double side : {-24.0, 24.0}) f.canvas.line({x, y + side}, {x + 22, y}, 12, light);
  }
}

FIGURE(ani_item_portal) {
  // Has to come before the shadow and the middle, which are both measured from the feet.
  f.feet.y = 20;  // its foot, which may lie below its base point
  f.shadow(90);
  Point middle = f.at(0, 100);
  Color light = f.index == 1 ? Color{255, 206, 120} : Color{126, 190, 255};
  f.canvas.ellipse(middle, 64, 92, f.paint(mix(Palette::night, light, 0.25)));
  for (int i = 0; i < 4; ++i) {
    // Four rings a quarter of a run apart shrink into the depth, growing thicker and brighter. The
    // remainder sends one that has arrived back to the rim: at a progress of 0.5 the last has
    // 1.25, and so 0.25.
    double part = std::fmod(f.progress + i / 4.0, 1);
    f.canvas.ring(middle, 62 * (1 - part), 90 * (1 - part), 3 + 3 * part, f.paint(light, 0.25 + 0.6 * part));
  }
  // The frame goes over the rings and hides the edge of the opening.
  f.canvas.ring(middle, 74, 102, 12, f.inked(metal));
  f.canvas.glow(middle, 110, 130, f.paint(light, 0.3));
}

}  // namespace
