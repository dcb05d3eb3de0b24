// The soldier's skills: what they show on the map, and their icons.
#include "platform/screen/looks/bursts.h"
#include "platform/screen/sketch.h"

namespace {
using namespace Material;
// One full circle in radians, so `turn * k / n` is the k-th of n evenly spaced directions in the
// drawings below.
constexpr double turn = 2 * M_PI;
constexpr Color violet{170, 110, 255}, cyan{90, 224, 255}, mint{120, 245, 150}, rage{255, 70, 50};
constexpr Color white = Palette::white;

// ---- shapes that effects and icons share

/// Arms that wind into a black heart.
void drawVortex(Drawing& d, Point centre, double radius, double angle) {
  // Each joint lags 0.27 rad behind the one further in, which bends the arm; it runs from a
  // quarter of the radius (joint 0) to the full radius (joint 10).
  constexpr int arms = 5, joints = 10;
  for (int arm = 0; arm < arms; ++arm) {
    auto joint = [&](int i) {
      return centre + heading(angle + arm * turn / arms - i * 0.27) * (radius * (0.25 + 0.75 * i / joints));
    };
    auto width = [&](int i) { return radius * 0.13 * (1 - double(i) / joints); };
    // The arm is laid from the outside in, `i` going 9 to 0, so that brighter inner pieces cover
    // the ends of outer ones. The mixing share grows from 0 at the heart through 0.84 at 8 to
    // 0.9225 at 9, so it stays below 1.
    for (int i = joints; i-- > 0;)
      d.canvas.taper(joint(i), joint(i + 1), width(i), width(i + 1),
                     mix({240, 214, 255}, {110, 60, 220}, i / 8.0 - i * i / 400.0));
  }
  // The heart comes after the arms because their inner ends, at 0.25 of the radius, must vanish
  // under the disc of 0.32. The dark disc of 0.29 then leaves a thin bright rim.
  d.glow(centre, radius * 0.55, {250, 220, 255});
  d.disc(centre, radius * 0.32, Color{250, 226, 255});
  d.disc(centre, radius * 0.29, Color{8, 2, 20});
}

// Two bars, each going `reach` to both sides of the centre and three quarters of `reach` thick, so
// the cross keeps its proportions at any size.
void drawCross(Drawing& d, Point centre, double reach, const Paint& paint) {
  for (Point way : {Point{reach, 0}, Point{0, reach}})
    d.canvas.line(centre - way, centre + way, reach * 0.75, paint);
}

// The half step turns the six arms to 30, 90, 150 degrees and so on, which makes one of them stand
// upright. Twigs leave at 0.58 of the radius and end about 0.77 along the arm, short of its tip.
void drawSnowflake(Drawing& d, Point centre, double radius, const Paint& paint) {
  for (int i = 0; i < 6; ++i) {
    const double angle = (i + 0.5) * turn / 6;
    const Point fork = centre + heading(angle) * (radius * 0.58);
    d.canvas.line(centre, centre + heading(angle) * radius, radius * 0.15, paint);
    for (double side : {-0.9, 0.9})
      d.canvas.line(fork, fork + heading(angle + side) * (radius * 0.3), radius * 0.11, paint);
  }
}

// ---- on the map

/// Where the missile came down.
SKETCH(crater) {
  const Point middle = s.at(0.5, 0.5);
  Pattern pattern(s.name);
  s.canvas.glow(middle, s.box.w * 0.5, s.box.h * 0.5, s.paint({20, 14, 12}, 0.9));
  s.canvas.ellipse(middle, s.box.w * 0.17, s.box.h * 0.16, s.paint({26, 18, 16}, 0.7));
  for (int i = 0; i < 11; ++i) {
    // Each call draws a fresh swerve from the pattern, so root, bend and tip of a crack do not lie
    // in one line. A crack uses four numbers, and a further `next` would shift those of all later
    // cracks.
    auto along = [&](double part) {
      const Point way = heading(i * turn / 11 + pattern.next(-0.2, 0.2)) * part;
      return s.at(0.5 + way.x, 0.5 + way.y);
    };
    const Point root = along(0.07), bend = along(0.26), tip = along(pattern.next(0.36, 0.5));
    // Both dark pieces are 5 wide where they meet at the bend, so the crack has no step. The fire
    // lies on top and fills just the inner piece.
    s.canvas.taper(root, bend, 9, 5, s.paint({22, 14, 12}));
    s.canvas.taper(bend, tip, 5, 0.5, s.paint({22, 14, 12}));
    s.canvas.taper(root, bend, 3.5, 1, s.paint(Light::fire));
  }
  s.canvas.glow(middle, 40, 26, s.paint(Light::fire, 0.8));
}

/// The open black hole, and what it sucks in.
FIGURE(ani_rskill_rskill002_1) {
  constexpr double radius = 150;
  f.glow(f.middle(), radius * 1.45, {34, 8, 76});
  f.glow(f.middle(), radius * 1.1, violet, 0.6);
  // The five arms are alike, so two fifths of a turn bring the vortex back to the picture it began
  // with and the animation repeats without a jump. With another number of arms this fraction must
  // change too.
  drawVortex(f, f.middle(), radius, f.progress * turn * 2 / 5);
  Pattern pattern(f.name);
  for (int i = 0; i < 18; ++i) {
    // The pattern's number shifts each streak in time, and `fmod` starts it again when its age
    // passes 1. The step of 2.4 rad is close to the golden angle, which spreads the streaks
    // without visible rows.
    const double age = std::fmod(f.progress + pattern.next(), 1), angle = i * 2.4 + age * 1.5;
    // A streak's head falls from 215 units away at age 0 to 55 at age 1. Its tail, with `back`
    // 0.12, lies 19.2 units further out and 0.12 rad behind, so the streak points along its path.
    auto place = [&](double back) {
      return f.middle() + heading(angle - back) * (55 + 160 * (1 - age + back));
    };
    // The sine is 0 at ages 0 and 1, which hides the leap from the heart back to the rim.
    f.canvas.taper(place(0.12), place(0), 0.5, 4, f.paint({236, 214, 255}, std::sin(age * M_PI)));
  }
}

/// It collapses.
FIGURE(ani_rskill_rskill002_2) {
  drawShockwave(f, f.feet, 210, violet);
  drawShockwave(f, f.feet, 130, white);
  drawSparks(f, f.feet, 200, violet);
}

/// The laser cannon's. It gathers as a thread, burns, and dies down.
FIGURE(beam) {
  // Index 0 grows with the square of progress, so the beam stays thin for long: half way it has
  // only 0.325 of its strength. Index 2 fades evenly to 0, and the others flicker just below full
  // strength.
  const double strength = f.index == 0   ? 0.1 + 0.9 * f.progress * f.progress
                          : f.index == 2 ? 1 - f.progress
                                         : 0.95 + 0.05 * f.wave();
  if (strength <= 0) return;
  // The end follows the width of the figure, so a wider box gives a longer beam, while the neck
  // stays 22 units long.
  const Point from{4, f.size.h / 2}, neck = from + Point{22, 0}, to{f.size.w - 14, from.y};
  // The taper reaches the full width exactly where the line takes over, so the two join smoothly.
  // Layers must go from broad to narrow, as each covers the middle of the one before.
  auto layer = [&](double width, const Paint& paint) {
    f.canvas.taper(from, neck, width * strength * 0.4, width * strength, paint);
    f.canvas.line(neck, to, width * strength, paint);
  };
  layer(50, f.paint({60, 110, 255}, 0.22));
  layer(36, f.paint({60, 160, 255}, 0.65));
  layer(25, f.paint(cyan));
  layer(14, f.paint(white));
  for (int i = 0; i < 5; ++i) {
    // In one run each ring moves a fifth of the way and ends where the next one started, with the
    // same size and paint, so the stream looks endless.
    const double way = (i + f.progress) / 5;
    f.canvas.ring(blend(neck, to, way), 5, (29 - 6 * way) * strength, 1.5, f.paint(white, 0.9 - 0.6 * way));
  }
  f.glow(to, 36 * strength, lighter(cyan, 0.6));
}

/// At its muzzle.
FIGURE(ani_rskill_rskill003_2) {
  f.glow(f.feet, 58, cyan, 0.9);
  // Seven rays fan out to 1.65 rad on either side of heading 0. Their lengths swing between 34 and
  // 66 three whole times per run, so the last frame meets the first.
  for (int i = 0; i < 7; ++i)
    f.canvas.taper(f.feet,
                   f.feet + heading((i - 3) * 0.55) * (50 + 16 * std::sin(f.progress * 3 * turn + i * 2)), 9,
                   0.5, f.paint(white, 0.9));
}

/// On whom it burns; shown at a fifth of this size.
FIGURE(ani_rskill_rskill003_3) { drawSparks(f, f.feet, 380, Light::gold); }

/// The shards of a broken shield.
FIGURE(ani_rskill_rskill009) {
  Pattern pattern(f.name);
  // The shards fade with `left` while they fly. They start on a circle of 50, where the shield
  // was, and end 80 to 130 from the middle.
  const double left = 1 - f.progress;
  drawShockwave(f, f.middle(), 100, Light::gold);
  for (int i = 0; i < 9; ++i) {
    const Point at =
        f.middle() + heading(i * 0.7 + pattern.next()) * (50 + pattern.next(30, 80) * f.progress);
    // Adding `i` gives each shard a different starting angle; all then turn by 5 rad.
    f.placed(at, i + f.progress * 5, {1, 1}, [&] {
      f.canvas.polygon({{-9, -6}, {13, 0}, {-4, 9}}, f.paint(lighter(Light::gold, 0.4), left));
    });
  }
}

/// The pulse turret: a coil under a ball of light, which flares with each volley.
FIGURE(turret) {
  // Unfolding (0) and folding up (3) run the same measure in opposite directions; in between it
  // stays 1. Ball height, knees, feet and ring all hang on it, so they move together: the ball
  // rises from 26 to 62.
  const double open = f.index == 0 ? f.progress : f.index == 3 ? 1 - f.progress : 1;
  const Point ball = f.at(0, 26 + 36 * open);
  f.shadow(48);
  f.canvas.ring(f.feet, 52 * open, 19 * open, 2.5, f.paint(cyan, 0.7));
  for (double side : {-1, 1}) {
    const Point knee = f.at(side * (14 + 14 * open), 20);
    f.canvas.line(f.at(0, 18), knee, 9, f.inked(dark));
    f.canvas.taper(knee, f.at(side * (16 + 22 * open), -2), 10, 6, f.inked(metal));
  }
  // The post and the legs come before the box, which hides their ends.
  f.canvas.line(f.at(0, 20), ball, 10, f.inked(dark));
  f.canvas.box({f.feet.x - 19, f.feet.y + 4, 38, 22}, 7, f.inked(metal));
  for (double part : {0.3, 0.55})
    f.canvas.ellipse(blend(f.at(0, 22), ball, part), 19 - 10 * part, 4, f.inked(Palette::amber));
  // A volley swells the glow to 46 and lets it sink to 34, the size it has at rest, so the next
  // animation takes over without a jump.
  f.glow(ball, (f.index == 2 ? 46 - 12 * f.progress : 34) * open, cyan);
  f.disc(ball, 12, f.inked(cyan));
  f.disc(ball, 7 * open, f.paint(white));
  if (f.index == 2)
    for (double side : {0.0, M_PI}) drawLightning(f, ball, ball + heading(side + f.progress * 7) * 40, cyan);
}

/// The ion shield: it closes (0), then cells of light wander over it.
FIGURE(ani_rskill_rskill011) {
  // The root makes the shield spring open and then settle: after a quarter of the time it is
  // already at 0.65 of its size.
  const double grown = f.index == 0 ? 0.3 + 0.7 * std::sqrt(f.progress) : 1;
  f.placed(f.at(0, 52), 0, {grown, grown}, [&] {
    f.disc({}, 72, f.paint(cyan, 0.16));
    f.canvas.ring({}, 69, 69, 10, f.paint(cyan, 0.28));
    f.canvas.ring({}, 73, 73, 2.5, f.paint(lighter(cyan, 0.7)));
    for (int cell = 0; cell < 12; ++cell) {
      // The cells' corners reach 13 from centres 54 out, at most 67, so they stay inside the
      // rings.
      const Point centre = heading(cell * turn / 12) * 54;
      // Neighbouring cells are a sixth of a wave apart, so twelve cells hold two waves: two bright
      // spots face each other and go round. The light stays between 0 and 0.8.
      const double light = 0.4 + 0.4 * std::sin((f.progress + cell / 6.0) * turn);
      for (int side = 0; side < 6; ++side)
        f.canvas.line(centre + heading(side * turn / 6) * 13, centre + heading((side + 1) * turn / 6) * 13,
                      1.6, f.paint(white, light));
    }
  });
}

/// The drug goes in; it works.
FIGURE(ani_rskill_rskill012_1) {
  drawShockwave(f, f.at(0, 30), 130, rage);
  drawSparks(f, f.at(0, 50), 120, rage);
}
FIGURE(ani_rskill_rskill012_2) {
  f.canvas.glow(f.at(0, 50), 62, 80, f.paint(rage, 0.4));
  for (double side : {-1, 1}) drawFlames(f, f.at(side * 34, 0), {22, 74}, rage);
  drawMotes(f, rage);
}

/// Supplies.
FIGURE(ani_rskill_rskill013) {
  // Full strength lasts until two thirds of the run, then falls evenly to 0.
  const double strength = std::min(1.0, 3 * (1 - f.progress));
  f.canvas.glow(f.at(0, 50), 60, 84, f.paint(mint, 0.5 * strength));
  // `max` holds the second ring at the feet until a quarter of the run is over; without it the
  // ring would start below the ground.
  for (double lag : {0.0, 0.25})
    f.canvas.ring(f.at(0, 120 * std::max(0.0, f.progress - lag)), 48, 15, 3.5,
                  f.paint(mint, strength * (1 - f.progress)));
  Pattern pattern(f.name);
  for (int i = 0; i < 6; ++i)
    drawCross(f, f.at((i - 2.5) * 23, pattern.next(0, 60) + 80 * f.progress), pattern.next(6, 10),
              f.paint(mint, strength));
}

/// The rift of a blink.
FIGURE(ani_rskill_rskill014) {
  const double left = 1 - f.progress;
  f.canvas.glow(f.feet, 70, 100, f.paint(violet, left));
  // Only the width shrinks, so the ring closes sideways into a slit, while the white core grows
  // thinner yet taller.
  f.canvas.ring(f.feet, 50 * left, 76, 7 * left, f.paint(lighter(violet, 0.5), left));
  f.canvas.ellipse(f.feet, 12 * left * left, 70 + 40 * f.progress, f.paint(white, left * 0.8));
  drawSparks(f, f.feet, 90, violet);
}

/// Frost runs out over the ground, and ice shoots up from it.
FIGURE(ani_rskill_rskill015) {
  // The frost starts at 65, a quarter of its reach, and is full at a quarter of the run. It begins
  // to fade a little after half way, at about 0.55.
  const double reach = 260 * std::min(1.0, 0.25 + f.progress * 3),
               left = std::min(1.0, 2.2 * (1 - f.progress));
  f.disc(f.feet, reach, f.paint(Light::ice, 0.28 * left));
  f.canvas.ring(f.feet, reach, reach, 7, f.paint(white, 0.8 * left));
  drawSnowflake(f, f.feet, reach * 0.62, f.paint(white, 0.22 * left));
  Pattern pattern(f.name);
  for (int i = 0; i < 34; ++i) {
    const Point way = heading(i * 2.4), root = f.feet + way * (reach * pattern.next(0.5, 0.97));
    // The spike's height and lean scale with the reach, so ice starts at a quarter of its size and
    // shoots up as the frost spreads.
    const Point tip = root + Point{way.x * 20, pattern.next(34, 66)} * (reach / 260);
    f.canvas.polygon({root - Point{11, 0}, tip, root + Point{11, 0}, root - Point{0, 6}},
                     f.inked(Light::ice, left));
    // A white face over the left half gives the spike an edge.
    f.canvas.polygon({root - Point{9, 0}, tip, root - Point{0, 4}}, f.paint(white, 0.8 * left));
  }
}

// ---- icons

/// A round plate; `draw` draws on it about 0, 0, up to 25 away.
template <class Draw>
void drawIcon(Sketch& s, Color light, Draw draw) {
  // One unit is 0.02 of the sketch's length measure, so the plate's 25 units of radius come to
  // half of it. The icons can thus use fixed numbers at any size.
  s.placed(s.at(0.5, 0.5), 0, {s.length(0.02), s.length(0.02)}, [&] {
    s.disc({}, 25, Paint(darker(light, 0.45), darker(light, 0.8)));
    s.glow({}, 24, light, 0.55);
    draw();
    // The rim comes last, to lie over whatever `draw` lets run to the edge.
    s.canvas.ring({}, 24, 24, 2, s.paint(lighter(light, 0.3)));
  });
}

SKETCH(skill_storm) {
  drawIcon(s, Light::fire, [&] {
    // The rocket is drawn lying along the x axis and tilted as a whole. Its body comes last and
    // covers the inner ends of flame, fins and nose.
    s.placed({}, -0.8, {1, 1}, [&] {
      s.canvas.taper({-21, 0}, {-10, 0}, 1, 8, Light::gold);
      s.canvas.polygon({{-12, -9}, {0, 0}, {-12, 9}}, s.inked(Palette::red));
      s.canvas.taper({9, 0}, {18, 0}, 9, 2, s.inked(Palette::red));
      s.canvas.box({-10, -4.5, 20, 9}, 2, s.inked(white));
    });
  });
}

SKETCH(skill_hole) {
  drawIcon(s, violet, [&] { drawVortex(s, {}, 22, 0); });
}

SKETCH(skill_laser) {
  drawIcon(s, {60, 140, 255}, [&] {
    s.canvas.taper({-10, -10}, {11, 11}, 6, 14, cyan);
    s.canvas.taper({-10, -10}, {11, 11}, 3, 7, white);
    for (int i = 0; i < 8; ++i)
      s.canvas.taper({-9, -9}, Point{-9, -9} + heading(i * turn / 8) * 10, 4, 0.5, white);
  });
}

SKETCH(skill_pulse) {
  drawIcon(s, {40, 200, 190}, [&] {
    // `reach` is a double although the list holds integers, so `reach / 20` keeps its fraction:
    // the rings get 0.85 and 0.55.
    for (double reach : {11, 17})
      s.canvas.ring({0, 5}, reach, reach * 0.75, 1.6, s.paint(white, 1.4 - reach / 20));
    s.canvas.polygon({{-9, -18}, {0, 6}, {9, -18}}, s.inked({200, 210, 224}));
    s.disc({0, 5}, 6, s.inked(white));
  });
}

SKETCH(skill_drug) {
  drawIcon(s, rage, [&] {
    s.placed({}, 0.8, {1, 1}, [&] {
      // The rod runs the whole length, and the barrel drawn over it leaves only the needle and the
      // plunger to be seen.
      s.canvas.line({-21, 0}, {17, 0}, 2, white);
      for (double x : {10, 17}) s.canvas.line({x, -6}, {x, 6}, 3, white);
      s.canvas.box({-11, -5, 21, 10}, 2, s.inked(white));
      s.canvas.box({-9, -3, 12, 6}, 1, rage);
    });
  });
}

SKETCH(skill_shield) {
  drawIcon(s, cyan, [&] {
    s.canvas.polygon({{0, 17}, {-14, 11}, {-12, -7}, {0, -18}, {12, -7}, {14, 11}}, s.inked(white));
    s.canvas.polygon({{0, 12}, {-10, 8}, {-8, -5}, {0, -12}, {8, -5}, {10, 8}}, s.shaded({50, 150, 230}));
  });
}

SKETCH(skill_supply) {
  drawIcon(s, mint, [&] { drawCross(s, {}, 12, white); });
}

SKETCH(skill_blink) {
  drawIcon(s, {240, 100, 230}, [&] {
    // Three chevrons, each beginning at the x where the one before has its tip; they get lighter
    // by 0, 0.5 and 1.
    for (int i = 0; i < 3; ++i)
      for (double y : {-10, 10})
        s.canvas.line({i * 10.0 - 15, y}, {i * 10.0 - 5, 0}, 4.5, lighter({240, 100, 230}, i / 2.0));
  });
}

SKETCH(skill_freeze) {
  drawIcon(s, Light::ice, [&] { drawSnowflake(s, {}, 18, white); });
}
}  // namespace
