// What stands on a map and moves or breaks.
#include <array>

#include "platform/screen/figure.h"

namespace {
using namespace Material;

void crate(Figure& f, Rect box, Color color) {
  f.canvas.box(box, 5, f.inked(color));
  f.canvas.boxOutline(box, 5, 4, f.paint(darker(color, 0.3)));
  f.canvas.line({box.x + 8, box.y + 8}, {box.x + box.w - 8, box.y + box.h - 8}, 5,
                f.paint(darker(color, 0.2)));
}

FIGURE(prop) {
  int stage = f.index, last = static_cast<int>(f.data.animations.size()) - 1;
  double gone = stage == last ? f.progress : 0;
  f.shadow(56);
  if (gone >= 1) return;
  Rect box{f.feet.x - 44, f.feet.y, 88, 82 * (1 - 0.7 * gone)};
  crate(f, box, mix(wood, f.color(0.3, 0.6), 0.35));
  for (int i = 0; i < stage && i < 3; ++i) {
    Point from{box.x + 22 + 20 * i, box.y + box.h - 6};
    f.canvas.line(from, from + Point{8, -20}, 3, f.paint(dark, 0.8));
    f.canvas.line(from + Point{8, -20}, from + Point{-2, -38}, 3, f.paint(dark, 0.8));
  }
}

FIGURE(barrel) {
  f.shadow(40);
  if (f.index == 2 && f.progress >= 1) return;
  Rect drum{f.feet.x - 28, f.feet.y, 56, 74};
  f.canvas.box(drum, 12, f.inked({190, 74, 60}));
  for (double y : {18.0, 52.0}) f.canvas.line(f.at(-26, y), f.at(26, y), 4, f.paint({128, 44, 38}));
  std::array flame{f.at(-10, 28), f.at(10, 28), f.at(0, 46)};
  f.canvas.polygon(flame, f.paint(Palette::amber));
}

FIGURE(statue) {
  double height = f.index == 0 ? f.progress : f.index == 2 ? 1 - f.progress : 1;
  f.shadow(50);
  f.canvas.box({f.feet.x - 36, f.feet.y, 72, 20}, 4, f.inked({128, 134, 140}));
  f.canvas.box({f.feet.x - 18, f.feet.y + 18, 36, 90 * height}, 14, f.inked({156, 166, 166}));
  f.canvas.glow(f.at(0, 18 + 90 * height), 30, 30, f.paint({130, 240, 170}, 0.6 + 0.3 * f.wave()));
}

FIGURE(turret) {
  double open = f.index == 0 ? f.progress : f.index == 3 ? 1 - f.progress : 1;
  f.shadow(44);
  f.canvas.box({f.feet.x - 28, f.feet.y, 56, 30}, 8, f.inked(metal));
  f.canvas.line(f.at(0, 24), f.at(0, 28 + 32 * open), 18, f.inked(dark));
  f.canvas.ellipse(f.at(0, 28 + 32 * open), 20, 16, f.inked(Palette::blue));
}

FIGURE(car) {
  double shake = f.index % 3 == 0 ? f.wave() * 2 : 0;
  f.shadow(130);
  f.canvas.box({f.feet.x - 110, f.feet.y + 14 + shake, 220, 52}, 18, f.inked({172, 96, 64}));
  f.canvas.box({f.feet.x - 46, f.feet.y + 58 + shake, 116, 40}, 16, f.inked({140, 186, 204}));
  for (double x : {-66.0, 66.0}) {
    f.canvas.ellipse(f.at(x, 18), 24, 24, f.paint(dark));
    f.canvas.ellipse(f.at(x, 18), 10, 10, f.paint(metal));
  }
}

FIGURE(portal) {
  f.shadow(90);
  Point middle = f.at(0, 100);
  Color light = f.index == 1 ? Color{255, 206, 120} : Color{126, 190, 255};
  f.canvas.ellipse(middle, 64, 92, f.paint(mix(Palette::night, light, 0.25)));
  for (int i = 0; i < 4; ++i) {
    double part = std::fmod(f.progress + i / 4.0, 1);
    f.canvas.ring(middle, 62 * (1 - part), 90 * (1 - part), 3 + 3 * part, f.paint(light, 0.25 + 0.6 * part));
  }
  f.canvas.ring(middle, 74, 102, 12, f.inked(metal));
  f.canvas.glow(middle, 110, 130, f.paint(light, 0.3));
}

FIGURE(door) {
  for (int side : {-1, 1}) f.canvas.box({f.feet.x + side * 46 - 8, f.feet.y, 16, 170}, 6, f.inked(metal));
  double power = f.index == 1 ? 1 - f.progress : 1;
  for (int i = 0; i < 4 && power > 0; ++i)
    f.canvas.line(f.at(-40, 28 + 36 * i), f.at(40, 28 + 36 * i), 5, f.paint({120, 220, 255}, power));
}

FIGURE(lighthouse) {
  constexpr double untilGround = 2.2 / 2.6;
  double fallen = f.index == 1 ? std::pow(std::min(1.0, f.progress / untilGround), 3) * M_PI / 2 : 0;
  Point up{std::sin(fallen), std::cos(fallen)}, foot = f.at(0, 20);
  f.shadow(90);
  f.canvas.line(foot, foot + up * 300, 62, f.inked({222, 216, 206}));
  for (double y : {70.0, 170.0})
    f.canvas.line(foot + up * y, foot + up * (y + 20), 60, f.paint(Palette::red));
  f.canvas.ellipse(foot + up * 330, 30, 30, f.inked(dark));
  f.canvas.glow(foot + up * 330, 70, 70, f.paint({255, 236, 160}, 0.8));
}

FIGURE(bump) {
  double light = f.index == 1 ? f.progress : 0;
  for (int i = 0; i < 10; ++i)
    f.canvas.box(
        {f.size.w * i / 10 + 3, 8, f.size.w / 10 - 6, 44}, 6,
        f.paint(i % 2 ? mix({180, 150, 70}, {255, 236, 120}, light) : mix(dark, {255, 214, 90}, light),
                0.85));
}
}  // namespace
