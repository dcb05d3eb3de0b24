#include "server/Names.h"

#include <algorithm>

#include "core/utf8.h"

namespace {
/// Blanks and characters that don't show lie between the first and the second of these, the third and the
/// fourth, and so on; the second is already one that shows.
constexpr std::string_view unseen[] = {
    "",           "!",          "\x7F",       "\u00A1",    "\u00AD", "\u00AE", "\u034F",     "\u0350",
    "\u061C",     "\u061D",     "\u115F",     "\u1161",    "\u1680", "\u1681", "\u17B4",     "\u17B6",
    "\u180B",     "\u1810",     "\u2000",     "\u2010",    "\u2028", "\u2030", "\u205F",     "\u2070",
    "\u2800",     "\u2801",     "\u3000",     "\u3001",    "\u3164", "\u3165", "\uFE00",     "\uFE10",
    "\uFEFF",     "\uFF00",     "\uFFA0",     "\uFFA1",    "\uFFF0", "\uFFFC", "\U0001BCA0", "\U0001BCA4",
    "\U0001D173", "\U0001D17B", "\U000E0000", "\U000E1000"};

/// UTF-8 keeps the order of the characters.
bool shows(std::string_view character) {
  return (std::ranges::upper_bound(unseen, character) - std::begin(unseen)) % 2 == 0;
}
}  // namespace

bool Names::isName(std::string_view text, size_t longest) {
  if (text.empty() || text.size() > longest || wellFormedSize(text) < text.size()) return false;
  while (!text.empty()) {
    const std::string_view character = text.substr(0, characterSize(text));
    if (!shows(character) || character == "<" || character == ">") return false;
    text.remove_prefix(character.size());
  }
  return true;
}
