// The arenas: their entries, currencies, medals and packs, and the winner of a duel.
#include "platform/screen/lettering.h"
#include "platform/screen/looks/body.h"
#include "platform/screen/sketch.h"

namespace {
SKETCH(podium) {
  s.canvas.box(s.box, 12, s.shaded({150, 104, 44}));
  s.canvas.glow(s.at(0.5, 0.55), s.box.w * 0.48, s.box.h * 0.44, s.paint({255, 232, 160}, 0.8));
}

constexpr Color gold{255, 206, 72};

void addWords(Sketch& s, Point at, double size) {
  const double height = s.length(size);
  drawCaption(s.canvas, s.words, {at.x - s.box.w / 2, at.y - height, s.box.w, 2 * height}, height,
              Paint(Palette::white, {50, 36, 40}), s.length(0.03));
}

void drawShield(Sketch& s, double size, Color color) {
  const auto at = [&](double x, double y) { return s.at(0.5, 0.5) + Point{x, y} * s.length(size); };
  s.canvas.polygon(
      {at(0, 0.5), at(0.42, 0.36), at(0.36, -0.2), at(0, -0.5), at(-0.36, -0.2), at(-0.42, 0.36)},
      s.inked(color));
}

void drawCrossedSwords(Sketch& s) {
  for (double side : {-1, 1}) {
    const auto at = [&](double x, double y) { return s.at(0.5, 0.5) + Point{side * x, y} * s.length(1); };
    s.canvas.taper(at(-0.24, -0.24), at(0.4, 0.4), s.length(0.08), s.length(0.03), s.inked({222, 230, 242}));
    s.canvas.line(at(-0.24, -0.24), at(-0.38, -0.38), s.length(0.05), s.inked({132, 84, 48}));
    s.canvas.line(at(-0.33, -0.15), at(-0.15, -0.33), s.length(0.045), s.inked(gold));
  }
}

SKETCH(arena_entry) {
  s.glow(s.at(0.5, 0.5), s.length(0.58), {255, 150, 90}, 0.5);
  drawShield(s, 0.8, gold);
  drawShield(s, 0.68, {184, 58, 50});
  drawCrossedSwords(s);
}

/// Swords before a globe.
SKETCH(cross_entry) {
  const Point middle = s.at(0.5, 0.5);
  const double radius = s.length(0.38);
  s.glow(middle, s.length(0.58), {110, 190, 255}, 0.5);
  s.disc(middle, radius, s.inked({56, 124, 204}));
  for (Point axes : {Point{0.45, 1}, Point{1, 0.4}, Point{1, 1}})
    s.canvas.ring(middle, radius * axes.x, radius * axes.y, 2, s.paint({190, 226, 255}, 0.8));
  drawCrossedSwords(s);
}

/// The lit spot on which an opponent stands.
SKETCH(opponent_stand) {
  s.canvas.glow(s.at(0.5, 0.5), s.box.w / 2, s.box.h / 2, s.paint({150, 190, 255}, 0.35));
  s.canvas.ellipse(s.at(0.5, 0.12), s.box.w * 0.36, s.box.h * 0.09, s.inked({70, 88, 124}));
}

/// Gold, silver or bronze, by the place that is its word.
SKETCH(rank_medal) {
  const Color metal = s.words == "1" ? gold : s.words == "2" ? Color{196, 206, 222} : Color{206, 134, 78};
  for (double side : {-1, 1})
    s.canvas.line(s.at(0.5 + 0.2 * side, 0.9), s.at(0.5, 0.5), s.length(0.2), s.shaded(Palette::red));
  s.disc(s.at(0.5, 0.4), s.length(0.36), s.inked(metal));
  addWords(s, s.at(0.5, 0.4), 0.46);
}

/// A shield with one character, in the colour of its kind.
SKETCH(arena_shield) {
  drawShield(s, 0.95,
             containsAny(s.name, {"lost"})    ? Color{104, 114, 134}
             : containsAny(s.name, {"feats"}) ? Color{132, 88, 204}
             : containsAny(s.name, {"honor"}) ? Color{196, 64, 54}
                                              : Color{226, 156, 44});
  addWords(s, s.at(0.5, 0.53), 0.46);
}

/// A present with the length of its streak on it.
SKETCH(streak_pack) {
  const Color paper = s.own(0.6, 0.75);
  for (double side : {-1, 1})
    s.canvas.ellipse(s.at(0.5 + 0.14 * side, 0.85), s.length(0.15), s.length(0.1), s.inked(gold));
  s.canvas.box({s.at(0.12, 0).x, s.at(0, 0.05).y, s.box.w * 0.76, s.box.h * 0.6}, 4, s.inked(paper));
  s.canvas.box({s.at(0.05, 0).x, s.at(0, 0.6).y, s.box.w * 0.9, s.box.h * 0.18}, 4,
               s.inked(lighter(paper, 0.2)));
  addWords(s, s.at(0.5, 0.33), 0.42);
}

/// Green and up for a gained rank, red and down for a lost one.
SKETCH(rank_arrow) {
  const bool isUp = s.words != "down";
  const auto at = [&](double x, double y) { return s.at(x, isUp ? y : 1 - y); };
  const Paint paint = s.shaded(isUp ? Color{90, 214, 96} : Palette::red);
  s.canvas.line(at(0.5, 0.2), at(0.5, 0.55), s.length(0.28), paint);
  s.canvas.polygon({at(0.1, 0.5), at(0.9, 0.5), at(0.5, 0.95)}, paint);
}

/// A crown drops onto him.
FIGURE(ani_effect_winner) {
  const double fall = 1 - std::min(1.0, 2 * f.progress);
  const Point foot = f.middle() + Point{0, 30 * fall * fall - 30};
  f.canvas.glow(foot + Point{0, 24}, 70, 50, f.paint(gold, 0.5 * f.progress));
  for (int tip : {-1, 1, 0})
    f.canvas.polygon({foot + Point{20.0 * tip - 15, 8}, foot + Point{20.0 * tip + 15, 8},
                      foot + Point{40.0 * tip, tip ? 50.0 : 60.0}},
                     f.inked(gold));
  f.canvas.box({foot.x - 36, foot.y, 72, 22}, 4, f.inked(gold));
  for (int jewel : {-1, 0, 1}) f.canvas.ellipse(foot + Point{20.0 * jewel, 12}, 5, 5, f.shaded(Palette::red));
}
}  // namespace
