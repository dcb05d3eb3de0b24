// A picture in memory and what can be drawn on it: smooth shapes and bitmaps under any transform.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "platform/ui/units.h"

/// Colours and opacity of a picture's pixels, 0xAARRGGBB, the top row first.
struct Bitmap {
  int width = 0, height = 0;
  std::vector<uint32_t> pixels;
};

/// Changes evenly from the shape's top to its bottom.
struct Paint {
  Paint(Color color, double opacity = 1) : top(color), bottom(color), opacity(opacity) {}
  Paint(Color top, Color bottom, double opacity = 1) : top(top), bottom(bottom), opacity(opacity) {}
  Color top, bottom;
  double opacity;
  double rim = 0;  // the width of a dark line around the shape
};

/// The upright box around a box that was moved, scaled and turned.
Rect boundsOf(Rect box, const Transform& transform);
/// What two boxes share; without width or height when that is nothing.
Rect common(Rect a, Rect b);

class Canvas {
 public:
  /// Has no pixels: it only finds out which ones a drawing touches.
  Canvas() = default;
  /// Nothing is on it yet, not even black.
  Canvas(int width, int height) : picture_{width, height, std::vector<uint32_t>(size_t(width) * height)} {}
  /// The drawn picture. Its colours are multiplied by their opacity.
  const Bitmap& picture() const& { return picture_; }
  Bitmap picture() && { return std::move(picture_); }
  /// Whole pixels around all that was drawn, also beyond the edges.
  Rect touched() const;
  /// Counts the box as drawn on. True when any of it lies on the canvas.
  bool touch(Rect box);

  /// Shapes are given in a space of their own: this one leads to pixels, rows counted downwards.
  void setTransform(const Transform& toPixels);
  const Transform& transform() const { return toPixels_; }
  /// Pixels per unit of the shapes' space.
  double scale() const { return scale_; }
  /// Without a radius its edges are hard, so that such boxes can be laid side by side.
  void box(Rect box, double radius, const Paint& paint);
  void boxOutline(Rect box, double radius, double width, const Paint& paint);
  void ellipse(Point centre, double radiusX, double radiusY, const Paint& paint);
  void ring(Point centre, double radiusX, double radiusY, double width, const Paint& paint);
  /// With round ends.
  void line(Point from, Point to, double width, const Paint& paint) { taper(from, to, width, width, paint); }
  /// A line that changes its width: a limb, a horn, a streak.
  void taper(Point from, Point to, double fromWidth, double toWidth, const Paint& paint);
  /// The corners of a shape without dents, in either direction.
  void polygon(std::span<const Point> corners, const Paint& paint);
  void polygon(std::initializer_list<Point> corners, const Paint& paint) {
    polygon(std::span(corners), paint);
  }
  /// Fades from the centre outwards.
  void glow(Point centre, double radiusX, double radiusY, const Paint& paint);
  /// A part of the bitmap (in its pixels, rows downwards) in a box.
  void bitmap(const Bitmap& bitmap, Rect part, Rect box, const Paint& tint = Color());

 private:
  template <class Distance>
  void shape(Rect bounds, const Paint& paint, Distance distance);
  template <class Work>
  void eachPixel(Rect bounds, Work work);
  void blend(uint32_t& pixel, int r, int g, int b, int alpha);

  Bitmap picture_;
  Point low_{1e8, 1e8}, high_{-1e8, -1e8};  // of what was touched
  Transform toPixels_, toShape_;
  double scale_ = 1;
};
