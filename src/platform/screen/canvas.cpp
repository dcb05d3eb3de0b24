#include "platform/screen/canvas.h"

#include <algorithm>
#include <cmath>

void Canvas::setTransform(const Transform& toPixels) {
  toPixels_ = toPixels;
  toShape_ = toPixels.inverse();
  scale_ = std::sqrt(std::abs(toPixels.a * toPixels.d - toPixels.b * toPixels.c));
}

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

inline void Canvas::blend(uint32_t& pixel, int r, int g, int b, int alpha) {
  if (alpha <= 0) return;
  if (alpha >= 255) {
    pixel = 0xff000000 | static_cast<uint32_t>(r << 16 | g << 8 | b);
    return;
  }
  int rest = 255 - alpha;
  auto mix = [&](int shift, int value) {
    int old = pixel >> shift & 0xff;
    return static_cast<uint32_t>((value * alpha + old * rest + 127) / 255) << shift;
  };
  pixel = mix(24, 255) | mix(16, r) | mix(8, g) | mix(0, b);
}

/// Calls the work with each pixel that the box may cover and the pixel's centre in the shapes' space.
template <class Work>
void Canvas::eachPixel(Rect bounds, Work work) {
  if (scale_ == 0 || !touch(bounds)) return;
  Rect area = common(boundsOf(bounds, toPixels_), {0, 0, double(picture_.width), double(picture_.height)});
  int left = static_cast<int>(area.x),
      right = std::min(picture_.width, static_cast<int>(std::ceil(area.x + area.w)));
  int first = static_cast<int>(area.y),
      end = std::min(picture_.height, static_cast<int>(std::ceil(area.y + area.h)));
  for (int y = first; y < end; ++y) {
    Point at = toShape_.apply({left + 0.5, y + 0.5});
    uint32_t* pixel = &picture_.pixels[static_cast<size_t>(y) * picture_.width + left];
    for (int x = left; x < right; ++x, ++pixel) {
      work(*pixel, at);
      at.x += toShape_.a;
      at.y += toShape_.b;
    }
  }
}

/// Fills where the distance to the shape's edge is negative; half a pixel around the edge is smoothed.
template <class Distance>
void Canvas::shape(Rect bounds, const Paint& paint, Distance distance) {
  double opacity = std::clamp(paint.opacity, 0.0, 1.0) * 255;
  bool plain = paint.top == paint.bottom;
  const double rim = paint.rim;
  eachPixel({bounds.x - rim, bounds.y - rim, bounds.w + 2 * rim, bounds.h + 2 * rim}, [&](uint32_t& pixel,
                                                                                          Point at) {
    const double inside = 0.5 - distance(at) * scale_, withRim = inside + rim * scale_;
    if (withRim <= 0) return;
    const int alpha = static_cast<int>(std::min(withRim, 1.0) * opacity);
    if (plain && rim == 0) return blend(pixel, paint.top.r, paint.top.g, paint.top.b, alpha);
    const double t = std::clamp((bounds.y + bounds.h - at.y) / bounds.h, 0.0, 1.0);
    const double light = rim > 0 ? 0.3 + 0.7 * std::clamp(inside, 0.0, 1.0) : 1;
    auto channel = [&](int top, int bottom) { return static_cast<int>((top + (bottom - top) * t) * light); };
    blend(pixel, channel(paint.top.r, paint.bottom.r), channel(paint.top.g, paint.bottom.g),
          channel(paint.top.b, paint.bottom.b), alpha);
  });
}

namespace {
double length(double x, double y) { return std::sqrt(x * x + y * y); }

/// How far a point lies outside a box with round corners.
auto boxDistance(Rect box, double radius) {
  double halfW = box.w / 2, halfH = box.h / 2;
  radius = std::min({radius, halfW, halfH});
  return [=, centre = Point{box.x + halfW, box.y + halfH}](Point p) {
    double x = std::abs(p.x - centre.x) - halfW + radius, y = std::abs(p.y - centre.y) - halfH + radius;
    return (x > 0 && y > 0 ? length(x, y) : std::max(x, y)) - radius;
  };
}

/// Exact for a circle and close enough for an ellipse.
auto ellipseDistance(Point centre, double radiusX, double radiusY) {
  return [=](Point p) {
    double x = (p.x - centre.x) / radiusX, y = (p.y - centre.y) / radiusY;
    double from = length(x, y), slope = length(x / radiusX, y / radiusY);
    return slope > 0 ? from * (from - 1) / slope : -std::min(radiusX, radiusY);
  };
}

Rect around(Point centre, double radiusX, double radiusY) {
  return {centre.x - radiusX, centre.y - radiusY, 2 * radiusX, 2 * radiusY};
}
}  // namespace

void Canvas::box(Rect box, double radius, const Paint& paint) {
  if (box.w <= 0 || box.h <= 0) return;
  if (radius == 0 && paint.rim == 0 && toPixels_.b == 0 && toPixels_.c == 0)
    return shape(box, paint, [](Point) { return -1e9; });
  shape(box, paint, boxDistance(box, radius));
}

void Canvas::boxOutline(Rect box, double radius, double width, const Paint& paint) {
  shape(box, paint, [=, edge = boxDistance(box, radius)](Point p) {
    double d = edge(p);
    return std::max(d, -d - width);
  });
}

void Canvas::ellipse(Point centre, double radiusX, double radiusY, const Paint& paint) {
  if (radiusX <= 0 || radiusY <= 0) return;
  shape(around(centre, radiusX, radiusY), paint, ellipseDistance(centre, radiusX, radiusY));
}

void Canvas::ring(Point centre, double radiusX, double radiusY, double width, const Paint& paint) {
  if (radiusX <= 0 || radiusY <= 0) return;
  shape(around(centre, radiusX, radiusY), paint,
        [=, edge = ellipseDistance(centre, radiusX, radiusY)](Point p) {
          double d = edge(p);
          return std::max(d, -d - width);
        });
}

void Canvas::taper(Point from, Point to, double fromWidth, double toWidth, const Paint& paint) {
  Point way = to - from;
  const double width = std::max(fromWidth, toWidth);
  if (width <= 0) return;
  double square = way.x * way.x + way.y * way.y, half = width / 2;
  Rect bounds{std::min(from.x, to.x) - half, std::min(from.y, to.y) - half, std::abs(way.x) + width,
              std::abs(way.y) + width};
  shape(bounds, paint, [=](Point p) {
    Point off = p - from;
    double t = square > 0 ? std::clamp((off.x * way.x + off.y * way.y) / square, 0.0, 1.0) : 0;
    return length(off.x - way.x * t, off.y - way.y * t) - (fromWidth + (toWidth - fromWidth) * t) / 2;
  });
}

void Canvas::polygon(std::span<const Point> corners, const Paint& paint) {
  Point low = corners[0], high = corners[0];
  double area = 0;
  for (size_t i = 0; i < corners.size(); ++i) {
    Point a = corners[i], b = corners[(i + 1) % corners.size()];
    low = {std::min(low.x, a.x), std::min(low.y, a.y)};
    high = {std::max(high.x, a.x), std::max(high.y, a.y)};
    area += a.x * b.y - b.x * a.y;
  }
  double side = area < 0 ? -1 : 1;
  shape({low.x, low.y, high.x - low.x, high.y - low.y}, paint, [=](Point p) {
    double farthest = -1e9;
    for (size_t i = 0; i < corners.size(); ++i) {
      Point a = corners[i], way = corners[(i + 1) % corners.size()] - a;
      double along = length(way.x, way.y);
      if (along > 0)
        farthest = std::max(farthest, side * ((p.x - a.x) * way.y - (p.y - a.y) * way.x) / along);
    }
    return farthest;
  });
}

void Canvas::glow(Point centre, double radiusX, double radiusY, const Paint& paint) {
  if (radiusX <= 0 || radiusY <= 0) return;
  eachPixel(around(centre, radiusX, radiusY), [&](uint32_t& pixel, Point at) {
    double x = (at.x - centre.x) / radiusX, y = (at.y - centre.y) / radiusY;
    double strength = 1 - x * x - y * y;
    if (strength > 0)
      blend(pixel, paint.top.r, paint.top.g, paint.top.b,
            static_cast<int>(strength * strength * std::clamp(paint.opacity, 0.0, 1.0) * 255));
  });
}

void Canvas::bitmap(const Bitmap& from, Rect part, Rect box, const Paint& paint) {
  if (from.width <= 0 || from.height <= 0 || box.w <= 0 || box.h <= 0) return;
  double stepX = part.w / box.w, stepY = part.h / box.h;
  const Color tint = paint.top;
  int strength = static_cast<int>(std::clamp(paint.opacity, 0.0, 1.0) * 255);
  auto texel = [&](int x, int y) {
    x = std::clamp(x, 0, from.width - 1);
    y = std::clamp(y, 0, from.height - 1);
    return from.pixels[static_cast<size_t>(y) * from.width + x];
  };
  eachPixel(box, [&](uint32_t& pixel, Point at) {
    if (at.x < box.x || at.y < box.y || at.x > box.x + box.w || at.y > box.y + box.h) return;
    double x = part.x + (at.x - box.x) * stepX - 0.5, y = part.y + (box.y + box.h - at.y) * stepY - 0.5;
    int left = static_cast<int>(std::floor(x)), top = static_cast<int>(std::floor(y));
    auto right = static_cast<float>(x - left), down = static_cast<float>(y - top);
    const uint32_t four[] = {texel(left, top), texel(left + 1, top), texel(left, top + 1),
                             texel(left + 1, top + 1)};
    const float shares[] = {(1 - right) * (1 - down), right * (1 - down), (1 - right) * down, right * down};
    float alpha = 0, r = 0, g = 0, b = 0;
    for (int i = 0; i < 4; ++i) {
      float weight = shares[i] * static_cast<float>(four[i] >> 24);
      alpha += weight;
      r += weight * static_cast<float>(four[i] >> 16 & 0xff);
      g += weight * static_cast<float>(four[i] >> 8 & 0xff);
      b += weight * static_cast<float>(four[i] & 0xff);
    }
    if (alpha < 1) return;
    int red = static_cast<int>(r / alpha), green = static_cast<int>(g / alpha),
        blue = static_cast<int>(b / alpha);
    blend(pixel, red * tint.r / 255, green * tint.g / 255, blue * tint.b / 255,
          static_cast<int>(alpha + 0.5f) * strength / 255);
  });
}
