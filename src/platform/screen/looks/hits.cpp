// What a hit shows: digits, the badge of a critical one, and the mark on whoever is aimed at.
#include <cmath>

#include "platform/screen/lettering.h"
#include "platform/screen/posing.h"
#include "platform/screen/sketch.h"

namespace {
/// "red_7" is a red 7. Red ones, the soldier's own wounds, are the largest and have a white edge.
SKETCH(digit) {
  const bool isWound = s.name.starts_with("red");
  const Color color = isWound                       ? Color{230, 14, 40}
                      : s.name.starts_with("baoji") ? Color{255, 170, 50}
                      : s.name.starts_with("blue")  ? Color{140, 210, 255}
                                                    : Color{255, 240, 150};
  const Color edge = isWound ? Palette::white : Color{50, 24, 14};
  const double height = s.box.h * (isWound ? 1 : 0.72);
  const double wider = isWound ? 1.15 : 1.55;  // the font's digits are too slim to read as one number
  s.placed({s.at(0.5, 0).x * (1 - wider), 0}, 0, {wider, 1}, [&] {
    for (auto [rim, width] : {std::pair{edge, 0.085}, {color, 0.03}})
      drawCaption(s.canvas, s.name.substr(s.name.size() - 1), s.box, height, Paint(color, rim),
                  height * width);
  });
}

/// Stands before the gold that was picked up.
SKETCH(small_coin) {
  s.disc(s.at(0.55, 0.5), s.length(0.36), s.inked({240, 190, 70}));
  s.canvas.line(s.at(0.55, 0.36), s.at(0.55, 0.64), 2.5, s.paint({178, 118, 30}));
}

/// On the ground around a soldier.
SKETCH(side_ring) {
  const Color light = s.name.ends_with("own") ? Color{90, 255, 150} : Color{255, 40, 80};
  const double w = s.box.w * 0.46, h = s.box.h * 0.44;
  s.canvas.ellipse(s.at(0.5, 0.5), w, h, s.paint(light, 0.2));
  s.canvas.ring(s.at(0.5, 0.5), w, h, 7, s.paint(darker(light, 0.8), 0.5));
  s.canvas.ring(s.at(0.5, 0.5), w, h, 4, s.paint(light));
}

/// Under the life of a boss or an opponent.
SKETCH(boss_frame) {
  s.canvas.box(s.box, 9, s.paint({34, 10, 18}, 0.88));
  s.canvas.boxOutline(s.box, 9, 3, s.paint({240, 44, 80}));
}

SKETCH(badge) {
  for (int i = 0; i < 7; ++i) {
    const Point way{std::cos(i * M_PI / 7) * s.box.w * 0.44, std::sin(i * M_PI / 7) * s.box.h * 0.44};
    s.canvas.line(s.at(0.5, 0.5) - way, s.at(0.5, 0.5) + way, s.length(0.16), s.paint({200, 52, 40}, 0.55));
  }
}

/// A band across the screen, for words to stand on.
SKETCH(banner) {
  const Color color = namedColor(s.name, Palette::red);
  s.canvas.box(s.box, 0, s.paint(darker(color, 0.65), 0.72));
  for (double y : {0.0, 0.96})
    s.canvas.box({s.box.x, s.at(0, y).y, s.box.w, s.box.h * 0.04}, 0, s.paint(color, 0.9));
}

/// Red that thickens towards the edges.
SKETCH(vignette) {
  for (int ring = 1; ring <= 12; ++ring)
    s.canvas.boxOutline(s.box, 0, s.length(0.04) * ring, s.paint({220, 20, 20}, 0.05));
}

/// Blood on the screen.
FIGURE(ani_effect_ef007) {
  const Color blood{150, 14, 14};
  f.canvas.ellipse(f.at(0, 0), 30, 24, f.paint(blood, 0.4));
  for (int i = 0; i < 9; ++i) {
    const double angle = i * 2.4, away = 30 + i * 37 % 28, size = 9 - i * 0.7;
    f.canvas.ellipse(f.at(std::cos(angle) * away, std::sin(angle) * away), size, size, f.paint(blood, 0.45));
  }
}

SKETCH(crosshair) {
  const Color red{255, 70, 60};
  for (double x : {-1, 1})
    for (double y : {-1, 1}) {
      const Point corner = s.at(0.5 + 0.42 * x, 0.5 + 0.42 * y);
      s.canvas.line(corner, corner - Point{s.length(0.2) * x, 0}, s.length(0.05), s.paint(red, 0.9));
      s.canvas.line(corner, corner - Point{0, s.length(0.2) * y}, s.length(0.05), s.paint(red, 0.9));
    }
}
}  // namespace
