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

/// The colours of a shape, which change evenly from its top to its bottom.
struct Paint {
  Paint(Color color, double opacity = 1) : top(color), bottom(color), opacity(opacity) {}
  Paint(Color top, Color bottom, double opacity = 1) : top(top), bottom(bottom), opacity(opacity) {}
  Color top, bottom;
  double opacity;
  double rim = 0;  // the width of a dark line around the shape
};

/// Gives the upright box around a box that was moved, scaled and turned.
Rect boundsOf(Rect box, const Transform& transform);
/// Gives what two boxes share: a box without width or height when that is nothing.
Rect common(Rect a, Rect b);

class Canvas {
 public:
  /// Makes a canvas without pixels, which only finds out which ones a drawing touches.
  Canvas() = default;
  /// Makes a canvas that is wholly transparent.
  Canvas(int width, int height) { clear(width, height); }
  /// Makes the canvas wholly transparent and gives it that size. It keeps its memory, as getting new memory
  /// takes longer than most drawings.
  void clear(int width, int height);
  /// Gives the drawn picture. Its colours are multiplied by their opacity.
  Bitmap& picture() { return picture_; }
  /// Gives the box, in whole pixels, around all that was drawn, also beyond the edges.
  Rect touched() const;
  /// Counts a box as drawn on. Tells whether any of it lies on the canvas.
  bool touch(Rect box);

  /// Sets how the space in which shapes are given becomes pixels, whose rows count downwards.
  void setTransform(const Transform& toPixels);
  const Transform& transform() const { return toPixels_; }
  /// Gives the pixels per unit of the shapes' space.
  double scale() const { return scale_; }
  /// Draws a box with round corners. Without a radius its edges are hard, so that such boxes can be laid side
  /// by side.
  void box(Rect box, double radius, const Paint& paint);
  void boxOutline(Rect box, double radius, double width, const Paint& paint);
  void ellipse(Point centre, double radiusX, double radiusY, const Paint& paint);
  void ring(Point centre, double radiusX, double radiusY, double width, const Paint& paint);
  /// Draws a line with round ends.
  void line(Point from, Point to, double width, const Paint& paint) { taper(from, to, width, width, paint); }
  /// Draws a line that changes its width: a limb, a horn, a streak.
  void taper(Point from, Point to, double fromWidth, double toWidth, const Paint& paint);
  /// Draws a shape without dents. Its corners may run in either direction.
  void polygon(std::span<const Point> corners, const Paint& paint);
  void polygon(std::initializer_list<Point> corners, const Paint& paint) {
    polygon(std::span(corners), paint);
  }
  /// Draws a light that fades from the centre outwards.
  void glow(Point centre, double radiusX, double radiusY, const Paint& paint);
  /// Draws a part of a bitmap (in its pixels, rows downwards) into a box.
  void bitmap(const Bitmap& bitmap, Rect part, Rect box, const Paint& tint = Color());

 private:
  template <class Distance>
  void shape(Rect bounds, const Paint& paint, Distance distance);
  template <class InkAt>
  void eachPixel(Rect bounds, InkAt inkAt);

  Bitmap picture_;
  Point low_{1e8, 1e8}, high_{-1e8, -1e8};  // of what was touched
  Transform toPixels_, toShape_;
  double scale_ = 1;
};
