// Lays one row of pixels over another. SDL's software renderer does this pixel by pixel, which is most of a
// battle's frame; here four go at once.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstring>

#include "platform/ui/units.h"

class Overlay {
 public:
  /// Sets what the upper row is multiplied by. Channels and opacity go from 0 to 255.
  Overlay(Color tint, int opacity)
      : blueRed_(Halves(Pixels{} + (factor(tint.b) | factor(tint.r) << 16))),
        greenAlpha_(Halves(Pixels{} + (factor(tint.g) | factor(opacity) << 16))) {}

  /// Lays a row of pixels over another, both 0xAARRGGBB; what lies below counts as opaque.
  void operator()(const uint32_t* above, uint32_t* below, int count) const {
    for (; count >= 4; count -= 4, above += 4, below += 4) {
      Pixels top, ground;
      std::memcpy(&top, above, sizeof top);
      std::memcpy(&ground, below, sizeof ground);
      ground = blended(top, ground);
      std::memcpy(below, &ground, sizeof ground);
    }
    for (int i = 0; i < count; ++i) below[i] = blended(Pixels{above[i]}, Pixels{below[i]})[0];
  }

  struct Picture {
    const uint32_t* pixels;
    int width, height, stride;
  };
  /// Lays a row of a stretched or turned picture over another: it runs through the picture from a point on,
  /// by a step for each pixel.
  void operator()(const Picture& above, Point from, Point step, uint32_t* below, int count) const {
    double first = 0, end = count;
    auto keepWithin = [&](double start, double by, int length) {
      if (by == 0) by = 1e-12;
      const double low = -start / by, high = (length - start) / by;
      first = std::max(first, std::ceil(std::min(low, high)));
      end = std::min(end, std::ceil(std::max(low, high)));
    };
    keepWithin(from.x, step.x, above.width);
    keepWithin(from.y, step.y, above.height);
    if (first >= end) return;
    auto fixed = [](double value) { return static_cast<int64_t>(value * 65536); };
    const Point start = from + step * first - Point{0.5, 0.5};
    const int64_t stepX = fixed(step.x), stepY = fixed(step.y);
    int64_t x = fixed(start.x), y = fixed(start.y);
    constexpr int atOnce = 256;
    uint32_t row[atOnce];
    for (int at = int(first); at < end; at += atOnce) {
      const int part = std::min(atOnce, int(end) - at);
      for (int i = 0; i < part; ++i, x += stepX, y += stepY) row[i] = sample(above, int(x >> 8), int(y >> 8));
      (*this)(row, below + at, part);
    }
  }

 private:
  /// Mixes the four pixels around a place. x and y count in 256ths of a pixel.
  static uint32_t sample(const Picture& picture, int x, int y) {
    const int left = std::max(x >> 8, 0), right = std::min((x >> 8) + 1, picture.width - 1);
    const uint32_t *upper = picture.pixels + std::max(y >> 8, 0) * picture.stride,
                   *lower = picture.pixels + std::min((y >> 8) + 1, picture.height - 1) * picture.stride;
    if (((upper[left] | upper[right] | lower[left] | lower[right]) >> 24) == 0) return 0;
    constexpr uint64_t channels = 0x00ff00ff00ff00ff;
    auto spread = [](uint64_t pixel) { return (pixel | pixel << 24) & channels; };
    auto mix = [](uint64_t a, uint64_t b, uint64_t share) {
      return (a * (256 - share) + b * share) >> 8 & channels;
    };
    const uint64_t mixed = mix(mix(spread(upper[left]), spread(upper[right]), x & 255),
                               mix(spread(lower[left]), spread(lower[right]), x & 255), y & 255);
    return static_cast<uint32_t>(mixed | mixed >> 24);
  }

  using Pixels = uint32_t __attribute__((vector_size(16)));
  using Halves = uint16_t __attribute__((vector_size(16)));

  /// Turns a channel into a factor of 256, so that a shift divides.
  static uint32_t factor(int channel) { return static_cast<uint32_t>(channel + (channel >> 7)); }

  Pixels blended(Pixels top, Pixels ground) const {
    const Halves blueRed = (Halves(top) & 0xff) * blueRed_ >> 8,
                 greenAlpha = (Halves(top) >> 8) * greenAlpha_ >> 8;
    const Pixels alpha = Pixels(greenAlpha) >> 16;
    Halves share = Halves(alpha | alpha << 16);
    share += share >> 7;
    const Halves rest = 256 - share;
    const Halves low = (blueRed * share + (Halves(ground) & 0xff) * rest) >> 8;
    const Halves high = (greenAlpha * share + (Halves(ground) >> 8) * rest) & 0xff00;
    return Pixels(low | high) | 0xff000000;
  }

  Halves blueRed_, greenAlpha_;
};
