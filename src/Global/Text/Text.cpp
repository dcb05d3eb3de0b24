#include "Global/Text/Text.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdio>

#include "core/error.h"
#include "platform/device/utility.h"

namespace {

bool isDigit(char c) { return c >= '0' && c <= '9'; }
bool isBlank(char c) { return c == ' ' || (c >= '\t' && c <= '\r'); }

template <class Test>
bool consistsOf(std::string_view text, Test test) {
  return !text.empty() && std::all_of(text.begin(), text.end(), test);
}

/// Length in bytes of the character at the front; a stray byte counts as one.
size_t characterLength(std::string_view text) {
  auto first = static_cast<unsigned char>(text.front());
  size_t length = 1;
  if (first >= 0xC0 && first < 0xFE)
    length = first < 0xE0 ? 2 : first < 0xF0 ? 3 : first < 0xF8 ? 4 : first < 0xFC ? 5 : 6;
  return std::min(length, text.size());
}

/// Plain decimal text, also of numbers for which toText gives an exponent.
std::string plainText(double number) {
  return number == std::floor(number) ? Util::dealNumFormat(number, 0, 0) : Value(number).toText();
}

/// Commas between groups of three digits before the decimal point.
std::string grouped(std::string text) {
  size_t first = text.starts_with('-') ? 1 : 0;
  for (size_t at = std::min(text.find('.'), text.size()); at > first + 3;) text.insert(at -= 3, 1, ',');
  return text;
}

}  // namespace

std::vector<std::string> Util::Split(std::string_view text, std::string_view separator, int count) {
  check(!separator.empty(), "Util:Split needs a separator");
  std::vector<std::string> pieces;
  for (;;) {
    size_t end = text.find(separator.back());
    pieces.emplace_back(text.substr(0, end));
    if (end == text.npos || static_cast<int>(pieces.size()) == count) return pieces;
    text.remove_prefix(end + 1);
  }
}

std::string_view Util::trim(std::string_view text) {
  while (!text.empty() && isBlank(text.front())) text.remove_prefix(1);
  while (!text.empty() && isBlank(text.back())) text.remove_suffix(1);
  return text;
}

std::string Util::quoted(std::string_view text) {
  std::string result = "\"";
  for (char c : text) {
    if (c == '\r') {
      result += "\\r";
    } else if (c == '\0') {
      result += "\\000";
    } else {
      if (c == '"' || c == '\\' || c == '\n') result += '\\';
      result += c;
    }
  }
  return result + '"';
}

bool Util::isNumbers(std::string_view text) { return consistsOf(text, isDigit); }

std::vector<std::string> Util::getSubUTF8String(std::string_view text, int charactersPerPiece) {
  check(charactersPerPiece > 0, "Util:getSubUTF8String needs at least one character per piece");
  std::vector<std::string> pieces;
  for (int count = 0; !text.empty(); ++count) {
    if (count % charactersPerPiece == 0) pieces.emplace_back();
    size_t length = characterLength(text);
    pieces.back() += text.substr(0, length);
    text.remove_prefix(length);
  }
  return pieces;
}

std::string Util::numToMoneyStyleString(double number) { return grouped(plainText(number)); }
std::string Util::chgCountFormat(double count) {
  return count < 0 ? plainText(count) : grouped(plainText(count));
}

std::string Util::dealNumFormat(double number, int width, int decimals) {
  auto write = [&](char* to, size_t size) {
    return std::snprintf(to, size, "%*.*f", width, decimals, number);
  };
  std::string text(static_cast<size_t>(write(nullptr, 0)), '\0');
  write(text.data(), text.size() + 1);
  return text;
}

std::string Util::dealLongNumber(std::string_view number, int64_t add) {
  bool negative = number.starts_with('-');
  std::string digits(number.substr(negative ? 1 : 0));
  check(isNumbers(digits), "Util:dealLongNumber needs a whole number, got '" + std::string(number) + "'");

  int64_t sum = 0;
  auto [end, error] = std::from_chars(number.data(), number.data() + number.size(), sum);
  if (error == std::errc() && !__builtin_add_overflow(sum, add, &sum)) return std::to_string(sum);

  // Beyond the range of add, so the sign stays: schoolbook sum or difference, from the last digit on.
  bool grows = negative == (add < 0);
  uint64_t rest = add < 0 ? 0 - static_cast<uint64_t>(add) : static_cast<uint64_t>(add);
  for (size_t at = digits.size(); at-- > 0 && rest > 0;) {
    int change = static_cast<int>(rest % 10);
    int digit = digits[at] - '0' + (grows ? change : -change);
    rest = rest / 10 + (digit < 0 || digit > 9 ? 1 : 0);
    digits[at] = static_cast<char>('0' + (digit + 10) % 10);
  }
  if (rest > 0) digits.insert(0, std::to_string(rest));
  digits.erase(0, std::min(digits.find_first_not_of('0'), digits.size() - 1));
  return (negative && digits != "0" ? "-" : "") + digits;
}

std::optional<std::string> Util::deCryptByteVector(const Value& bytes) {
  return PoktaCmUtil::DeCrypt(bytes.byteView(), PoktaCmUtil::getEncryptKey());
}

std::string Util::fillSlots(std::string_view text, std::initializer_list<Value> values) {
  constexpr std::string_view slot = "{0}";
  std::string filled(text);
  size_t at = 0;
  for (const Value& value : values) {
    at = filled.find(slot, at);
    if (at == filled.npos) break;
    const std::string shown = value.toText();
    filled.replace(at, slot.size(), shown);
    at += shown.size();
  }
  return filled;
}
