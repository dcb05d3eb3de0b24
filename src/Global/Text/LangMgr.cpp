/*
 * Looks texts up in one map, which the first request fills from a tab-separated table linked into
 * the program. get and wndName hand out references into that map; they stay valid because later
 * insertions don't move the entries of a std::map. formatValues doesn't use the map and works on
 * whatever format it is given.
 */
#include "Global/Text/LangMgr.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "Global/Debug/DebugUnit.h"
#include "core/cut.h"

extern const char texts_schema[], texts_schema_end[];

namespace {

using Texts = std::map<std::string, std::string, std::less<>>;

/// Columns: key, placeholders, text, note. The first line names them.
Texts readTexts() {
  Texts texts;
  std::string_view rest(texts_schema, texts_schema_end - texts_schema);
  cut(rest, '\n');
  while (!rest.empty()) {
    std::string_view line = cut(rest, '\n');
    std::string_view key = cut(line, '\t');
    cut(line, '\t');
    // When a key occurs twice, emplace keeps the text of the earlier line.
    texts.emplace(key, cut(line, '\t'));
  }
  return texts;
}

/// The entry of the key; a key without a text shows itself from then on.
const std::string& textOf(std::string_view key) {
  static Texts texts = readTexts();
  auto found = texts.find(key);
  if (found == texts.end()) {
    klog("no text for", key);
    found = texts.emplace(key, key).first;
  }
  return found->second;
}

std::string asWhole(const Value& value) {
  Value number = value.toNumber();
  return number.isNil() ? value.toText() : Value(std::trunc(number.number())).toText();
}

}  // namespace

const std::string& LangMgr::get(std::string_view key) { return textOf(key); }

const std::string& LangMgr::wndName(std::string_view menuKey) {
  return textOf("m_tWndName." + std::string(menuKey));
}

// A sign without a value left is copied as it stands: "%d/%s %%" with 3.7 alone gives "3/%s %".
std::string LangMgr::formatValues(std::string_view format, Args args) {
  std::string result;
  size_t next = 0;
  for (size_t i = 0; i < format.size(); ++i) {
    char sign = format[i] == '%' && i + 1 < format.size() ? format[i + 1] : '\0';
    if (sign == '%') {
      result += '%';
      ++i;
    } else if ((sign == 's' || sign == 'd') && next < args.size()) {
      result += sign == 'd' ? asWhole(args[next]) : args[next].toText();
      ++next;
      ++i;
    } else {
      result += format[i];
    }
  }
  return result;
}
