// A picture in memory and what can be drawn on it: smooth shapes and bitmaps under any transform.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "platform/geometry.h"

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
};

class Canvas {
 public:
  /// Nothing is on it yet, not even black.
  Canvas(int width, int height) : picture_{width, height, std::vector<uint32_t>(size_t(width) * height)} {
    clip_ = {0, 0, double(width), double(height)};
  }
  const Bitmap& picture() const { return picture_; }

  /// Shapes are given in a space of their own: this one leads to pixels, rows counted downwards.
  void setTransform(const Transform& toPixels);
  const Transform& transform() const { return toPixels_; }
  /// Pixels per unit of the shapes' space.
  double scale() const { return scale_; }
  /// Only this part, in pixels, can be drawn on.
  void setClip(Rect pixels) { clip_ = pixels; }
  Rect clip() const { return clip_; }
  /// The pixels that a box covers, cut to the clip.
  Rect pixelsOf(Rect box) const;

  void box(Rect box, double radius, const Paint& paint);
  void boxOutline(Rect box, double radius, double width, const Paint& paint);
  void ellipse(Point centre, double radiusX, double radiusY, const Paint& paint);
  void ring(Point centre, double radiusX, double radiusY, double width, const Paint& paint);
  /// With round ends.
  void line(Point from, Point to, double width, const Paint& paint);
  /// The corners of a shape without dents, in either direction.
  void polygon(std::span<const Point> corners, const Paint& paint);
  /// Fades from the centre outwards.
  void glow(Point centre, double radiusX, double radiusY, const Paint& paint);
  /// A part of the bitmap (in its pixels, rows downwards) in a box.
  void bitmap(const Bitmap& bitmap, Rect part, Rect box, Color tint, double opacity, bool gray = false);

  /// Goes back to what was there before, but for the places that the stencil covers; inverted: only for
  /// those.
  void keepWhere(const Canvas& stencil, const Canvas& before, bool inverted);

 private:
  template <class Distance>
  void shape(Rect bounds, const Paint& paint, Distance distance);
  template <class Work>
  void eachPixel(Rect bounds, Work work);
  void blend(uint32_t& pixel, int r, int g, int b, int alpha);

  Bitmap picture_;
  Rect clip_;
  Transform toPixels_, toShape_;
  double scale_ = 1;
};
