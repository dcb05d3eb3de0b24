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

  /// Lays a row of pixels over another, both 0xAARRGGBB; what lies below counts as opaque. A mirrored one
  /// begins with its last pixel.
  void operator()(const uint32_t* above, uint32_t* below, int count, bool isMirrored = false) const {
    int at = 0;
    for (; at + 4 <= count; at += 4) {
      Pixels top, ground;
      std::memcpy(&top, above + (isMirrored ? count - at - 4 : at), sizeof top);
      if (isMirrored) top = __builtin_shufflevector(top, top, 3, 2, 1, 0);
      std::memcpy(&ground, below + at, sizeof ground);
      ground = blended(top, ground);
      std::memcpy(below + at, &ground, sizeof ground);
    }
    for (; at < count; ++at)
      below[at] = blended(Pixels{above[isMirrored ? count - at - 1 : at]}, Pixels{below[at]})[0];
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
    const Point start = from + step * first;
    below += static_cast<int>(first);
    count = static_cast<int>(end - first);
    if (step.y != 0 || above.width > longestRow)
      layTurned(above, start, step, below, count);
    else if (std::abs(std::abs(step.x) - 1) < 0.01)
      layMoved(above, start, step.x, below, count);
    else
      layStretched(above, start, step.x, below, count);
  }

 private:
  static constexpr int longestRow = 1024;
  static int64_t fixed(double value) { return static_cast<int64_t>(value * 65536); }

  void layTurned(const Picture& above, Point from, Point step, uint32_t* below, int count) const {
    int64_t x = fixed(from.x - 0.5), y = fixed(from.y - 0.5);
    layEach(below, count, [&, stepX = fixed(step.x), stepY = fixed(step.y)] {
      const uint32_t pixel = sample(above, int(x >> 8), int(y >> 8));
      x += stepX;
      y += stepY;
      return pixel;
    });
  }

  /// What is hardly stretched is moved in short pieces, which keeps it sharp, also when it is mirrored.
  void layMoved(const Picture& above, Point from, double step, uint32_t* below, int count) const {
    constexpr int longest = 32;
    const uint32_t* line = above.pixels + std::min(int(from.y), above.height - 1) * above.stride;
    for (int at = 0; at < count; at += longest) {
      const int length = std::min({longest, count - at, above.width}), nearest = int(from.x + at * step);
      const int first = std::clamp(step > 0 ? nearest : nearest + 1 - length, 0, above.width - length);
      (*this)(line + first, below + at, length, step < 0);
    }
  }

  /// What is upright is stretched after two of its rows were mixed into one.
  void layStretched(const Picture& above, Point from, double step, uint32_t* below, int count) const {
    const int64_t y = fixed(from.y - 0.5);
    const uint32_t* upper = above.pixels + std::max(int(y >> 16), 0) * above.stride;
    const uint32_t* lower = above.pixels + std::min(int(y >> 16) + 1, above.height - 1) * above.stride;
    uint64_t line[longestRow + 2];  // with one more at each end
    for (int i = 0; i < above.width; ++i)
      line[i + 1] = mixed(spread(upper[i]), spread(lower[i]), y >> 8 & 255);
    line[0] = line[1];
    line[above.width + 1] = line[above.width];
    int64_t x = fixed(from.x + 0.5);
    layEach(below, count, [&, stepX = fixed(step)] {
      const uint64_t* left = &line[x >> 16];
      const uint64_t pixel = mixed(left[0], left[1], x >> 8 & 255);
      x += stepX;
      return joined(pixel);
    });
  }

  /// Lays a row whose pixels `take` gives one after the other.
  template <class Take>
  void layEach(uint32_t* below, int count, Take take) const {
    constexpr int atOnce = 256;
    uint32_t row[atOnce];
    for (int at = 0; at < count; at += atOnce) {
      const int part = std::min(atOnce, count - at);
      for (int i = 0; i < part; ++i) row[i] = take();
      (*this)(row, below + at, part);
    }
  }

  /// A pixel's channels with room between them, so that they are mixed at once.
  static constexpr uint64_t channels = 0x00ff00ff00ff00ff;
  static uint64_t spread(uint64_t pixel) { return (pixel | pixel << 24) & channels; }
  static uint32_t joined(uint64_t pixel) { return static_cast<uint32_t>(pixel | pixel >> 24); }
  /// The share of the second one counts in 256ths.
  static uint64_t mixed(uint64_t a, uint64_t b, uint64_t share) {
    return (a * (256 - share) + b * share) >> 8 & channels;
  }

  /// Gives what lies between the four pixels around a place, which counts in 256ths of them.
  static uint32_t sample(const Picture& picture, int x, int y) {
    const int left = std::max(x >> 8, 0), right = std::min((x >> 8) + 1, picture.width - 1);
    const uint32_t *upper = picture.pixels + std::max(y >> 8, 0) * picture.stride,
                   *lower = picture.pixels + std::min((y >> 8) + 1, picture.height - 1) * picture.stride;
    if (((upper[left] | upper[right] | lower[left] | lower[right]) >> 24) == 0) return 0;
    return joined(mixed(mixed(spread(upper[left]), spread(upper[right]), x & 255),
                        mixed(spread(lower[left]), spread(lower[right]), x & 255), y & 255));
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
