/*
 * Splits a view of text piece by piece, without copying.
 */
#include "core/cut.h"

#include <algorithm>

std::string_view cut(std::string_view& text, char separator) {
  const size_t end = std::min(text.find(separator), text.size());
  const std::string_view piece = text.substr(0, end);
  // Without a separator the whole rest is the piece, and text becomes empty.
  text.remove_prefix(std::min(end + 1, text.size()));
  return piece;
}
