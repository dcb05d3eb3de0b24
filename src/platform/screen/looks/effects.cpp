// Bursts and marks.
#include <array>

#include "platform/screen/lettering.h"
#include "platform/screen/looks/bursts.h"

namespace {
using namespace Material;

FIGURE(effect) {
  const double radius = std::min(f.size.w, f.size.h) / 2;
  const Color light = mix(Light::fire, f.color(0.5, 1), 0.4);
  drawShockwave(f, f.middle(), radius, light);
  drawSparks(f, f.middle(), radius, light);
}

FIGURE(ani_effect_ef009) { drawExplosion(f, f.middle(), 34, Light::fire); }

/// Death by an element.
FIGURE(ani_effect_ef016) {
  const std::array lights{Light::ice, Light::fire, Light::thunder};
  drawExplosion(f, f.at(0, 40), 64, lights[f.index % lights.size()]);
}

FIGURE(ani_effect_golden) { drawMotes(f, Light::gold); }

/// A monster bursts.
FIGURE(ani_effect_deadbleed) {
  drawShockwave(f, f.feet, 70, {190, 30, 30});
  drawSparks(f, f.at(0, 45), 90, {210, 36, 36});
}

/// The marks of a claw.
FIGURE(ani_effect_ef017) {
  const double side = f.index % 2 ? -1 : 1, torn = std::min(1.0, f.progress * 4 + 0.3), left = 1 - f.progress;
  for (int i : {-1, 0, 1}) {
    const Point from = f.at(side * (24 + i * 13), 28 - i * 5), to = from + Point{side * -48, -56} * torn;
    f.canvas.taper(from, to, 1, 9 * left, f.paint({240, 50, 44}, left));
    f.canvas.taper(from, to, 0, 3 * left, f.paint(Palette::white, left));
  }
}

/// Something was picked up.
FIGURE(ani_effect_ef019) { drawMotes(f, Light::gold, 1 - f.progress); }
FIGURE(ani_effect_ef023) { drawSparks(f, f.middle(), 40, Light::gold); }

/// Where a boss comes down: the ground bursts (0), then burns (1).
FIGURE(ani_bskill_bskill002) {
  const Point ground = f.at(0, -34);  // it is placed at the height of its jaws
  if (f.index == 0) return drawExplosion(f, ground, 85, Light::fire);
  drawFlames(f, ground, {120, 50 * std::min(1.0, 5 * (1 - f.progress))}, Light::fire);
}

/// The last monster falls.
FIGURE(ani_effect_ef038) {
  drawShockwave(f, f.middle(), 80, Light::gold);
  drawSparks(f, f.middle(), 95, Light::gold);
}

FIGURE(appear) {
  double strength = f.pulse();
  f.canvas.glow(f.at(0, 6), 62, 20, f.paint({140, 220, 255}, strength));
  f.canvas.box({f.feet.x - 34 * strength, f.feet.y, 68 * strength, f.size.h - 10}, 20,
               f.paint({180, 232, 255}, 0.5 * strength));
  f.canvas.ring(f.at(0, 6), 56, 17, 3, f.paint(Palette::white, strength));
}

FIGURE(ring) {
  Point middle{f.size.w / 2, f.size.h / 2};
  Color light = f.color(0.4, 1);
  double grown = 0.94 + 0.06 * f.wave();
  f.canvas.ellipse(middle, f.size.w / 2 * grown, f.size.h / 2 * grown, f.paint(light, 0.16));
  f.canvas.ring(middle, f.size.w / 2 * grown, f.size.h / 2 * grown, 4, f.paint(light, 0.8));
  f.canvas.ring(middle, f.size.w / 3, f.size.h / 3, 2, f.paint(lighter(light, 0.4), 0.6));
}

/// Points the way, to the right.
FIGURE(arrow) {
  double y = f.size.h / 2, x = 14 + 5 * f.wave();
  f.canvas.line({x, y}, {x + 42, y}, 15, f.shaded(Palette::amber));
  std::array head{Point{x + 40, y - 21}, Point{x + 72, y}, Point{x + 40, y + 21}};
  f.canvas.polygon(head, f.shaded(Palette::amber));
}

void drawWord(Figure& f, std::string_view word, double size, Color color) {
  drawLine(f.canvas, word, {0, 3 * f.wave(), f.size.w, f.size.h}, 0.5, size,
           Paint(color, darker(color, 0.75)), 2);
}

/// In the middle of the arrow that shows the way.
FIGURE(ani_effect_ef010_2) { drawWord(f, "前进", 30, Palette::amber); }

/// Over a soldier who walks or fights by himself.
FIGURE(ani_effect_ef031) { drawWord(f, f.index == 0 ? "自动寻路" : "自动战斗", 17, {170, 230, 160}); }

/// A mark above a head.
FIGURE(label) {
  double hop = 3 * f.wave();
  for (int i = 0; i < 3; ++i) {
    double x = f.size.w / 2 - 24 + i * 18, y = f.size.h / 2 + hop;
    double light = 0.5 + 0.5 * std::sin((f.progress - i / 4.0) * 2 * M_PI);
    f.canvas.line({x, y + 11}, {x + 11, y}, 6, f.paint(mix(Palette::amber, Palette::white, light)));
    f.canvas.line({x + 11, y}, {x, y - 11}, 6, f.paint(mix(Palette::amber, Palette::white, light)));
  }
}
}  // namespace
