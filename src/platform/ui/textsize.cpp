#include "platform/ui/textsize.h"

#include <algorithm>

#include "core/utf8.h"

namespace {
TextMeasurer measurer = nullptr;

Size estimate(std::string_view line, double fontSize) {
  double width = 0;
  while (!line.empty()) {
    size_t bytes = characterSize(line);
    width += bytes == 1 ? fontSize * 0.5 : fontSize;
    line.remove_prefix(bytes);
  }
  return {width, fontSize * 1.2};
}

Size measureLine(std::string_view line, double fontSize) {
  return measurer ? measurer(line, fontSize) : estimate(line, fontSize);
}

/// Marks that no line begins with.
bool isClosingMark(std::string_view character) {
  constexpr std::string_view marks = "，。！？：；、）》】”’…";
  constexpr size_t bytes = 3;  // of each
  size_t place = character.size() == bytes ? marks.find(character) : marks.npos;
  return place != marks.npos && place % bytes == 0;
}

/// What may not be parted: a word of single-byte characters, one space, or one other character, with the mark
/// behind it.
std::string_view unit(std::string_view text) {
  constexpr size_t longestWord = 40;  // longer ones are broken anyhow
  if (text[0] == ' ') return text.substr(0, 1);
  size_t end = characterSize(text);
  if (end == 1)
    while (end < std::min(text.size(), longestWord) && text[end] != ' ' && text[end] != '\n' &&
           characterSize(text.substr(end)) == 1)
      ++end;
  std::string_view next = text.substr(end);
  if (!next.empty() && isClosingMark(next.substr(0, characterSize(next)))) end += characterSize(next);
  return text.substr(0, end);
}

/// Other players write some lines, and each is measured whole. This is several screens wide.
std::string_view cutOff(std::string_view line) {
  constexpr size_t longest = 768;  // bytes
  if (line.size() <= longest) return line;
  size_t end = 0;
  while (end < longest) end += characterSize(line.substr(end));
  return line.substr(0, end);
}

/// The longest beginning that fits, in whole characters.
std::string_view fitting(std::string_view text, double fontSize, double width) {
  size_t end = 0;
  for (double used = 0; end < text.size();) {
    size_t next = characterSize(text.substr(end));
    used += measureLine(text.substr(end, next), fontSize).w;
    if (used > width) break;
    end += next;
  }
  return text.substr(0, end);
}
}  // namespace

void setTextMeasurer(TextMeasurer m) { measurer = m; }

Size measureText(std::string_view text, double fontSize, double maxWidth) {
  Size size;
  for (std::string_view line : breakLines(text, fontSize, maxWidth, maxWidth)) {
    Size one = measureLine(line, fontSize);
    size = {std::max(size.w, one.w), size.h + one.h};
  }
  return size;
}

std::string shortenLine(std::string_view line, double fontSize, double width) {
  if (measureLine(line, fontSize).w <= width) return std::string(line);
  constexpr std::string_view ending = "…";
  const double room = width - measureLine(ending, fontSize).w;
  return room < 0 ? "" : std::string(fitting(line, fontSize, room)).append(ending);
}

std::vector<std::string_view> breakLines(std::string_view text, double fontSize, double maxWidth,
                                         double firstWidth) {
  std::vector<std::string_view> lines;
  size_t start = 0, at = 0;
  double used = 0, room = firstWidth;
  auto endLine = [&](size_t end, size_t next) {
    lines.push_back(cutOff(text.substr(start, end - start)));
    start = at = next;
    used = 0;
    room = maxWidth;
  };
  while (at < text.size()) {
    if (text[at] == '\n') {
      endLine(at, at + 1);
      continue;
    }
    std::string_view next = maxWidth > 0 ? unit(text.substr(at)) : text.substr(at, text.find('\n', at) - at);
    double width = maxWidth > 0 ? measureLine(next, fontSize).w : 0;
    if (maxWidth > 0 && used + width > room && next != " ") {  // a space may hang over the edge
      if (at > start || room < maxWidth) {
        endLine(at, at);
        continue;
      }
      next = next.substr(0, std::max(characterSize(next), fitting(next, fontSize, room).size()));
      width = room;
    }
    used += width;
    at += next.size();
  }
  lines.push_back(cutOff(text.substr(start)));
  return lines;
}
