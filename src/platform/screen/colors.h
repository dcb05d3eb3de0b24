// The calm colours of everything that has no picture.
#pragma once

#include <cmath>
#include <string_view>

#include "core/value.h"
#include "platform/ui/units.h"

inline Color mix(Color a, Color b, double t) {
  auto channel = [t](int x, int y) { return static_cast<int>(std::lround(x + (y - x) * t)); };
  return {channel(a.r, b.r), channel(a.g, b.g), channel(a.b, b.b)};
}
inline Color lighter(Color c, double t) { return mix(c, {255, 255, 255}, t); }
inline Color darker(Color c, double t) { return mix(c, {0, 0, 0}, t); }
inline Color tinted(Color c, Color tint) {
  return {c.r * tint.r / 255, c.g * tint.g / 255, c.b * tint.b / 255};
}

/// Gives a name a colour of its own, always the same. Strength goes from 0 (gray) to 1, brightness from 0 to
/// 1.
inline Color colorOf(std::string_view name, double strength, double brightness) {
  double hue = static_cast<double>(hashText(name) % 360) / 60;
  auto channel = [&](double shift) {
    double k = std::fmod(hue + shift, 6);
    double part = 1 - strength * std::fmax(0, std::fmin(std::fmin(k, 4 - k), 1));
    return static_cast<int>(255 * brightness * part);
  };
  return {channel(5), channel(3), channel(1)};
}

namespace Palette {
constexpr Color night{24, 29, 40}, panelTop{50, 59, 79}, panelBottom{36, 43, 59}, panelEdge{94, 109, 138};
constexpr Color buttonTop{84, 124, 178}, buttonBottom{54, 86, 134};
constexpr Color amber{240, 188, 92}, red{206, 84, 78}, green{112, 176, 104}, blue{92, 148, 212};
constexpr Color white{255, 255, 255}, black{0, 0, 0};
}  // namespace Palette
