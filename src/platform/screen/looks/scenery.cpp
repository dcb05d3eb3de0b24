// The ground of a map, what stands on it and what a fight leaves there.
#include <array>

#include "platform/screen/sketch.h"

namespace {
// The ground's colour by the first word of the table found anywhere in the name, or a plain grey.
// With two such words the order of the table decides, grass before sand. Blocks, water, mud and
// others mix this colour in, so a change here shifts them too.
Color groundColor(std::string_view name) {
  static constexpr std::pair<std::string_view, Color> colors[] = {
      {"grass", {92, 116, 82}},  {"sand", {168, 148, 112}}, {"snow", {196, 206, 216}},
      {"metal", {92, 100, 112}}, {"lab", {112, 124, 138}},  {"earth", {118, 100, 82}}};
  for (const auto& [word, color] : colors)
    if (name.find(word) != std::string_view::npos) return color;
  return {98, 102, 108};
}

// The width is a share of the box and is halved, as a glow takes radii: 1.1 reaches a little past
// both sides. Call it before drawing the thing that stands there.
void shadowBelow(Sketch& s, double width) {
  s.canvas.glow(s.at(0.5, 0.06), s.box.w * width / 2, s.length(0.12), s.paint(Palette::black, 0.45));
}

void drawPlates(Sketch& s, Color color) {
  // Four by four plates. A step of 0.25 is exact, so both loops stop cleanly before 1.
  for (double x = 0; x < 1; x += 0.25)
    for (double y = 0; y < 1; y += 0.25) {
      // Drawn 1 inside its cell on every side, so that neighbouring outlines keep a joint of 2
      // between them.
      s.canvas.boxOutline({s.at(x, y).x + 1, s.at(x, y).y + 1, s.box.w / 4 - 2, s.box.h / 4 - 2}, 3, 2,
                          s.paint(darker(color, 0.25), 0.6));
      // Bolts sit 0.025 from the left and right edges of the plate, as 0.225 is 0.25 - 0.025.
      for (double along : {0.025, 0.225})
        s.canvas.ellipse(s.at(x + along, y + 0.025), 2.5, 2.5, s.paint(lighter(color, 0.3)));
    }
}

/// Of one colour with stains and stones, so that it can be laid side by side.
SKETCH(ground) {
  Color color = groundColor(s.name);
  Pattern pattern(s.name);
  s.canvas.box(s.box, 0, s.paint(color));
  // Seven faint stains, lighter or darker than the ground, which lie under the plates as well as
  // under the stones.
  for (int i = 0; i < 7; ++i) {
    double w = s.length(pattern.next(0.06, 0.16));
    Point at = s.at(pattern.next(0.2, 0.8), pattern.next(0.2, 0.8));
    s.canvas.glow(at, w * 1.8, w,
                  s.paint(pattern.next() < 0.5 ? darker(color, 0.4) : lighter(color, 0.3), 0.3));
  }
  // Floors of metal and laboratories end with plates and get no stones.
  if (containsAny(s.name, {"metal", "lab"})) return drawPlates(s, color);
  // Stones keep 0.03 from the edge and are at most 0.018 in half width, so on a square tile none
  // is cut off at a joint.
  for (int i = 0; i < 12; ++i) {
    Point at = s.at(pattern.next(0.03, 0.97), pattern.next(0.03, 0.97));
    double size = s.length(pattern.next(0.004, 0.012));
    s.canvas.ellipse(at, size * 1.5, size,
                     s.paint(pattern.next() < 0.6 ? darker(color, 0.25) : lighter(color, 0.2), 0.8));
  }
}

/// By the number that a chapter's picture ends in: icy, sandy or green.
struct Climate {
  Color sea, shore, ground, plants;
};
const Climate& climateOf(std::string_view name) {
  static constexpr Climate climates[] = {{{44, 66, 98}, {176, 200, 220}, {150, 170, 192}, {84, 118, 126}},
                                         {{40, 92, 126}, {204, 184, 136}, {150, 146, 96}, {86, 122, 74}},
                                         {{34, 78, 96}, {156, 150, 104}, {78, 116, 76}, {46, 88, 58}}};
  // Works on the code of the last character: '0' is 48 and gives the icy climate, '1' the sandy,
  // '2' the green, and '3' starts again with ice. The name must not be empty. The table is static,
  // so the reference stays valid after the return.
  return climates[name.back() % std::size(climates)];
}

// Picks its climate in the same way as the land, so names with the same last character match at
// their edges.
SKETCH(sea) { s.canvas.box(s.box, 0, s.shaded(climateOf(s.name).sea)); }

/// An island from high above, with woods and hills.
SKETCH(land) {
  const Climate& climate = climateOf(s.name);
  Pattern pattern(s.name);
  // Shifts the two waves of the coastline, so that islands differ. Both are fixed before the
  // outlines are drawn, because all of them must share the same bays to lie evenly within each
  // other.
  const double bays = pattern.next(0, 6), capes = pattern.next(0, 6);
  // Fills one outline of the island. It is called from the largest size to the smallest, so that
  // what remains of an earlier one shows as a rim.
  auto coast = [&](double size, const Paint& paint) {
    std::array<Point, 96> outline;
    for (size_t i = 0; i < outline.size(); ++i) {
      const double turn = 2 * M_PI * static_cast<double>(i) / outline.size();
      // Five broad waves and eleven small ones change the radius by at most 0.055 of itself. The
      // largest outline, 0.475, thus reaches about 0.501, the edge of the box.
      const double r = size * (1 + 0.035 * std::sin(5 * turn + bays) + 0.02 * std::sin(11 * turn + capes));
      // The power below 1 pushes values towards 1 and so makes the circle squarer: at 45 degrees
      // 0.71 becomes about 0.83. It is taken of the absolute value, since a negative one has no
      // such power, and the sign is put back after.
      auto boxy = [](double x) { return std::copysign(std::pow(std::abs(x), 0.55), x); };
      outline[i] = s.at(0.5 + r * boxy(std::cos(turn)), 0.5 + 0.86 * r * boxy(std::sin(turn)));
    }
    for (size_t i = 0; i < outline.size(); ++i) {  // a fan, since it has bays
      // A slice spans two steps of the outline while the loop moves by one, so neighbours overlap
      // and leave no hairline between them. The remainder closes the ring at the end. Paint that
      // is not opaque would show the overlaps.
      const std::array slice{s.at(0.5, 0.5), outline[i], outline[(i + 1) % outline.size()],
                             outline[(i + 2) % outline.size()]};
      s.canvas.polygon(slice, paint);
    }
  };
  s.canvas.box(s.box, 0, s.shaded(climate.sea));
  // Shallows, then the beach, then the land itself, each covering the middle of the one before.
  coast(0.475, s.paint(lighter(climate.sea, 0.18)));
  coast(0.46, s.paint(climate.shore));
  coast(0.435, s.paint(climate.ground));
  for (int i = 0; i < 16; ++i) {
    const Point middle = s.at(pattern.next(0.17, 0.83), pattern.next(0.24, 0.76));
    const double size = s.length(pattern.next(0.03, 0.05));
    s.canvas.glow(middle, size * 3, size * 2, s.paint(climate.plants, 0.55));
    // Every third spot is a hill and the rest are woods: of 16 spots, six and ten. The dark green
    // glow lies under both.
    if (i % 3 == 0) {
      // Foot and peak form the ridge which the two triangles share, lit on the left and dark on
      // the right.
      const Point peak = middle + Point{0, size}, foot = middle - Point{0, size * 0.4};
      const std::array lit{foot - Point{size * 1.2, 0}, peak, foot},
          dark{foot, peak, foot + Point{size * 1.2, 0}};
      s.canvas.polygon(lit, s.paint(lighter(climate.ground, 0.2)));
      s.canvas.polygon(dark, s.paint(darker(climate.ground, 0.25)));
      continue;
    }
    // Six crowns strewn about the spot. Their distances grow with its size, so that small woods
    // are as dense as large ones.
    for (int tree = 0; tree < 6; ++tree)
      s.canvas.ellipse(middle + Point{pattern.next(-1.3, 1.3), pattern.next(-0.7, 0.7)} * size, size * 0.34,
                       size * 0.34, s.shaded(climate.plants));
  }
}

SKETCH(road) {
  constexpr Color asphalt{74, 78, 86}, kerb{140, 142, 144};
  s.canvas.box(s.box, 0, s.paint(asphalt));
  for (double y : {0.0, 0.95})
    s.canvas.box({s.box.x, s.at(0, y).y, s.box.w, s.box.h * 0.05}, 0, s.paint(kerb));
  // Dashes of 0.13 with gaps of 0.12. The last ends at 0.94, and 0.06 here with 0.06 on the next
  // tile makes the same gap, so the line runs on across tiles.
  for (double x = 0.06; x < 1; x += 0.25)
    s.canvas.box({s.at(x, 0).x, s.at(0, 0.48).y, s.box.w * 0.13, s.box.h * 0.04}, 1,
                 s.paint({206, 200, 170}, 0.8));
}

SKETCH(house) {
  Color front = s.own(0.25, 0.62), roof = s.own(0.35, 0.4);
  Pattern pattern(s.name);
  shadowBelow(s, 1.1);
  s.canvas.box({s.at(0.04, 0).x, s.box.y, s.box.w * 0.92, s.box.h * 0.74}, 4, s.shaded(front));
  // The roof starts at 0.7, a little under the top of the front at 0.74, and hides it; the dark
  // strip next is its eaves.
  s.canvas.box({s.box.x, s.at(0, 0.7).y, s.box.w, s.box.h * 0.3}, 8, s.shaded(roof));
  s.canvas.box({s.box.x, s.at(0, 0.7).y, s.box.w, s.box.h * 0.04}, 2, s.paint(darker(roof, 0.3)));
  for (int row = 0; row < 2; ++row)
    for (int col = 0; col < 4; ++col) {
      // Taken before the door is skipped, so the door uses up a value too. Moved below, it would
      // change which of the later windows are lit.
      bool lit = pattern.next() < 0.35;
      if (row == 0 && col == 1) continue;  // the door
      s.canvas.box(
          {s.at(0.12 + col * 0.2, 0).x, s.at(0, 0.16 + row * 0.28).y, s.box.w * 0.12, s.box.h * 0.16}, 3,
          s.paint(lit ? Color{250, 214, 140} : Color{58, 68, 84}));
    }
  // Stands where the second window of the lower row was left out: 0.12 + 0.2 = 0.32.
  s.canvas.box({s.at(0.32, 0).x, s.box.y, s.box.w * 0.12, s.box.h * 0.3}, 3, s.paint(darker(front, 0.5)));
}

SKETCH(tree) {
  shadowBelow(s, 0.8);
  s.canvas.line(s.at(0.5, 0.06), s.at(0.5, 0.45), s.length(0.1), s.shaded({112, 84, 62}));
  constexpr Color leaves{84, 124, 78};
  // The two darker side crowns go first and the main one over them. Together they hide the upper
  // end of the trunk.
  s.canvas.ellipse(s.at(0.3, 0.52), s.box.w * 0.26, s.box.h * 0.18, s.shaded(darker(leaves, 0.15)));
  s.canvas.ellipse(s.at(0.7, 0.54), s.box.w * 0.26, s.box.h * 0.18, s.shaded(darker(leaves, 0.1)));
  s.canvas.ellipse(s.at(0.5, 0.72), s.box.w * 0.34, s.box.h * 0.24, s.shaded(leaves));
  s.canvas.ellipse(s.at(0.42, 0.79), s.box.w * 0.14, s.box.h * 0.08, s.paint(lighter(leaves, 0.25), 0.7));
}

SKETCH(fir) {
  shadowBelow(s, 0.7);
  s.canvas.line(s.at(0.5, 0.06), s.at(0.5, 0.3), s.length(0.08), s.shaded({96, 74, 58}));
  // From the bottom up, so that a tier lies over the tip of the one below: the first spans 0.2 to
  // 0.58, the second begins at 0.42. The tiers narrow from 0.4 to 0.22 on either side.
  for (int tier = 0; tier < 3; ++tier) {
    const double low = 0.2 + tier * 0.22, reach = 0.4 - tier * 0.09, tip = low + 0.38;
    // The upper part of a tier, as a triangle with the same tip and the same slopes. A part of 1
    // is the whole tier, and 0.62 the snow on it.
    auto cone = [&](double part) {
      const double y = blend(tip, low, part);
      return std::array{s.at(0.5 - reach * part, y), s.at(0.5 + reach * part, y), s.at(0.5, tip)};
    };
    s.canvas.polygon(cone(1), s.shaded({54, 96, 84}));
    s.canvas.polygon(cone(0.62), s.shaded({232, 240, 246}));
  }
}

SKETCH(rock) {
  shadowBelow(s, 1);
  constexpr Color stone{128, 130, 136};
  std::array outline{s.at(0.05, 0.08), s.at(0.95, 0.08), s.at(0.86, 0.6), s.at(0.55, 0.95), s.at(0.2, 0.72)};
  // Shares two corners with the outline, so the lit face runs along the upper left edge of the
  // stone.
  std::array light{s.at(0.2, 0.72), s.at(0.55, 0.95), s.at(0.62, 0.6), s.at(0.34, 0.48)};
  s.canvas.polygon(outline, s.shaded(stone));
  s.canvas.polygon(light, s.paint(lighter(stone, 0.25)));
}

SKETCH(wall) {
  constexpr Color brick{150, 112, 98};
  s.canvas.box(s.box, 3, s.paint(darker(brick, 0.35)));
  double h = s.box.h / 4, w = s.box.w / 5;
  for (int row = 0; row < 4; ++row)
    for (int col = 0; col <= 5; ++col) {
      // Odd rows are shifted half a brick to the left and cut at both edges. That is why there are
      // six columns for a width of five: an odd row starts and ends with a half, from 0 to 0.5 and
      // from 4.5 to 5 bricks.
      double from = std::max(0.0, (col - row % 2 * 0.5) * w),
             to = std::min(s.box.w, (col + 1 - row % 2 * 0.5) * w);
      // Drops the sixth brick of an even row, which has no width left, and keeps the size positive
      // after the joint of 2 is taken off. Row and column pick one of four shades, so neighbours
      // differ.
      if (to - from > 3)
        s.canvas.box({s.box.x + from + 1, s.box.y + row * h + 1, to - from - 2, h - 2}, 2,
                     s.shaded(darker(brick, (row * 3 + col) % 4 * 0.05)));
    }
}

/// One cell of a wall: its top, and a front that the cell below covers.
SKETCH(block) {
  const Color stone = mix(groundColor(s.name), {132, 130, 134}, 0.65);
  // The top is a square as wide as the box, and the front is what remains: a box of 40 by 60 has a
  // front of 20. The box must be taller than wide.
  const double front = s.box.h - s.box.w;
  s.canvas.box({s.box.x, s.box.y - 5, s.box.w, 5}, 0, s.paint(Palette::black, 0.2));
  s.canvas.box({s.box.x, s.box.y, s.box.w, front}, 0, s.paint(darker(stone, 0.6)));
  // Left, bottom and width of the stones, the bottom as a share of the front: one long stone below
  // and two halves above.
  for (auto [x, y, w] : {std::array{0.0, 0.0, 1.0}, {0.0, 0.5, 0.5}, {0.5, 0.5, 0.5}})
    s.canvas.box({s.at(x, 0).x + 0.5, s.box.y + front * y + 1, s.box.w * w - 1, front / 2 - 1}, 2,
                 s.shaded(darker(stone, 0.32)));
  s.canvas.box({s.box.x, s.box.y + front, s.box.w, s.box.w}, 0, s.paint(darker(stone, 0.12)));
  s.canvas.box({s.box.x + 1, s.box.y + front + 1, s.box.w - 2, s.box.w - 2}, 3,
               s.paint(lighter(stone, Pattern(s.name).next(0.08, 0.2))));
}

SKETCH(sandbags) {
  constexpr Color cloth{188, 168, 116};
  s.canvas.glow(s.at(0.5, 0.1), s.box.w * 0.8, s.box.h * 0.25, s.paint(Palette::black, 0.4));
  // From the back to the front, so that lower bags cover the upper ones. The two in the middle
  // column are wide and the pair beside them narrow.
  for (auto [x, y] : {Point{0.5, 0.72}, {0.27, 0.48}, {0.73, 0.48}, {0.5, 0.2}}) {
    const double reach = s.box.w * (x == 0.5 ? 0.54 : 0.3);
    // A darker ellipse, larger by 1, makes the outline. Bags get darker towards the ground, from
    // 0.02 at the top to 0.15 at the bottom.
    s.canvas.ellipse(s.at(x, y), reach + 1, s.box.h * 0.2 + 1, s.paint(darker(cloth, 0.55)));
    s.canvas.ellipse(s.at(x, y), reach, s.box.h * 0.2, s.shaded(darker(cloth, 0.2 - y / 4)));
  }
}

/// Reaches a little over its cell, so that a shore is round.
SKETCH(water) {
  // Murky on earth and blue elsewhere, with a little of the ground mixed in so that it belongs to
  // its map.
  const Color water = mix(containsAny(s.name, {"earth"}) ? Color{36, 66, 62} : Color{58, 122, 164},
                          groundColor(s.name), 0.18);
  Pattern pattern(s.name);
  s.canvas.box({s.box.x - 6, s.box.y - 6, s.box.w + 12, s.box.h + 12}, 12, s.paint(water));
  const Point ripple = s.at(pattern.next(0.2, 0.45), pattern.next(0.25, 0.75));
  s.canvas.line(ripple, ripple + Point{pattern.next(4, 14), 0}, 2,
                s.paint(lighter(water, 0.4), pattern.next()));
}

SKETCH(bush) {
  Pattern pattern(s.name);
  for (int blade = 0; blade < 14; ++blade) {
    // Roots go down from 0.5 to about 0.04 as the loop runs, so the nearer blades are drawn over
    // those behind.
    const Point root = s.at(pattern.next(), 0.5 - blade / 28.0);
    s.canvas.line(root, root + Point{pattern.next(-7, 7), pattern.next(16, 28)}, 4,
                  s.shaded(mix({52, 92, 56}, {124, 164, 88}, pattern.next())));
  }
}

SKETCH(thicket) {
  Pattern pattern(s.name);
  const Color leaves = mix({50, 92, 58}, groundColor(s.name), 0.2);
  // A dark base, so that gaps between the clumps look like depth and not like ground. The clumps
  // then come from 0.7 down to 0.3, the nearest last.
  s.canvas.ellipse(s.at(0.5, 0.3), 30, 26, s.paint(darker(leaves, 0.45)));
  for (int i = 0; i < 5; ++i)
    s.canvas.ellipse(s.at(pattern.next(0.1, 0.9), 0.7 - i * 0.1), pattern.next(14, 20), pattern.next(11, 16),
                     s.shaded(lighter(leaves, pattern.next(0, 0.14))));
}

SKETCH(dark) { s.canvas.box(s.box, 0, s.paint({30, 30, 38})); }

SKETCH(paving) {
  const Color stone = mix(groundColor(s.name), {128, 112, 98}, 0.6);
  s.canvas.box(s.box, 0, s.paint(darker(stone, 0.16)));
  // An edge of 1 stays dark on each stone, which gives a joint of 2 between neighbours.
  s.canvas.box({s.box.x + 1, s.box.y + 1, s.box.w - 2, s.box.h - 2}, 4,
               s.paint(darker(stone, Pattern(s.name).next(0, 0.1))));
}

/// Like water, these reach over their cells.
SKETCH(mud) {
  const Color mud = mix(groundColor(s.name), {74, 62, 46}, 0.45);
  Pattern pattern(s.name);
  s.canvas.box({s.box.x - 8, s.box.y - 8, s.box.w + 16, s.box.h + 16}, 18, s.paint(mud));
  s.canvas.ellipse(s.at(pattern.next(0.2, 0.6), pattern.next(0.2, 0.6)), 7, 3,
                   s.paint(darker(mud, 0.2), pattern.next()));
}

SKETCH(ice) {
  const Color ice = mix(groundColor(s.name), {150, 196, 224}, 0.7);
  Pattern pattern(s.name);
  s.canvas.box({s.box.x - 6, s.box.y - 6, s.box.w + 12, s.box.h + 12}, 12, s.paint(ice));
  // Only names that end in 1 get a crack; the others stay plain, so that cracks do not cover a
  // whole lake.
  if (!s.name.ends_with('1')) return;
  const Point crack = s.at(pattern.next(0.1, 0.4), pattern.next(0.1, 0.4));
  s.canvas.line(crack, crack + Point{pattern.next(6, 14), 12}, 1.5,
                s.paint(Palette::white, pattern.next(0, 0.6)));
}

/// Pebbles, and blades where anything grows.
SKETCH(tuft) {
  const Color ground = groundColor(s.name);
  Pattern pattern(s.name);
  for (int i = 0; i < 3; ++i)
    s.canvas.ellipse(s.at(pattern.next(), pattern.next()), pattern.next(3, 7), 3,
                     s.shaded(darker(ground, 0.18)));
  // Pebbles are all there is on other grounds, such as snow or metal.
  if (!containsAny(s.name, {"grass", "sand", "earth"})) return;
  // Five blades from one root, their tips spread from 0.22 to 0.78.
  for (int blade = -2; blade <= 2; ++blade)
    s.canvas.taper(s.at(0.5, 0.3), s.at(0.5 + blade * 0.14, pattern.next(0.6, 0.85)), 3, 1,
                   s.paint(mix(ground, {110, 150, 76}, 0.7)));
}

SKETCH(lamp) {
  shadowBelow(s, 0.6);
  s.canvas.line(s.at(0.5, 0.03), s.at(0.5, 0.88), s.length(0.1), s.shaded({70, 76, 88}));
  // Both radii come from the width, so the halo is round however tall the box is.
  s.canvas.glow(s.at(0.5, 0.9), s.box.w * 0.5, s.box.w * 0.5, s.paint({255, 226, 150}, 0.7));
  s.canvas.ellipse(s.at(0.5, 0.9), s.length(0.16), s.length(0.16), s.paint({255, 244, 214}));
}

SKETCH(wreck) {
  Color body = s.own(0.3, 0.5);
  shadowBelow(s, 1.1);
  s.canvas.box({s.box.x, s.at(0, 0.14).y, s.box.w, s.box.h * 0.42}, s.length(0.16), s.shaded(body));
  s.canvas.box({s.at(0.24, 0).x, s.at(0, 0.5).y, s.box.w * 0.5, s.box.h * 0.36}, s.length(0.14),
               s.shaded(darker(body, 0.2)));
  s.canvas.box({s.at(0.3, 0).x, s.at(0, 0.54).y, s.box.w * 0.38, s.box.h * 0.22}, 4, s.paint({52, 60, 74}));
  // The wheels come last and cover the lower edge of the body.
  for (double x : {0.22, 0.78})
    s.canvas.ellipse(s.at(x, 0.16), s.length(0.16), s.length(0.16), s.paint({40, 42, 50}));
}

SKETCH(shadow) { s.canvas.glow(s.at(0.5, 0.5), s.box.w / 2, s.box.h / 2, s.paint(Palette::black, 0.5)); }

SKETCH(stain) {
  const Color color{112, 36, 34};
  // Translucent, so the ground shows through and the blots are darker where they overlap.
  s.canvas.ellipse(s.at(0.45, 0.5), s.box.w * 0.36, s.box.h * 0.34, s.paint(color, 0.7));
  s.canvas.ellipse(s.at(0.78, 0.62), s.box.w * 0.14, s.box.h * 0.15, s.paint(color, 0.7));
  s.canvas.ellipse(s.at(0.2, 0.28), s.box.w * 0.1, s.box.h * 0.12, s.paint(color, 0.7));
}

SKETCH(skull) {
  s.canvas.ellipse(s.at(0.5, 0.58), s.length(0.38), s.length(0.36), s.shaded({238, 236, 226}));
  // The jaw has the colour of the skull and begins inside it, so both read as one shape.
  s.canvas.box({s.at(0.32, 0).x, s.at(0, 0.08).y, s.box.w * 0.36, s.box.h * 0.3}, s.length(0.08),
               s.shaded({238, 236, 226}));
  for (double x : {0.36, 0.64})
    s.canvas.ellipse(s.at(x, 0.52), s.length(0.1), s.length(0.11), s.paint({50, 46, 50}));
}

SKETCH(burst) {
  // A line runs through the middle to both sides, so six of them over half a turn make twelve
  // rays, 30 degrees apart.
  for (int i = 0; i < 6; ++i) {
    Point way = Point{std::cos(i * M_PI / 6), std::sin(i * M_PI / 6)} * s.length(0.42);
    s.canvas.line(s.at(0.5, 0.5) - way, s.at(0.5, 0.5) + way, s.length(0.16), s.paint({236, 116, 72}));
  }
}

}  // namespace
