#include "core/utf8.h"

#include <cstdint>
#include <cstring>

namespace {

/// Bytes of the character at p, 0 when there is none.
size_t characterAt(const unsigned char* p, size_t left) {
  auto follows = [&](size_t i, unsigned char low = 0x80, unsigned char high = 0xBF) {
    return i < left && p[i] >= low && p[i] <= high;
  };
  const unsigned char first = p[0];
  if (first < 0x80) return 1;
  if (first < 0xC2) return 0;
  if (first < 0xE0) return follows(1) ? 2 : 0;
  // The second byte's range leaves out longer forms of shorter characters, surrogates and what lies beyond
  // the last one.
  if (first < 0xF0)
    return follows(1, first == 0xE0 ? 0xA0 : 0x80, first == 0xED ? 0x9F : 0xBF) && follows(2) ? 3 : 0;
  if (first < 0xF5)
    return follows(1, first == 0xF0 ? 0x90 : 0x80, first == 0xF4 ? 0x8F : 0xBF) && follows(2) && follows(3)
               ? 4
               : 0;
  return 0;
}

const unsigned char* bytesOf(std::string_view text) {
  return reinterpret_cast<const unsigned char*>(text.data());
}

}  // namespace

size_t characterSize(std::string_view text) {
  size_t size = characterAt(bytesOf(text), text.size());
  return size ? size : 1;
}

size_t wellFormedSize(std::string_view text) {
  const unsigned char* p = bytesOf(text);
  size_t at = 0;
  while (at < text.size()) {
    uint64_t eight;
    if (text.size() - at >= sizeof eight) {
      std::memcpy(&eight, p + at, sizeof eight);
      if (!(eight & 0x8080808080808080ull)) {
        at += sizeof eight;
        continue;
      }
    }
    const size_t size = p[at] < 0x80 ? 1 : characterAt(p + at, text.size() - at);
    if (!size) break;
    at += size;
  }
  return at;
}

std::string mendUtf8(std::string_view text) {
  std::string mended;
  while (true) {
    size_t good = wellFormedSize(text);
    mended.append(text.substr(0, good));
    if (good == text.size()) return mended;
    mended.append("\xEF\xBF\xBD");
    text.remove_prefix(good + 1);
  }
}
