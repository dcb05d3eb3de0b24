/*
 * Draws smoothed shapes and scaled bitmaps into a picture of 32-bit pixels in memory. Most drawing
 * calls describe their shape by a function for the distance to its edge, negative inside; shape()
 * turns that into colour and opacity, and eachPixel() walks the pixels under the bounds, maps
 * their middles back to the shape's space and lays the ink four pixels at a time. glow() and
 * bitmap() give their ink straight to eachPixel(). The transform has to be set before drawing, as
 * it decides both the pixels and the smoothing.
 */
#include "platform/screen/canvas.h"

#include <algorithm>
#include <cmath>
#include <cstring>

void Canvas::clear(int width, int height) {
  picture_.width = width;
  picture_.height = height;
  picture_.pixels.assign(static_cast<size_t>(width) * height, 0);
}

void Canvas::setTransform(const Transform& toPixels) {
  toPixels_ = toPixels;
  toShape_ = toPixels.inverse();
  // The factor from lengths in the shape's space to pixels, whatever the turn or mirroring: a 2.4
  // with d -2.4 gives 2.4. For axes scaled differently it lies between the two, so the smoothing
  // is only approximate.
  scale_ = std::sqrt(std::abs(toPixels.a * toPixels.d - toPixels.b * toPixels.c));
}

// The upright box around the transformed one. Absolute values make turns and mirrorings work
// without sorting corners: turned by 90 degrees, 4 by 2 becomes 2 by 4.
Rect boundsOf(Rect box, const Transform& t) {
  const Point middle = t.apply({box.x + box.w / 2, box.y + box.h / 2});
  const double w = std::abs(t.a * box.w) + std::abs(t.c * box.h),
               h = std::abs(t.b * box.w) + std::abs(t.d * box.h);
  return {middle.x - w / 2, middle.y - h / 2, w, h};
}

Rect common(Rect a, Rect b) {
  const double x = std::max(a.x, b.x), y = std::max(a.y, b.y);
  return {x, y, std::max(0.0, std::min(a.x + a.w, b.x + b.w) - x),
          std::max(0.0, std::min(a.y + a.h, b.y + b.h) - y)};
}

// The touched area grows before clipping, so it also counts what lies off the picture; the result
// tells only whether anything can show on it.
bool Canvas::touch(Rect box) {
  const Rect pixels = boundsOf(box, toPixels_);
  low_ = {std::min(low_.x, pixels.x), std::min(low_.y, pixels.y)};
  high_ = {std::max(high_.x, pixels.x + pixels.w), std::max(high_.y, pixels.y + pixels.h)};
  const Rect on = common(pixels, {0, 0, double(picture_.width), double(picture_.height)});
  return on.w > 0 && on.h > 0;
}

Rect Canvas::touched() const {
  const double x = std::floor(std::max(low_.x, -1e8)), y = std::floor(std::max(low_.y, -1e8));
  return {x, y, std::ceil(std::min(high_.x, 1e8)) - x, std::ceil(std::min(high_.y, 1e8)) - y};
}

namespace {
/// The values of four neighbouring pixels, which are drawn at once.
using Four = float __attribute__((vector_size(16)));
using FourInts = int32_t __attribute__((vector_size(16)));

Four larger(Four a, Four b) { return a > b ? a : b; }
Four smaller(Four a, Four b) { return a < b ? a : b; }
/// Limits values to 0 and 1.
Four share(Four value) { return smaller(larger(value, Four{}), Four{} + 1); }
Four length(Four x, Four y) {
  Four square = x * x + y * y;
  for (int i = 0; i < 4; ++i) square[i] = std::sqrt(square[i]);
  return square;
}

/// The middles of four pixels in the shapes' space.
struct Places {
  Four x, y;
};
/// What is laid over four pixels: channels and opacity from 0 to 255.
struct Ink {
  Four r, g, b, alpha;
};

// Opacity loses its fraction first, so ink below 1 changes nothing. Alpha moves towards 255 as the
// colours move towards the ink: a channel of 200 with opacity 127 leaves 100 and alpha 127 on an
// empty pixel, so colours end up multiplied by their opacity.
void lay(const Ink& ink, uint32_t* pixels) {
  FourInts below;
  // The shape may begin at any pixel, so the address needn't be aligned for a vector of 16 bytes;
  // copying doesn't require it.
  std::memcpy(&below, pixels, sizeof below);
  const Four cover =
      __builtin_convertvector(__builtin_convertvector(ink.alpha, FourInts), Four) * (1.0f / 255);
  auto mix = [&](int shift, Four value) {
    // The integers are signed, and the mask removes the sign bits that come in when alpha is
    // shifted down.
    const Four old = __builtin_convertvector(below >> shift & 0xff, Four);
    return __builtin_convertvector(old + (value - old) * cover + 0.5f, FourInts) << shift;
  };
  below = mix(24, Four{} + 255) | mix(16, ink.r) | mix(8, ink.g) | mix(0, ink.b);
  std::memcpy(pixels, &below, sizeof below);
}
}  // namespace

/// Lays the ink that `inkAt` gives for their places over all pixels that the box may cover.
template <class InkAt>
void Canvas::eachPixel(Rect bounds, InkAt inkAt) {
  if (scale_ == 0 || !touch(bounds)) return;
  Rect area = common(boundsOf(bounds, toPixels_), {0, 0, double(picture_.width), double(picture_.height)});
  int left = static_cast<int>(area.x),
      right = std::min(picture_.width, static_cast<int>(std::ceil(area.x + area.w)));
  int first = static_cast<int>(area.y),
      end = std::min(picture_.height, static_cast<int>(std::ceil(area.y + area.h)));
  // How far the place moves in the shape's space for one pixel to the right. Each row starts from
  // a newly mapped point, so rounding errors don't pile up down the picture.
  const auto stepX = float(toShape_.a), stepY = float(toShape_.b);
  for (int y = first; y < end; ++y) {
    const Point start = toShape_.apply({left + 0.5, y + 0.5});
    const auto startX = float(start.x), startY = float(start.y);
    uint32_t* pixel = &picture_.pixels[static_cast<size_t>(y) * picture_.width + left];
    Four along{0, 1, 2, 3};
    for (int rest = right - left; rest > 0; rest -= 4, pixel += 4, along += 4) {
      const Ink ink = inkAt(Places{startX + along * stepX, startY + along * stepY});
      const FourInts seen = ink.alpha >= 1;
      if (!(seen[0] | seen[1] | seen[2] | seen[3])) continue;
      if (rest >= 4) {
        lay(ink, pixel);
      } else {
        // The last one to three pixels are laid in a copy, as writing four would spill into the
        // next row or past the picture's end. A row of 10 goes as 4, 4 and 2.
        uint32_t last[4] = {};
        std::copy_n(pixel, rest, last);
        lay(ink, last);
        std::copy_n(last, rest, pixel);
      }
    }
  }
}

/// Fills where the distance to the shape's edge is negative; half a pixel around the edge is smoothed.
template <class Distance>
void Canvas::shape(Rect bounds, const Paint& paint, Distance distance) {
  const double rim = paint.rim;
  const Rect box{bounds.x - rim, bounds.y - rim, bounds.w + 2 * rim, bounds.h + 2 * rim};
  const auto r = float(paint.top.r), g = float(paint.top.g), b = float(paint.top.b),
             opacity = float(std::clamp(paint.opacity, 0.0, 1.0) * 255), scale = float(scale_);
  // One colour without a rim needs no shading. Distance times scale is in pixels: on the edge the
  // cover is 0.5, half a pixel further in it is 1, half a pixel out 0.
  if (rim == 0 && paint.top == paint.bottom)
    return eachPixel(box, [=](Places at) {
      return Ink{Four{} + r, Four{} + g, Four{} + b, share(0.5f - distance(at) * scale) * opacity};
    });
  const auto toR = float(paint.bottom.r - paint.top.r), toG = float(paint.bottom.g - paint.top.g),
             toB = float(paint.bottom.b - paint.top.b);
  // The top colour belongs to the highest y. The rim lies outside the edge, darkened to 0.3;
  // without one the light stays 1. A rim of 2 units at scale 2 keeps full opacity up to 3.5 pixels
  // out and ends at 4.5.
  const auto high = float(bounds.y + bounds.h), part = float(1 / bounds.h), rimPixels = float(rim * scale_),
             dark = rim > 0 ? 0.3f : 1;
  eachPixel(box, [=](Places at) {
    const Four inside = 0.5f - distance(at) * scale, down = share((high - at.y) * part),
               light = dark + (1 - dark) * share(inside);
    return Ink{(r + toR * down) * light, (g + toG * down) * light, (b + toB * down) * light,
               share(inside + rimPixels) * opacity};
  });
}

namespace {
/// How far a point lies outside a box with round corners.
auto boxDistance(Rect box, double radius) {
  const double halfW = box.w / 2, halfH = box.h / 2;
  radius = std::min({radius, halfW, halfH});
  return [x = float(box.x + halfW), y = float(box.y + halfH), w = float(halfW - radius),
          h = float(halfH - radius), radius = float(radius)](Places at) {
    // All four quarters are folded onto one and measured from the core, the box less its radius.
    // For 20 by 10 with radius 2, the core's halves are 8 and 3, and a point 10 right of the
    // centre gives 2 - 2 = 0, the edge.
    const Four right = larger(at.x - x, x - at.x) - w, up = larger(at.y - y, y - at.y) - h;
    return length(larger(right, Four{}), larger(up, Four{})) + smaller(larger(right, up), Four{}) - radius;
  };
}

/// Exact for a circle and close enough for an ellipse.
auto ellipseDistance(Point centre, double radiusX, double radiusY) {
  return [x = float(centre.x), y = float(centre.y), partX = float(1 / radiusX), partY = float(1 / radiusY),
          deepest = float(-std::min(radiusX, radiusY))](Places at) {
    const Four right = (at.x - x) * partX, up = (at.y - y) * partY;
    const Four from = length(right, up), slope = length(right * partX, up * partY);
    // Dividing by the slope turns the relative distance into units; for a circle it comes to the
    // distance from the centre minus the radius. In the very centre the slope is 0, so the smaller
    // radius is used.
    return slope > 0 ? from * (from - 1) / slope : Four{} + deepest;
  };
}

/// What lies within a width from the edge, on the inside.
template <class Distance>
auto outline(double width, Distance distance) {
  return [width = float(width), distance](Places at) {
    const Four from = distance(at);
    // With width 3, a place 1 inside the edge gives -1 and is drawn; one 4 inside gives 1 and is
    // left out.
    return larger(from, -from - width);
  };
}

Rect around(Point centre, double radiusX, double radiusY) {
  return {centre.x - radiusX, centre.y - radiusY, 2 * radiusX, 2 * radiusY};
}
}  // namespace

void Canvas::box(Rect box, double radius, const Paint& paint) {
  if (box.w <= 0 || box.h <= 0) return;
  // A plain box that isn't turned fills each pixel it touches whole, without smoothing, so two
  // boxes that meet in the middle of a pixel show no gap.
  if (radius == 0 && paint.rim == 0 && toPixels_.b == 0 && toPixels_.c == 0)
    return shape(box, paint, [](Places) { return Four{} - 1e9f; });
  shape(box, paint, boxDistance(box, radius));
}

void Canvas::boxOutline(Rect box, double radius, double width, const Paint& paint) {
  shape(box, paint, outline(width, boxDistance(box, radius)));
}

void Canvas::ellipse(Point centre, double radiusX, double radiusY, const Paint& paint) {
  if (radiusX <= 0 || radiusY <= 0) return;
  shape(around(centre, radiusX, radiusY), paint, ellipseDistance(centre, radiusX, radiusY));
}

void Canvas::ring(Point centre, double radiusX, double radiusY, double width, const Paint& paint) {
  if (radiusX <= 0 || radiusY <= 0) return;
  shape(around(centre, radiusX, radiusY), paint, outline(width, ellipseDistance(centre, radiusX, radiusY)));
}

void Canvas::taper(Point from, Point to, double fromWidth, double toWidth, const Paint& paint) {
  const Point way = to - from;
  const double width = std::max(fromWidth, toWidth);
  if (width <= 0) return;
  const double square = way.x * way.x + way.y * way.y, half = width / 2;
  const Rect bounds{std::min(from.x, to.x) - half, std::min(from.y, to.y) - half, std::abs(way.x) + width,
                    std::abs(way.y) + width};
  shape(bounds, paint,
        [x = float(from.x), y = float(from.y), wayX = float(way.x), wayY = float(way.y),
         part = float(square > 0 ? 1 / square : 0), half = float(fromWidth / 2),
         change = float((toWidth - fromWidth) / 2)](Places at) {
          // The nearest point of the middle line sets the width: from 4 to 2, half the width is
          // 1.5 midway. If both ends coincide, part is 0 and a circle of fromWidth remains.
          const Four right = at.x - x, up = at.y - y, along = share((right * wayX + up * wayY) * part);
          return length(right - wayX * along, up - wayY * along) - (half + change * along);
        });
}

// Needs at least one corner and a convex outline, since a place is inside only if it lies behind
// every side. The sign of the area tells which way round the corners go, so the sides' directions
// point outwards for either order.
void Canvas::polygon(std::span<const Point> corners, const Paint& paint) {
  Point low = corners[0], high = corners[0];
  double area = 0;
  for (size_t i = 0; i < corners.size(); ++i) {
    Point a = corners[i], b = corners[(i + 1) % corners.size()];
    low = {std::min(low.x, a.x), std::min(low.y, a.y)};
    high = {std::max(high.x, a.x), std::max(high.y, a.y)};
    area += a.x * b.y - b.x * a.y;
  }
  struct Side {
    float x, y, from;  // the direction out of the shape, and how far in it the side lies
  };
  std::vector<Side> sides;
  for (size_t i = 0; i < corners.size(); ++i) {
    const Point a = corners[i], way = corners[(i + 1) % corners.size()] - a;
    const double length = std::copysign(std::hypot(way.x, way.y), area);
    // A repeated corner gives no direction, and its length of 0 would be divided by below.
    if (length == 0) continue;
    const Point out = Point{way.y, -way.x} * (1 / length);
    sides.push_back({float(out.x), float(out.y), float(out.x * a.x + out.y * a.y)});
  }
  shape({low.x, low.y, high.x - low.x, high.y - low.y}, paint, [&](Places at) {
    Four farthest = Four{} - 1e9f;
    for (const Side& side : sides) farthest = larger(farthest, at.x * side.x + at.y * side.y - side.from);
    return farthest;
  });
}

void Canvas::glow(Point centre, double radiusX, double radiusY, const Paint& paint) {
  if (radiusX <= 0 || radiusY <= 0) return;
  eachPixel(around(centre, radiusX, radiusY),
            [x = float(centre.x), y = float(centre.y), partX = float(1 / radiusX), partY = float(1 / radiusY),
             r = float(paint.top.r), g = float(paint.top.g), b = float(paint.top.b),
             opacity = float(std::clamp(paint.opacity, 0.0, 1.0) * 255)](Places at) {
              // Fades from 1 in the centre to 0 at the edge; halfway out it is 0.75, squared about
              // 0.56. The squaring lets the rim run out softly.
              const Four right = (at.x - x) * partX, up = (at.y - y) * partY,
                         strength = share(1 - right * right - up * up);
              return Ink{Four{} + r, Four{} + g, Four{} + b, strength * strength * opacity};
            });
}

void Canvas::bitmap(const Bitmap& from, Rect part, Rect box, const Paint& paint) {
  if (from.width <= 0 || from.height <= 0 || box.w <= 0 || box.h <= 0) return;
  double stepX = part.w / box.w, stepY = part.h / box.h;
  const Color tint = paint.top;
  int strength = static_cast<int>(std::clamp(paint.opacity, 0.0, 1.0) * 255);
  // What lies beside the part doesn't show at its edges.
  auto within = [](double at, int size) { return std::clamp(static_cast<int>(at), 0, size - 1); };
  // A part that starts at 10 and is 5 wide uses the texels 10 to 14.
  const int firstX = within(part.x, from.width), lastX = within(std::ceil(part.x + part.w) - 1, from.width),
            firstY = within(part.y, from.height), lastY = within(std::ceil(part.y + part.h) - 1, from.height);
  auto texel = [&](int x, int y) {
    x = std::clamp(x, firstX, lastX);
    y = std::clamp(y, firstY, lastY);
    return from.pixels[static_cast<size_t>(y) * from.width + x];
  };
  eachPixel(box, [&](Places places) {
    Ink ink{};
    for (int i = 0; i < 4; ++i) {
      const Point at{places.x[i], places.y[i]};
      if (at.x < box.x || at.y < box.y || at.x > box.x + box.w || at.y > box.y + box.h) continue;
      // Bitmap rows count downwards while y in the box goes up. Half a texel is taken off because
      // whole numbers stand for the texels' middles in the mixing below.
      double x = part.x + (at.x - box.x) * stepX - 0.5, y = part.y + (box.y + box.h - at.y) * stepY - 0.5;
      int left = static_cast<int>(std::floor(x)), top = static_cast<int>(std::floor(y));
      auto right = static_cast<float>(x - left), down = static_cast<float>(y - top);
      const uint32_t four[] = {texel(left, top), texel(left + 1, top), texel(left, top + 1),
                               texel(left + 1, top + 1)};
      const float shares[] = {(1 - right) * (1 - down), right * (1 - down), (1 - right) * down, right * down};
      float alpha = 0, r = 0, g = 0, b = 0;
      for (int j = 0; j < 4; ++j) {
        // Weighting by opacity keeps the hidden colour of clear texels out of the edges: half
        // opaque red and half clear gives pure red with opacity 127.5.
        float weight = shares[j] * static_cast<float>(four[j] >> 24);
        alpha += weight;
        r += weight * static_cast<float>(four[j] >> 16 & 0xff);
        g += weight * static_cast<float>(four[j] >> 8 & 0xff);
        b += weight * static_cast<float>(four[j] & 0xff);
      }
      if (alpha < 1) continue;
      ink.r[i] = r / alpha * tint.r / 255;
      ink.g[i] = g / alpha * tint.g / 255;
      ink.b[i] = b / alpha * tint.b / 255;
      // The added half makes lay() round instead of cut: at full strength 127.5 counts as 128.
      ink.alpha[i] = (alpha + 0.5f) * strength / 255;
    }
    return ink;
  });
}
