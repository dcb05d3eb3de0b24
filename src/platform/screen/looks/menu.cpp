// The icons of the town's menu: a small picture for each feature, on a round plate.
#include "platform/screen/posing.h"
#include "platform/screen/sketch.h"

namespace {
using namespace Material;
// Draws the menu's icons from a shared palette and a small set of pen strokes. MENU_ICON ties each
// one together: the sketch it defines calls drawOnPlate, which sets the scale, paints the round
// plate and passes a Pen on the same canvas to the icon's own function. The icons therefore work
// in plate units about 0, 0, with y upwards, and needn't know the size of the box. Shapes are laid
// back to front, and many joints rely on a later shape hiding an earlier end.
constexpr Color paper{240, 236, 222}, gold{246, 200, 84}, steel{206, 216, 230}, red{232, 78, 72},
    green{120, 214, 110}, sky{104, 190, 250}, violet{186, 132, 244}, pink{250, 150, 180}, ink{40, 44, 58};

/// Draws about 0, 0, up to 15 away.
struct Pen : Drawing {
  // Boxes, dots and shapes are shaded, while lines, rings and stars stay flat; an icon mixes the
  // two to set details off.
  void box(Rect box, Color color, double radius = 2) { canvas.box(box, radius, shaded(color)); }
  void dot(Point at, double radius, Color color) { disc(at, radius, shaded(color)); }
  void ring(Point at, double radius, double width, Color color) {
    canvas.ring(at, radius, radius, width, color);
  }
  void line(Point from, Point to, double width, Color color) { canvas.line(from, to, width, color); }
  void shape(std::initializer_list<Point> corners, Color color) { canvas.polygon(corners, shaded(color)); }
  void star(Point at, double radius, Color color) {
    // Five spikes from the centre, 72 degrees apart and starting at a quarter turn. Each is 0.8 of
    // the radius wide at its root, so the roots merge into a solid middle.
    for (int i = 0; i < 5; ++i)
      canvas.taper(at, at + heading(M_PI / 2 + i * 0.4 * M_PI) * radius, radius * 0.8, 0.5, color);
  }
  // Side 1 points to the upper right and -1 mirrors x alone. The guard runs from -10, -2 to -2,
  // -10, at a right angle to the blade.
  void sword(double side) {
    canvas.taper({-5 * side, -5}, {12 * side, 12}, 5, 2, steel);
    line({-10 * side, -2}, {-2 * side, -10}, 2.5, gold);
    line({-7 * side, -7}, {-11 * side, -11}, 3, wood);
  }
  // The shoulders end at y - 1 and the head begins at y, so a thin gap keeps the two apart in the
  // same colour.
  void bust(double x, double y, Color color) {
    box({x - 8, y - 11, 16, 10}, color, 5);
    dot({x, y + 5}, 5, color);
  }
};

template <class Draw>
void drawOnPlate(Sketch& s, Draw draw) {
  // The box spans 42 units and the plate 41, which leaves half a unit free on each side.
  s.placed(s.at(0.5, 0.5), 0, {s.length(1.0 / 42), s.length(1.0 / 42)}, [&] {
    s.disc({}, 20.5, s.paint({18, 24, 38}, 0.8));
    s.canvas.ring({}, 20, 20, 1.2, s.paint({170, 190, 224}, 0.6));
    // Built inside the placed call, so that the strokes fall under the same scale as the plate.
    Pen pen{{s.canvas}};
    draw(pen);
  });
}

// Declares the drawing function, defines the sketch that uses it, and ends with the function's
// head, so the braces after MENU_ICON(name) become its body. The declaration is needed because the
// sketch comes before that body.
#define MENU_ICON(name)                                \
  void draw_##name(Pen&);                              \
  SKETCH(menu_##name) { drawOnPlate(s, draw_##name); } \
  void draw_##name(Pen& p)

// ---- the player's own

MENU_ICON(bag) {
  p.ring({0, 8}, 5, 2.5, wood);
  p.box({-11, -13, 22, 22}, lighter(wood, 0.15), 6);
  p.box({-7, -10, 14, 9}, darker(wood, 0.25));
  p.dot({0, -2}, 2, gold);
}
MENU_ICON(bolt) {
  p.shape({{5, 16}, {-10, -3}, {1, -3}}, sky);
  // The first triangle turned half way round: 5, 16 becomes -5, -16. The two overlap in the middle
  // and read as one bolt.
  p.shape({{-5, -16}, {10, 3}, {-1, 3}}, sky);
}
MENU_ICON(hammer) {
  p.line({-10, -11}, {4, 4}, 4, wood);
  // The head covers the end of the handle at 4, 4.
  p.shape({{-4, 9}, {2, 15}, {15, 2}, {9, -4}}, steel);
}
MENU_ICON(gem) {
  p.shape({{-7, 11}, {7, 11}, {14, 3}, {0, -14}, {-14, 3}}, red);
  p.shape({{-4, 9}, {4, 9}, {6, 3}, {-6, 3}}, lighter(red, 0.6));
}
MENU_ICON(helix) {
  // Half the distance between the strands. It passes zero near y 6.5 and -6.5, where they cross,
  // and is negative beyond; that merely swaps their sides.
  auto across = [](double y) { return 8 * std::cos(y * 0.24); };
  // The rungs keep clear of the crossings, where they would have almost no length, and come first
  // so the strands cover their ends.
  for (double y : {-12, -1, 2, 12}) p.line({-across(y), y}, {across(y), y}, 1.5, paper);
  for (double y = -13; y < 13; y += 2)
    for (double side : {-1, 1})
      p.line({side * across(y), y}, {side * across(y + 2), y + 2}, 3, side < 0 ? green : violet);
}
MENU_ICON(paw) {
  p.dot({0, -5}, 7.5, pink);
  for (Point toe : {Point{-11, 2}, {-4.5, 9}, {4.5, 9}, {11, 2}}) p.dot(toe, 3.7, pink);
}
MENU_ICON(horseshoe) {
  constexpr Point way[] = {{-7, 12}, {-10, 2}, {-8, -7}, {0, -11}, {8, -7}, {10, 2}, {7, 12}};
  for (size_t i = 1; i < std::size(way); ++i) p.line(way[i - 1], way[i], 5.5, {226, 160, 96});
  // Leaves out both end points, so seven points give five nail holes.
  for (size_t i = 1; i + 1 < std::size(way); ++i) p.dot(way[i], 1, ink);
}
MENU_ICON(medal) {
  for (double side : {-1, 1}) p.line({side * 6, 12}, {0, 0}, 6, side < 0 ? red : sky);
  // Covers the point 0, 0 where the two ribbons meet.
  p.dot({0, -6}, 9, gold);
  p.star({0, -6}, 6, paper);
}
MENU_ICON(list) {
  p.box({-10, -13, 20, 26}, paper);
  for (double y : {7, 0, -7}) {
    p.dot({-5.5, y}, 1.8, darker(green, 0.3));
    p.line({-1, y}, {6, y}, 2, ink);
  }
}
MENU_ICON(friends) {
  p.bust(6, 2, sky);
  p.bust(-5, -1, green);
}
MENU_ICON(shield) {
  p.shape({{0, 14}, {-12, 10}, {-10, -6}, {0, -15}, {10, -6}, {12, 10}}, {70, 124, 230});
  p.star({0, 1}, 8, paper);
}
MENU_ICON(stall) {
  p.box({-11, -12, 22, 16}, wood);
  p.box({-7, -5, 14, 8}, ink);
  // Five stripes of 5.6 fill the width from -14 to 14, and the odd count makes both outer ones
  // red.
  for (int i = 0; i < 5; ++i) p.box({-14 + 5.6 * i, 2, 5.6, 10}, i % 2 ? paper : red);
}
MENU_ICON(letter) {
  p.box({-13, -9, 26, 18}, paper);
  for (double side : {-1, 1}) p.line({side * 11, 7}, {0, -2}, 1.8, metal);
}
MENU_ICON(cog) {
  for (int i = 0; i < 8; ++i) p.line(heading(i * M_PI / 4) * 8, heading(i * M_PI / 4) * 11.5, 4.5, steel);
  p.ring({}, 7, 5.5, steel);
}

// ---- the ways to play

MENU_ICON(flag) {
  p.shape({{-7, 14}, {14, 6}, {-7, -2}}, red);
  p.line({-8, -13}, {-8, 14}, 2.5, paper);
}
MENU_ICON(skull) {
  p.dot({0, 3}, 11, paper);
  p.box({-6, -13, 12, 9}, paper);
  for (double side : {-1, 1}) {
    p.dot({side * 4.8, 1}, 3.3, ink);
    p.line({side * 2, -12}, {side * 2, -8}, 1.2, ink);
  }
}
MENU_ICON(swords) {
  for (double side : {-1, 1}) p.sword(side);
}
MENU_ICON(tower) {
  p.shape({{-7, 5}, {7, 5}, {9, -13}, {-9, -13}}, steel);
  p.box({-10, 3, 20, 5}, steel, 1);
  // With a width of 5 the battlements leave gaps of 2.5; they start at 7, inside the ledge that
  // ends at 8, so no seam shows.
  for (double x : {-10.0, -2.5, 5.0}) p.box({x, 7, 5, 6}, steel, 1);
  p.box({-3, -13, 6, 9}, ink);
}
MENU_ICON(hourglass) {
  for (double side : {-1, 1}) {
    // Each half runs 2 units past the middle, so the glasses overlap in a waist instead of meeting
    // in a point.
    p.shape({{-8, side * 11}, {8, side * 11}, {0, -side * 2}}, side < 0 ? gold : sky);
    p.line({-9, side * 12}, {9, side * 12}, 3, lighter(wood, 0.2));
  }
}
MENU_ICON(flask) {
  p.shape({{-3, 4}, {3, 4}, {12, -12}, {-12, -12}}, green);
  p.box({-3.5, 3, 7, 10}, steel, 1);
  p.line({-5, 13}, {5, 13}, 2.5, steel);
  for (Point bubble : {Point{-3, -7}, {2, -3}}) p.dot(bubble, 1.8, paper);
}
MENU_ICON(horns) {
  for (double side : {-1, 1}) p.canvas.taper({side * 7, 3}, {side * 12, 14}, 7, 1, paper);
  // Drawn between the horns and the eyes: it hides the roots of the horns and must not cover the
  // eyes.
  p.dot({0, -3}, 11, darker(violet, 0.2));
  for (double side : {-1, 1}) p.line({side * 7, 0}, {side * 3, -3}, 3, gold);
}
MENU_ICON(pick) {
  p.line({-10, -11}, {7, 7}, 3.5, wood);
  for (Point tip : {Point{-9, 13}, {13, -9}}) p.canvas.taper({7, 7}, tip, 6, 1, sky);
}

// ---- events and games of chance

MENU_ICON(gift) {
  p.box({-11, -12, 22, 19}, red);
  p.box({-2, -12, 4, 19}, gold, 0);
  for (double side : {-1, 1}) p.ring({side * 4.5, 10}, 3.2, 2.4, gold);
}
MENU_ICON(calendar) {
  p.box({-12, -12, 24, 24}, paper);
  p.box({-12, 6, 24, 6}, red);
  for (Point end : {Point{-6, -2}, {7, 2}}) p.line({-2, -7}, end, 3, darker(green, 0.3));
}
MENU_ICON(diamond) {
  p.shape({{-9, 8}, {3, 8}, {9, 1}, {-3, -13}, {-15, 1}}, sky);
  for (Point way : {Point{4, 0}, {0, 4}}) p.line(Point{9, 8} - way, Point{9, 8} + way, 3, gold);
}
MENU_ICON(crown) {
  // The side tips are at x -14 and 14, 9 high, and the middle one is 13 high. The bases overlap,
  // -11 to 1 with -6 to 6, so the spikes join up before the band covers their feet.
  for (double x : {-1, 0, 1}) p.shape({{x * 5 - 6, -6}, {x * 5 + 6, -6}, {x * 14, x ? 9.0 : 13}}, gold);
  p.box({-11, -10, 22, 6}, gold);
  p.dot({0, -2}, 2.5, red);
}
MENU_ICON(card) {
  p.box({-14, -9, 28, 18}, violet, 3);
  p.box({-14, 2, 28, 3.5}, ink, 0);
  p.box({-10, -6, 7, 5}, gold, 1);
}
MENU_ICON(chart) {
  // All bars stand on -11, with heights of 9, 16 and 23.
  for (int i = 0; i < 3; ++i) p.box({-12 + 8.5 * i, -11, 7, 9 + 7.0 * i}, green, 1);
}
MENU_ICON(shirt) {
  for (double side : {-1, 1}) p.line({side * 6, 8}, {side * 12, 2}, 7, pink);
  p.box({-8, -13, 16, 24}, pink);
  p.dot({0, 11}, 3.5, ink);
}
MENU_ICON(coins) {
  // The coins overlap, so each gets its square hole before the next is laid on top.
  for (Point at : {Point{-6, -5}, {6, -5}, {0, 6}}) {
    p.disc(at, 7, p.inked(gold));
    p.box({at.x - 1.8, at.y - 1.8, 3.6, 3.6}, darker(gold, 0.5), 0);
  }
}
MENU_ICON(well) {
  for (double side : {-1, 1}) p.line({side * 8, -4}, {side * 8, 7}, 2, wood);
  // The roof hides the upper ends of the posts and the basin, drawn next, the lower ones.
  p.shape({{-14, 6}, {14, 6}, {0, 15}}, {70, 190, 190});
  p.box({-10, -13, 20, 10}, steel);
}
MENU_ICON(tag) {
  p.shape({{-14, -2}, {-2, -14}, {12, 0}, {12, 12}, {0, 12}}, {250, 140, 56});
  p.dot({6.5, 6.5}, 2.2, ink);
  p.line({-5, -4}, {0, 1}, 3, paper);
}
}  // namespace
