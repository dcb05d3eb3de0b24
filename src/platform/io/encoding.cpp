#include "platform/io/encoding.h"

#include <iconv.h>

std::optional<std::string> convertEncoding(std::string_view text, const char* from, const char* to) {
  constexpr size_t mostBytesOfACharacter = 4;
  const iconv_t converter = iconv_open(to, from);
  if (converter == reinterpret_cast<iconv_t>(-1)) return {};
  std::string source(text), result(text.size() * mostBytesOfACharacter, '\0');
  char *in = source.data(), *out = result.data();
  size_t inLeft = source.size(), outLeft = result.size();
  const size_t failed = iconv(converter, &in, &inLeft, &out, &outLeft);
  iconv_close(converter);
  if (failed) return {};
  result.resize(result.size() - outLeft);
  return result;
}
