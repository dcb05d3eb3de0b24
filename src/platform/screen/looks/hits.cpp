// What a hit shows: digits, the badge of a critical one, and the mark on whoever is aimed at.
#include <cmath>

#include "platform/screen/lettering.h"
#include "platform/screen/posing.h"
#include "platform/screen/sketch.h"

namespace {
/// "red_7" is a red 7.
SKETCH(digit) {
  const Color color = s.name.starts_with("red")     ? Color{255, 84, 72}
                      : s.name.starts_with("blue")  ? Color{120, 200, 255}
                      : s.name.starts_with("baoji") ? Color{255, 150, 40}
                                                    : Color{255, 232, 110};
  constexpr double wider = 1.25;  // the font's digits are too slim to read as one number
  s.placed({s.at(0.5, 0).x * (1 - wider), 0}, 0, {wider, 1}, [&] {
    drawCaption(s.canvas, s.name.substr(s.name.size() - 1), s.box, s.box.h, Paint(color, Color{50, 24, 14}),
                s.box.h * 0.07);
  });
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
