// What the activities, the month cards and the wishing well show.
#include "platform/screen/lettering.h"
#include "platform/screen/posing.h"
#include "platform/screen/sketch.h"

namespace {
constexpr Color gold{222, 164, 58}, sky{70, 140, 214}, cream{244, 238, 224};

// The words choose the colour here. The month card also writes them, but the halo and the band use
// them for nothing else, so a changed word can turn a golden card blue.
Color colorOfCard(const Sketch& s) { return s.words == "gold" || s.words == "尊" ? gold : sky; }

/// A part of the picture's box, in fractions of it.
Rect part(const Sketch& s, double x, double y, double w, double h) {
  // Width and height scale with their own side of the box, so parts stretch with it: 0.1 by 0.42
  // of a box of 300 by 100 is 30 by 42. Lengths from s.length would not follow both sides.
  return {s.at(x, y).x, s.at(x, y).y, s.box.w * w, s.box.h * h};
}

/// Marks the selected row.
SKETCH(event_chosen) {
  s.canvas.box(s.box, 8, s.shaded(Palette::buttonBottom));
  s.canvas.boxOutline(s.box, 8, 2, s.paint(Palette::amber));
}

SKETCH(event_halo) { s.canvas.glow(s.at(0.5, 0.5), s.box.w / 2, s.box.h / 2, s.paint(colorOfCard(s), 0.4)); }

SKETCH(event_stamp) {
  // Each name without this ending gets the red ink.
  const Color ink = s.name.ends_with("claimed") ? Palette::green : Palette::red;
  s.canvas.box(s.box, 6, s.paint(darker(ink, 0.45), 0.9));
  s.canvas.boxOutline(s.box, 6, 2, s.paint(lighter(ink, 0.2)));
  drawCaption(s.canvas, s.words, s.box, s.box.h * 0.58, Paint(lighter(ink, 0.8), darker(ink, 0.6)), 0.5);
}

/// The head of a page, with a present at its right end.
SKETCH(giftbanner) {
  s.canvas.box(s.box, 10, Paint({104, 70, 128}, {62, 54, 110}));
  s.glow(s.at(0.89, 0.5), s.length(0.5), Palette::amber, 0.5);
  for (double side : {-1.0, 1.0})
    s.canvas.ring(s.at(0.89 + side * 0.02, 0.76), 12, 8, 4, s.shaded(Palette::amber));
  s.canvas.box(part(s, 0.84, 0.16, 0.1, 0.42), 4, s.shaded(darker(Palette::red, 0.1)));
  s.canvas.box(part(s, 0.832, 0.54, 0.116, 0.16), 4, s.shaded(Palette::red));
  s.canvas.box(part(s, 0.88, 0.16, 0.02, 0.54), 1, s.shaded(Palette::amber));
}

/// One who passes something on to two others.
SKETCH(network) {
  const Point from = s.at(0.2, 0.5);
  // Lines go under the discs, which hide their ends. The giver's disc must wait until after the
  // loop, or the second line would run across it.
  for (Point to : {s.at(0.78, 0.82), s.at(0.78, 0.18)}) {
    s.canvas.line(from, to, s.length(0.07), s.shaded(cream));
    s.disc(to, s.length(0.16), s.inked(Palette::blue));
  }
  s.disc(from, s.length(0.2), s.inked(Palette::amber));
}

SKETCH(event_envelope) {
  s.canvas.box(s.box, 10, s.inked(cream));
  // The flap's tip points down to 0.38, and the seal is drawn over it.
  s.canvas.polygon({s.at(0.03, 0.96), s.at(0.97, 0.96), s.at(0.5, 0.38)}, s.inked(darker(cream, 0.1)));
  s.disc(s.at(0.5, 0.44), s.length(0.13), s.inked(Palette::red));
}

SKETCH(cardband) { s.canvas.box(s.box, 10, s.shaded(darker(colorOfCard(s), 0.25))); }

/// A card with a diamond and one character.
SKETCH(monthcard) {
  const Color color = colorOfCard(s);
  s.canvas.box(s.box, 14, Paint(lighter(color, 0.15), darker(color, 0.35)));
  s.canvas.boxOutline(s.box, 14, 3, s.paint(lighter(color, 0.6)));
  // Leaves 0.012 free on both sides, so the band does not darken the card's outline.
  s.canvas.box(part(s, 0.012, 0.12, 0.976, 0.13), 0, s.paint(Palette::black, 0.25));
  s.canvas.polygon({s.at(0.17, 0.82), s.at(0.37, 0.82), s.at(0.45, 0.66), s.at(0.27, 0.34), s.at(0.09, 0.66)},
                   s.inked({150, 222, 255}));
  s.canvas.polygon({s.at(0.2, 0.78), s.at(0.3, 0.78), s.at(0.26, 0.66), s.at(0.14, 0.66)},
                   s.paint(Palette::white, 0.8));
  // The words keep to the right of the diamond, whose widest point is at 0.45.
  drawCaption(s.canvas, s.words, part(s, 0.48, 0.3, 0.46, 0.58), s.length(0.48),
              Paint(Palette::white, darker(color, 0.6)), 2);
}

/// A heap of one to six diamonds, as many as its words say.
SKETCH(diamond_heap) {
  constexpr Point places[] = {{0.5, 0.02}, {0.3, 0.1}, {0.7, 0.1}, {0.17, 0.38}, {0.83, 0.38}, {0.5, 0.48}};
  // Text that is no number counts as 0 and is raised to 1, and 9 is lowered to 6, so the index
  // never leaves the table. The copy gives atoi the closing zero that it needs.
  const int count = std::clamp(std::atoi(std::string(s.words).c_str()), 1, 6);
  // One diamond gets 0.75 of the height, six get 0.5 each. At that size the one at 0.83 ends just
  // inside the right edge, at about 0.996.
  const double size = 0.8 - 0.05 * count;
  // Runs backwards so that the lowest places, which come first in the table, are painted last and
  // stand in front.
  for (int i = count - 1; i >= 0; --i) {
    // Two diamonds would lean to the left at their places, so both move right, to 0.6 and 0.4.
    // Heaps of fewer than four are also raised a little.
    const Point tip = places[i] + (count == 2 ? Point{0.1, 0.1} : Point{0, count < 4 ? 0.1 : 0});
    const auto at = [&](double x, double y) { return s.at(tip.x + x * size * 0.64, tip.y + y * size); };
    s.canvas.polygon({at(-0.3, 1), at(0.3, 1), at(0.52, 0.66), at(0, 0), at(-0.52, 0.66)},
                     s.inked({96, 190, 240}));
    s.canvas.polygon({at(-0.22, 0.92), at(0.06, 0.92), at(-0.04, 0.66), at(-0.38, 0.66)},
                     s.paint(Palette::white, 0.8));
  }
}

SKETCH(well) {
  constexpr Color stone{140, 148, 164}, wood{140, 98, 62}, tiles{176, 78, 66};
  const double radius = s.box.w * 0.42, depth = s.box.h * 0.1;
  // Painted from the back and from below: wall, stones, rim, water, posts, beam, bucket, roof. The
  // roof hides the tops of the posts, which end at 0.8 while it begins at 0.77.
  s.canvas.ellipse(s.at(0.5, 0.11), radius, depth, s.paint(darker(stone, 0.3)));
  s.canvas.box(part(s, 0.08, 0.11, 0.84, 0.21), 0, Paint(stone, darker(stone, 0.3)));
  for (int i = 0; i < 7; ++i)
    s.canvas.box(part(s, 0.11 + i * 0.11, i % 2 ? 0.05 : 0.13, 0.12, 0.065), 4,
                 s.shaded(lighter(stone, 0.08)));
  s.canvas.ellipse(s.at(0.5, 0.32), radius, depth, s.inked(lighter(stone, 0.25)));
  s.canvas.ellipse(s.at(0.5, 0.32), radius * 0.8, depth * 0.66, Paint({36, 96, 170}, {96, 200, 244}));
  for (double x : {0.125, 0.875}) s.canvas.line(s.at(x, 0.33), s.at(x, 0.8), 13, s.inked(wood));
  s.canvas.line(s.at(0.125, 0.68), s.at(0.875, 0.68), 9, s.inked(wood));
  s.canvas.line(s.at(0.5, 0.68), s.at(0.5, 0.56), 2.5, s.paint(cream));
  s.canvas.polygon({s.at(0.43, 0.57), s.at(0.57, 0.57), s.at(0.55, 0.47), s.at(0.45, 0.47)}, s.inked(wood));
  s.canvas.polygon({s.at(0, 0.77), s.at(1, 0.77), s.at(0.8, 0.98), s.at(0.2, 0.98)}, s.inked(tiles));
  // The ends follow the slope of the roof: at 0.84 the line runs from 0.09 to 0.91, at 0.91 from
  // 0.16 to 0.84.
  for (double y : {0.84, 0.91})
    s.canvas.line(s.at(y - 0.75, y), s.at(1.75 - y, y), 2, s.paint(darker(tiles, 0.3)));
}

/// A drumstick on its plate. It steams, or grows smaller as it is eaten.
FIGURE(ani_ui_meal) {
  constexpr Color roast{198, 118, 52};
  // Stops at 0.1, so a last bite stays on the bone.
  const double left = f.index == 1 ? 1 - f.progress * 0.9 : 1;
  f.canvas.ellipse(f.at(0, 6), 124, 36, f.inked(cream));
  f.canvas.ellipse(f.at(0, 9), 92, 23, f.paint(darker(cream, 0.12)));
  f.canvas.line(f.at(-40, 30), f.at(72, 70), 15, f.inked(cream));
  for (Point knob : {f.at(76, 82), f.at(84, 66)}) f.disc(knob, 11, f.inked(cream));
  // The thin end slides down along the bone as the meat shrinks, from 30, 55 towards the thick
  // end. The bone was painted before it and so comes into view.
  f.canvas.taper(f.at(-36, 40), f.at(-36 + 66 * left, 40 + 15 * left), 86 * left, 34 * left, f.inked(roast));
  f.glow(f.at(-42, 40 + 18 * left), 24 * left, cream, 0.6);
  if (f.index == 1) return;
  for (int i = 0; i < 3; ++i) {
    // The three puffs are a third of a run apart. Each has faded to nothing when it wraps and
    // starts again at the meat.
    const double risen = std::fmod(f.progress + i / 3.0, 1);
    f.glow(f.at(-60 + i * 30, 95 + risen * 50), 16 + risen * 10, Palette::white, 0.5 * (1 - risen));
  }
}
}  // namespace
