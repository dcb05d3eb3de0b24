// Values out of the text in which the device describes itself: "&systemName=iOS&systemVersion=7.1&model=...".
#pragma once

#include <algorithm>
#include <cctype>
#include <optional>
#include <string>

namespace DeviceText {
/// Gives the run of dots, white space and characters of the given class behind a name; none without that
/// name.
inline std::optional<std::string> run(std::string_view text, std::string_view name, int (*isOfClass)(int)) {
  const std::string start = std::string("&").append(name).append("=");
  const size_t at = text.find(start);
  if (at == text.npos) return {};
  text.remove_prefix(at + start.size());
  auto belongs = [&](unsigned char c) { return c == '.' || std::isspace(c) || isOfClass(c); };
  return std::string(text.begin(), std::ranges::find_if_not(text, belongs));
}
inline std::optional<std::string> word(std::string_view text, std::string_view name) {
  return run(text, name, isalnum);
}
inline std::optional<std::string> systemVersion(std::string_view text) {
  return run(text, "systemVersion", isdigit);
}
}  // namespace DeviceText
