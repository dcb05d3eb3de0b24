// The name under which a drawn look is kept: a number made of all that the drawing depends on.
#pragma once

#include <bit>
#include <cstdint>
#include <string_view>

#include "platform/ui/units.h"

struct LookKey {
  uint64_t value = 0;

  template <class... Part>
  LookKey with(const Part&... parts) const {
    LookKey key = *this;
    (key.add(parts), ...);
    return key;
  }

 private:
  void stir(uint64_t bits) {
    value = (value ^ bits) * 0x9e3779b97f4a7c15 + 1;
    value = (value ^ value >> 32) * 0xd6e8feb86659fd93;
    value ^= value >> 32;
  }
  void add(double number) { stir(std::bit_cast<uint64_t>(number + 0.0)); }  // -0 is 0
  void add(std::string_view text) { stir(std::hash<std::string_view>()(text)); }
  void add(Size size) { *this = with(size.w, size.h); }
  void add(Color color) { stir(static_cast<uint64_t>(color.r << 16 | color.g << 8 | color.b)); }
};
