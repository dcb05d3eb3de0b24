/*
 * Splits a text at its commas into the numbers of an attribute, and gives an empty list as soon as
 * one part fails.
 */
#include "platform/ui/description.h"

#include <charconv>
#include <cmath>
#include <limits>

std::vector<double> readNumbers(std::string_view text) {
  std::vector<double> numbers;
  while (true) {
    std::string_view part = text.substr(0, text.find(','));
    double number = part == "true" ? 1 : 0;
    if (part != "true" && part != "false") {
      auto [end, error] = std::from_chars(part.data(), part.data() + part.size(), number);
      if (error != std::errc() || end != part.data() + part.size()) return {};
      // The negated test also refuses nan, for which each comparison is false.
      if (!(std::abs(number) <= std::numeric_limits<int>::max())) return {};
    }
    numbers.push_back(number);
    if (part.size() == text.size()) return numbers;
    text.remove_prefix(part.size() + 1);
  }
}
