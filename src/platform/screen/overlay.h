// Lays one row of pixels over another. SDL's software renderer does this pixel by pixel, which is most of a
// battle's frame; here four go at once.
#pragma once

#include <cstdint>
#include <cstring>

#include "platform/geometry.h"

class Overlay {
 public:
  /// Channels and opacity from 0 to 255.
  Overlay(Color tint, int opacity)
      : blueRed_(Halves(Pixels{} + (factor(tint.b) | factor(tint.r) << 16))),
        greenAlpha_(Halves(Pixels{} + (factor(tint.g) | factor(opacity) << 16))) {}

  /// Both 0xAARRGGBB; what lies below counts as opaque.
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

 private:
  using Pixels = uint32_t __attribute__((vector_size(16)));
  using Halves = uint16_t __attribute__((vector_size(16)));

  /// Of 256, so that a shift divides.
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
