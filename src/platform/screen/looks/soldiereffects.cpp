// What shows around the player's soldier: his lights, his tomb stone, his blindness.
#include "platform/screen/posing.h"
#include "platform/screen/sketch.h"

namespace {

/// Rings that rise along him when a skill starts.
FIGURE(ani_rskill_rskill006_1) {
  const Color light{130, 200, 255};
  const double fades = 1 - f.progress;
  f.canvas.glow(f.at(0, 45), 48, 66, f.paint(light, 0.5 * f.pulse()));
  for (double lag : {0.0, 0.25})
    if (const double way = f.progress - lag; way > 0)
      f.canvas.ring(f.at(0, 110 * way), 40 - 14 * way, 14 - 5 * way, 4, f.paint(lighter(light, 0.4), fades));
}

/// The column of light in which soldiers come and go; it is shown two and a half times as large.
FIGURE(ani_effect_ef012) {
  const Color light{130, 215, 255};
  const double strength = f.pulse(), spread = 12 + 22 * f.progress;
  f.canvas.glow(f.feet, 36, 12, f.paint(light, strength));
  f.canvas.ring(f.feet, spread, spread / 3, 1.2, f.paint(Palette::white, strength));
  f.canvas.glow(f.at(0, 52), 26 * strength, 76, f.paint(light, 0.8 * strength));
  f.canvas.glow(f.at(0, 48), 9 * strength, 66, f.paint(Palette::white, strength));
  Pattern sparks(f.name);
  for (int i = 0; i < 12; ++i) {
    const Point from = f.at(sparks.next(-20, 20), sparks.next(0, 50) + 50 * f.progress);
    f.canvas.line(from, from + Point{0, sparks.next(4, 12)}, 0.9, f.paint(lighter(light, 0.7), strength));
  }
}

/// Under the player's own feet, so that he finds himself in a crowd.
FIGURE(ani_effect_uief009_1) {
  const Color light{130, 215, 255};
  f.canvas.glow(f.feet, 52, 21, f.paint(light, 0.45));
  f.canvas.ring(f.feet, 44, 17, 2.5, f.paint(lighter(light, 0.4), 0.75 + 0.15 * f.wave()));
}

/// Over an NPC: "!" for a task to take, "?" for one to hand in.
FIGURE(ani_effect_uief031_1) {
  constexpr double tall = 1 / 0.6;  // it is shown flattened
  const bool isNew = f.index == 2;
  const Point foot{f.size.w / 2, 4 + 3 * f.wave()};
  const auto at = [&](Point place) { return foot + Point{place.x, place.y * tall}; };
  const Color light = isNew ? Palette::amber : Color{120, 226, 110};
  f.canvas.glow(at({0, 18}), 30, 30 * tall, f.paint(light, 0.45));
  f.canvas.ellipse(foot, 4.5, 4.5 * tall, f.inked(light));
  if (isNew) return f.canvas.taper(at({0, 12}), at({0, 33}), 6, 11, f.inked(light));
  constexpr Point hook[] = {{0, 11}, {1, 16}, {8, 22}, {9, 29}, {4, 35}, {-4, 35}, {-9, 29}};
  for (auto [width, color] : {std::pair{10.0, Material::dark}, {7.0, light}})
    for (size_t i = 1; i < std::size(hook); ++i)
      f.canvas.line(at(hook[i - 1]), at(hook[i]), width, f.paint(color));
}

SKETCH(tombstone) {
  const Color stone{164, 170, 178};
  s.canvas.ellipse(s.at(0.5, 0.1), s.box.w * 0.55, s.box.h * 0.12, s.shaded({104, 84, 64}));
  s.canvas.box({s.at(0.16, 0).x, s.at(0, 0.1).y, s.box.w * 0.68, s.box.h * 0.5}, 3, s.paint(stone));
  s.canvas.ellipse(s.at(0.5, 0.64), s.box.w * 0.34, s.box.h * 0.32, s.paint(stone));
  s.canvas.line(s.at(0.5, 0.34), s.at(0.5, 0.76), 5, s.paint(darker(stone, 0.4)));
  s.canvas.line(s.at(0.36, 0.62), s.at(0.64, 0.62), 5, s.paint(darker(stone, 0.4)));
}

/// Black, but for a soft circle in the middle.
SKETCH(peephole) {
  const double outer = s.length(0.72);
  constexpr int steps = 24;
  for (int step = 1; step <= steps; ++step) {
    const double inner = s.length(0.33 + 0.16 * step / steps);
    s.canvas.ring(s.at(0.5, 0.5), outer, outer, outer - inner, s.paint({0, 0, 0}, 1.0 / (steps - step + 1)));
  }
}

}  // namespace
