// Points, sizes, colours and transforms. Lengths are in design units, x to the right, y up.
#pragma once

#include <cmath>

struct Point {
  double x = 0, y = 0;
  Point operator+(Point o) const { return {x + o.x, y + o.y}; }
  Point operator-(Point o) const { return {x - o.x, y - o.y}; }
  Point operator*(double f) const { return {x * f, y * f}; }
  bool operator==(const Point&) const = default;
};

struct Size {
  double w = 0, h = 0;
  bool operator==(const Size&) const = default;
};

struct Rect {
  double x = 0, y = 0, w = 0, h = 0;
  bool contains(Point p) const { return p.x >= x && p.x <= x + w && p.y >= y && p.y <= y + h; }
};

struct Color {
  int r = 255, g = 255, b = 255;
  bool operator==(const Color&) const = default;
};

/// Gives a value between two others: the first at t = 0, the second at 1.
inline double blend(double from, double to, double t) { return from + (to - from) * t; }
inline Point blend(Point from, Point to, double t) { return from + (to - from) * t; }
inline Color blend(Color from, Color to, double t) {
  auto channel = [t](int a, int b) { return static_cast<int>(std::lround(blend(a, b, t))); };
  return {channel(from.r, to.r), channel(from.g, to.g), channel(from.b, to.b)};
}

/// x' = a x + c y + tx, y' = b x + d y + ty
struct Transform {
  double a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0;
  Point apply(Point p) const { return {a * p.x + c * p.y + tx, b * p.x + d * p.y + ty}; }
  /// Gives the transform that applies the other one first, then this one.
  Transform after(const Transform& o) const {
    return {a * o.a + c * o.b, b * o.a + d * o.b,        a * o.c + c * o.d,
            b * o.c + d * o.d, a * o.tx + c * o.ty + tx, b * o.tx + d * o.ty + ty};
  }
  Transform inverse() const {
    double det = a * d - b * c;
    if (det == 0) return {0, 0, 0, 0, 0, 0};
    return {d / det, -b / det, -c / det, a / det, (c * ty - d * tx) / det, (b * tx - a * ty) / det};
  }
};
