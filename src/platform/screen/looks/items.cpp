// What lies in the bag: equipment and materials.
#include "platform/screen/looks/body.h"
#include "platform/screen/sketch.h"

namespace {
using namespace Material;
// Draws the pieces of equipment and the materials as icons. Each sketch hands a lambda to
// drawItem, which centres and scales it, so the shapes are given in small units about 0, 0 with y
// upwards. Equipment takes its main colour from the grade at the end of the name, which therefore
// must not be empty. Materials have fixed colours or look for a word in the name.
constexpr Color leather{122, 84, 56}, pane{130, 214, 240};

/// `draw` draws about 0, 0, up to 25 away.
template <class Draw>
void drawItem(Sketch& s, Draw draw) {
  // At 0.019 a unit, the 25 units an item may reach come to 0.475, just inside half the box.
  s.placed(s.at(0.5, 0.5), 0, {s.length(0.019), s.length(0.019)}, draw);
}

/// A piece's name ends in its grade.
Color gradeOf(const Sketch& s) { return gradeColor(s.name.back()); }

SKETCH(helmet) {
  drawItem(s, [&] {
    s.canvas.box({-19, -16, 38, 20}, 6, s.inked(darker(gradeOf(s), 0.3)));
    s.canvas.ellipse({0, 3}, 20, 17, s.inked(gradeOf(s)));
    // Painted over the shell, as is the opening's brim below, so both must follow the ellipse.
    s.canvas.box({-12, -17, 24, 13}, 4, s.paint(dark));
    s.canvas.line({-21, -3}, {21, -3}, 4.5, s.inked(darker(gradeOf(s), 0.15)));
    for (double x : {-7, 7}) s.canvas.ellipse({x, 6}, 6, 4.5, s.inked(pane));
  });
}

SKETCH(armor) {
  drawItem(s, [&] {
    s.canvas.polygon({{-16, 17}, {16, 17}, {12, -21}, {-12, -21}}, s.inked(gradeOf(s)));
    for (double x : {-16, 16}) s.disc({x, 12}, 8, s.inked(lighter(gradeOf(s), 0.25)));
    s.canvas.ellipse({0, 17}, 7, 4.5, s.paint(dark));
    for (double y : {-5, -13}) s.canvas.line({-9, y}, {9, y}, 2, s.paint(darker(gradeOf(s), 0.4)));
  });
}

SKETCH(gloves) {
  drawItem(s, [&] {
    // Four fingers that spread slightly and differ in length: their tips are at about 16.1, 19.1,
    // 17.9 and 14.9, so the second is the longest.
    for (int i = 0; i < 4; ++i)
      s.canvas.line({i * 6.0 - 7, 0}, {i * 7.0 - 8, 20 - std::abs(i - 1.3) * 3}, 6, s.inked(gradeOf(s)));
    s.canvas.line({-6, -8}, {-18, 3}, 7, s.inked(gradeOf(s)));
    // The palm reaches up to y 6 and hides the roots of the fingers, which start at 0, and of the
    // thumb.
    s.canvas.box({-10, -14, 24, 20}, 5, s.inked(gradeOf(s)));
    s.canvas.box({-11, -22, 26, 9}, 2, s.inked(leather));
  });
}

SKETCH(leggings) {
  drawItem(s, [&] {
    for (double side : {-1, 1}) {
      s.canvas.taper({side * 7, 11}, {side * 10, -17}, 15, 11, s.inked(gradeOf(s)));
      s.disc({side * 9, -4}, 4.5, s.inked(lighter(gradeOf(s), 0.35)));
    }
    s.canvas.box({-15, 13, 30, 8}, 2, s.inked(leather));
  });
}

SKETCH(boots) {
  drawItem(s, [&] {
    s.canvas.box({-16, -16, 36, 14}, 7, s.inked(gradeOf(s)));
    s.canvas.box({-16, -14, 19, 32}, 3, s.inked(gradeOf(s)));
    s.canvas.box({-18, 13, 23, 8}, 2, s.inked(lighter(gradeOf(s), 0.3)));
    // The sole overlaps the foot by 2 units, from -16 to -14, and so covers its lower outline.
    s.canvas.box({-17, -20, 38, 6}, 2, s.inked(leather));
  });
}

SKETCH(belt) {
  drawItem(s, [&] {
    s.canvas.box({-24, -6, 48, 13}, 3, s.inked(leather));
    // These are left edges: with a width of 10 the pouches cover -22 to -12 and 12 to 22, evenly
    // about the buckle.
    for (double x : {-22, 12}) s.canvas.box({x, -13, 10, 15}, 2, s.inked(gradeOf(s)));
    s.canvas.box({-9, -9, 18, 19}, 4, s.inked(gradeOf(s)));
    s.disc({0, 0.5}, 4, s.inked(Palette::amber));
  });
}

SKETCH(cog) {
  const Color color = containsAny(s.name, {"fine"}) ? Color{240, 196, 84} : lighter(metal, 0.35);
  drawItem(s, [&] {
    // The teeth start at the centre and reach 18. The disc of radius 15 then covers all but their
    // last 3 units, so their outlines don't cross the face.
    for (int i = 0; i < 8; ++i) s.canvas.taper({}, heading(i * M_PI / 4) * 18, 14, 8, s.inked(color));
    s.disc({}, 15, s.shaded(color));
    s.disc({}, 6.5, s.paint(dark));
  });
}

SKETCH(shard) {
  constexpr Color color{176, 128, 226};
  drawItem(s, [&] {
    // The glow goes first, so that it surrounds the crystals without washing out their colours.
    s.glow({}, 25, color, 0.5);
    s.canvas.polygon({{-15, -12}, {-8, 21}, {9, 6}, {3, -20}}, s.inked(color));
    s.canvas.polygon({{9, -16}, {13, 2}, {21, -9}}, s.inked(color));
    s.canvas.polygon({{-10, -7}, {-6, 13}, {-1, 3}}, s.paint(Palette::white, 0.5));
  });
}

SKETCH(flask) {
  // The first word found decides, so a name with both "gene" and "drink" gives green; a name with
  // none of the three gives pink.
  const Color liquid = containsAny(s.name, {"gene"})      ? Color{96, 220, 130}
                       : containsAny(s.name, {"gilding"}) ? Color{244, 200, 70}
                       : containsAny(s.name, {"drink"})   ? Color{80, 170, 250}
                                                          : Color{240, 110, 150};
  drawItem(s, [&] {
    s.canvas.box({-6, 0, 12, 18}, 2, s.inked({210, 228, 240}));
    s.disc({0, -7}, 16, s.inked({210, 228, 240}));
    // The liquid's top is at y 3 and the bulb's at 9, which leaves clear glass above it and a thin
    // rim around it.
    s.canvas.ellipse({0, -9}, 13.5, 12, s.shaded(liquid));
    s.canvas.box({-7, 16, 14, 7}, 2, s.inked(wood));
    s.disc({-5, -4}, 3, s.paint(Palette::white, 0.6));
  });
}

SKETCH(book) {
  drawItem(s, [&] {
    s.canvas.box({-15, -21, 33, 38}, 3, s.inked({236, 230, 208}));
    // Shifted up and to the left of the pages, so that 2 units of paper show at the right and 4 at
    // the bottom.
    s.canvas.box({-18, -17, 34, 38}, 3, s.inked({170, 70, 70}));
    s.canvas.ring({1, 3}, 8, 8, 2.5, s.paint(Palette::amber));
    s.canvas.line({-13, -15}, {-13, 19}, 2, s.paint(Palette::amber));
  });
}

SKETCH(core) {
  drawItem(s, [&] {
    s.disc({}, 20, s.inked(metal));
    s.disc({}, 14, s.paint(dark));
    // Laid over both the metal and the dark disc to tint them; the white centre follows and stays
    // bright.
    s.glow({}, 24, pane);
    s.disc({}, 7, s.paint(Palette::white));
  });
}

SKETCH(cask) {
  drawItem(s, [&] {
    s.canvas.box({-19, -23, 38, 46}, 12, s.inked(wood));
    for (double y : {-11, 11}) s.canvas.line({-17, y}, {17, y}, 5, s.paint(dark));
  });
}
}  // namespace
