// What makes a map a place: camps, harbours, temples, yards.
#include "platform/screen/sketch.h"

namespace {
constexpr Color wood{146, 108, 70}, steel{138, 148, 160}, gloom{44, 44, 52}, lit{255, 226, 150};

/// In fractions of the box.
Rect part(const Sketch& s, double x, double y, double w, double h) {
  // Position goes through the sketch, size straight through the box. The point is the lower left
  // corner, as heights count upwards: a y of 0 stands on the ground.
  return {s.at(x, y).x, s.at(x, y).y, s.box.w * w, s.box.h * h};
}

// To be called before anything else is drawn, so that the thing covers the middle of its shadow.
// The shadow reaches 0.12 of the width past both sides, but its height is fixed.
void standOnGround(Sketch& s) {
  s.canvas.glow({s.at(0.5, 0).x, s.box.y + 8}, s.box.w * 0.62, 20, s.paint(Palette::black, 0.45));
}

/// Upright grooves over a part of the box.
void ribs(Sketch& s, Rect over, int count, Color color) {
  // Starting at 1 leaves the edges free, so a count of 4 gives three grooves, at 24, 49 and 74 in
  // a width of 100. A count of 1 or less draws nothing and never comes to the division.
  for (int i = 1; i < count; ++i)
    s.canvas.box({over.x + over.w * i / count - 1, over.y, 2, over.h}, 0, s.paint(darker(color, 0.3), 0.7));
}

SKETCH(planks) {
  Pattern pattern(s.name);
  s.canvas.box(s.box, 0, s.paint(darker(wood, 0.45)));
  // The boards leave 0.04 between them and 0.02 at either edge, so two tiles side by side show the
  // same gap at their joint as within.
  for (double x : {0.0, 0.5})
    s.canvas.box(part(s, x + 0.02, 0, 0.46, 1), 0, s.paint(darker(wood, pattern.next(0, 0.1))));
}

SKETCH(rails) {
  // Sleepers lie 0.26 apart, and 0.14 + 0.12 across the joint of two tiles is 0.26 again, so a
  // longer track keeps its rhythm. The rails run from edge to edge for the same reason.
  for (double x : {0.12, 0.62}) s.canvas.box(part(s, x, 0, 0.24, 1), 2, s.paint(darker(wood, 0.35)));
  for (double y : {0.18, 0.72}) s.canvas.box(part(s, 0, y, 1, 0.1), 0, s.shaded(darker(steel, 0.25)));
}

SKETCH(palm) {
  Pattern pattern(s.name);
  // The crown strays from the middle while the foot stays at 0.5, which makes the trunk lean.
  const Point crown = s.at(pattern.next(0.4, 0.62), 0.78);
  s.canvas.glow(s.at(0.5, 0.06), 44, 14, s.paint(Palette::black, 0.4));
  s.canvas.taper(s.at(0.5, 0.06), crown, 18, 10, s.shaded(wood));
  // Ordered from the lowest leaves to the steepest, right and left in turn, so that the upper ones
  // lie over the lower.
  for (double turn : {-0.2, 3.3, 0.5, 2.6, 1.2, 1.9}) {
    // A leaf first rises along its direction and then droops by 20 from the bend. Both halves are
    // 20 thick at the bend and share one paint, so the joint does not show.
    const Point way{std::cos(turn), std::sin(turn) * 0.7}, bend = crown + way * 42;
    const Paint leaf = s.shaded(lighter({62, 122, 66}, pattern.next(0, 0.2)));
    s.canvas.taper(crown, bend, 6, 20, leaf);
    s.canvas.taper(bend, bend + Point{way.x * 32, -20}, 20, 2, leaf);
  }
  for (double x : {-6, 6}) s.canvas.ellipse(crown + Point{x, -6}, 7, 7, s.shaded(darker(wood, 0.4)));
}

SKETCH(pillar) {
  constexpr Color marble{178, 174, 158};
  const double height = Pattern(s.name).next(0.55, 0.9);  // some are broken
  standOnGround(s);
  s.canvas.box(part(s, 0, 0, 1, 0.16), 3, s.shaded(darker(marble, 0.2)));
  // The shaft ends 0.02 above the foot of the capital, which is drawn later and hides the seam.
  // With a height of 0.6 the shaft runs from 0.12 to 0.62 and the capital from 0.6 to 0.7; at 0.9
  // the capital just reaches the top of the box.
  s.canvas.box(part(s, 0.16, 0.12, 0.68, height - 0.1), 2, s.shaded(marble));
  ribs(s, part(s, 0.16, 0.14, 0.68, height - 0.14), 4, marble);
  s.canvas.box(part(s, 0.04, height, 0.92, 0.1), 3, s.shaded(lighter(marble, 0.2)));
  s.canvas.ellipse(s.at(0.24, 0.15), 12, 6, s.paint({84, 124, 78}));
}

SKETCH(crystal) {
  const Color color = mix({90, 200, 240}, {180, 120, 240}, Pattern(s.name).next());
  s.canvas.glow(s.at(0.5, 0.3), 80, 60, s.paint(color, 0.4));
  // The tallest comes last and so stands in front.
  for (auto [x, y] : {Point{0.1, 0.55}, {0.92, 0.65}, {0.5, 1}}) {
    // Feet are drawn 0.6 of the way to the middle, so the crystals fan out from one cluster: a tip
    // at 0.1 has its foot at 0.34.
    const Point foot = s.at(blend(x, 0.5, 0.6), 0.05), tip = s.at(x, y), waist = blend(foot, tip, 0.65);
    // The two facets meet along the line from foot to tip; light on the left and dark on the right
    // make it look like an edge.
    s.canvas.polygon({foot, waist - Point{13, 0}, tip}, s.paint(lighter(color, 0.45)));
    s.canvas.polygon({foot, waist + Point{13, 0}, tip}, s.paint(darker(color, 0.15)));
  }
}

SKETCH(tent) {
  constexpr Color cloth{112, 124, 82};
  standOnGround(s);
  // The long side goes first. It shares the slope from (0.3, 0.9) to (0.6, 0) with the front,
  // which is laid against it next.
  s.canvas.polygon({s.at(0.3, 0.9), s.at(0.78, 0.98), s.at(1, 0.12), s.at(0.6, 0)},
                   s.shaded(darker(cloth, 0.2)));
  s.canvas.polygon({s.at(0, 0), s.at(0.3, 0.9), s.at(0.6, 0)}, s.shaded(lighter(cloth, 0.1)));
  s.canvas.polygon({s.at(0.18, 0), s.at(0.3, 0.6), s.at(0.42, 0)}, s.paint(gloom));
}

SKETCH(hut) {
  constexpr Color straw{190, 160, 92};
  standOnGround(s);
  s.canvas.box(part(s, 0.06, 0, 0.88, 0.55), 3, s.shaded(wood));
  ribs(s, part(s, 0.06, 0, 0.88, 0.55), 9, wood);
  s.canvas.box(part(s, 0.2, 0, 0.2, 0.38), 4, s.paint(gloom));
  s.canvas.box(part(s, 0.58, 0.2, 0.2, 0.17), 3, s.paint(lit));
  // The roof begins at 0.46, below the top of the wall at 0.55, and juts out 0.02 beyond the box
  // on both sides. Snow in the name whitens it.
  s.canvas.polygon({s.at(-0.02, 0.46), s.at(0.18, 1), s.at(0.82, 1), s.at(1.02, 0.46)},
                   s.shaded(containsAny(s.name, {"snow"}) ? Color{232, 240, 246} : straw));
  s.canvas.line(s.at(0.18, 0.99), s.at(0.82, 0.99), 8, s.shaded(darker(wood, 0.2)));
}

SKETCH(boat) {
  const Color hull = s.own(0.4, 0.55);
  // Cabin and mast start at 0.4, lower than the rim of the hull, so the hull drawn after them
  // hides their feet.
  s.canvas.box(part(s, 0.52, 0.4, 0.28, 0.42), 5, s.shaded({214, 210, 198}));
  for (double x : {0.56, 0.68}) s.canvas.box(part(s, x, 0.6, 0.08, 0.14), 2, s.paint(gloom));
  s.canvas.line(s.at(0.32, 0.4), s.at(0.28, 1), 6, s.shaded(wood));
  s.canvas.polygon({s.at(0, 0.58), s.at(1, 0.46), s.at(0.92, 0.04), s.at(0.18, 0.04)}, s.shaded(hull));
  s.canvas.line(s.at(0.01, 0.57), s.at(0.99, 0.46), 7, s.paint(lighter(hull, 0.5)));
  s.canvas.ellipse(s.at(0.4, 0.22), 18, 11, s.paint(gloom));
}

SKETCH(container) {
  const Color paint = s.own(0.45, 0.6);
  standOnGround(s);
  // The top is drawn first and the front covers it up to 0.62, so that a lighter strip remains
  // above.
  s.canvas.box(part(s, 0, 0.55, 1, 0.4), 3, s.paint(lighter(paint, 0.25)));
  s.canvas.box(part(s, 0, 0, 1, 0.62), 3, s.shaded(paint));
  ribs(s, part(s, 0, 0.05, 1, 0.52), 14, paint);
  s.canvas.box(part(s, 0.08, 0.34, 0.2, 0.14), 2, s.paint(Palette::white, 0.6));
}

SKETCH(logs) {
  standOnGround(s);
  for (int layer = 0; layer < 3; ++layer) {
    // A higher log starts 0.05 further in and is 0.1 shorter, which keeps the pile centred: the
    // lowest runs from 0.08 to 0.92, the third from 0.18 to 0.82.
    const Point left = s.at(0.08 + layer * 0.05, 0.18 + layer * 0.3),
                right = left + Point{s.box.w * (0.84 - layer * 0.1), 0};
    s.canvas.line(left, right, 25, s.shaded(darker(wood, 0.2)));
    s.canvas.ellipse(left, 10, 11, s.paint(lighter(wood, 0.45)));
    s.canvas.ring(left, 5, 5, 1.5, s.paint(wood));
  }
}

SKETCH(tower) {
  standOnGround(s);
  for (double x : {0.1, 0.9}) {
    // Legs lean a quarter of the way to the middle, from 0.1 to 0.2 and from 0.9 to 0.8.
    s.canvas.line(s.at(x, 0.03), s.at(blend(x, 0.5, 0.25), 0.88), 9, s.shaded(wood));
    // The brace climbs towards the opposite leg, so the two passes of the loop make a cross. Its
    // upper end vanishes behind the platform, which has to come later.
    s.canvas.line(s.at(x, 0.1), s.at(blend(1 - x, 0.5, 0.2), 0.52), 5, s.paint(darker(wood, 0.25)));
  }
  s.canvas.box(part(s, 0.06, 0.54, 0.88, 0.17), 2, s.shaded(wood));
  ribs(s, part(s, 0.06, 0.54, 0.88, 0.17), 6, wood);
  s.canvas.polygon({s.at(-0.04, 0.84), s.at(0.5, 1), s.at(1.04, 0.84)}, s.shaded({112, 72, 58}));
}

SKETCH(tank) {
  constexpr Color white{206, 208, 204};
  standOnGround(s);
  s.canvas.box(part(s, 0.02, 0, 0.96, 0.88), 24, s.shaded(white));
  s.canvas.ellipse(s.at(0.5, 0.82), s.box.w * 0.48, 26, s.paint(lighter(white, 0.4)));
  s.canvas.box(part(s, 0.02, 0.3, 0.96, 0.14), 0, s.paint({196, 70, 56}));
  // Seven rungs, from 0.08 to 0.62; the next would be at 0.71 and ends the loop. They come after
  // the red band, so that the ladder crosses it.
  for (double y = 0.08; y < 0.7; y += 0.09)
    s.canvas.line(s.at(0.72, y), s.at(0.84, y), 3, s.paint(gloom, 0.7));
}

SKETCH(generator) {
  standOnGround(s);
  s.canvas.box(part(s, 0, 0, 1, 0.74), 6, s.shaded(darker(steel, 0.25)));
  s.canvas.box(part(s, 0, 0.52, 1, 0.26), 6, s.paint(steel));
  ribs(s, part(s, 0.06, 0.1, 0.5, 0.32), 6, gloom);
  s.canvas.polygon({s.at(0.66, 0.14), s.at(0.78, 0.42), s.at(0.9, 0.14)}, s.paint({240, 200, 60}));
  // The poles start at 0.66, within the lighter top that spans 0.52 to 0.78, and so seem to stand
  // on it.
  for (double x : {0.28, 0.72}) {
    s.canvas.line(s.at(x, 0.66), s.at(x, 0.92), 10, s.shaded({184, 118, 70}));
    s.canvas.glow(s.at(x, 0.95), 18, 18, s.paint({140, 220, 255}));
  }
}

SKETCH(dish) {
  standOnGround(s);
  s.canvas.box(part(s, 0.02, 0, 0.96, 0.32), 6, s.shaded(steel));
  s.canvas.taper(s.at(0.5, 0.3), s.at(0.5, 0.6), 34, 14, s.shaded(darker(steel, 0.3)));
  s.canvas.ellipse(s.at(0.5, 0.72), 74, 52, s.shaded({222, 226, 230}));
  // The inner face is smaller and moved up and to the left, which thickens the rim on the other
  // side and turns the dish towards its arm.
  s.canvas.ellipse(s.at(0.47, 0.74), 60, 40, s.paint({184, 192, 202}));
  s.canvas.line(s.at(0.48, 0.72), s.at(0.28, 0.92), 4, s.paint(gloom));
  s.canvas.glow(s.at(0.28, 0.92), 10, 10, s.paint(Palette::red));
}

SKETCH(beacon) {
  standOnGround(s);
  for (int band = 0; band < 5; ++band) {
    // A band's upper inset equals the lower inset of the next, so the sides run on without a step.
    // Bands are 0.165 high but 0.16 apart; the small overlap closes the joints. The last ends at
    // 0.805, just inside the lamp that starts at 0.8.
    const double low = band * 0.16, in = 0.04 + band * 0.045, high = low + 0.165, on = in + 0.045;
    s.canvas.polygon({s.at(in, low), s.at(on, high), s.at(1 - on, high), s.at(1 - in, low)},
                     s.paint(band % 2 ? Color{196, 70, 56} : Color{228, 226, 218}));
  }
  s.canvas.box(part(s, 0.4, 0, 0.2, 0.14), 8, s.paint(gloom));
  s.canvas.glow(s.at(0.5, 0.86), 90, 50, s.paint(lit, 0.6));
  s.canvas.box(part(s, 0.33, 0.8, 0.34, 0.11), 3, s.paint(lit));
  s.canvas.polygon({s.at(0.24, 0.91), s.at(0.5, 1), s.at(0.76, 0.91)}, s.shaded(gloom));
}
}  // namespace
