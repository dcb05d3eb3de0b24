/*
 * Walks through texts byte by byte, or by whole UTF-8 characters where characterLength sets the
 * step. Results are strings of their own, except that trim returns a view into its argument, which
 * the caller must keep alive. Money texts pass through plainText, which writes whole numbers with
 * dealNumFormat, and then through grouped for the commas. dealLongNumber uses 64-bit arithmetic
 * where the sum fits and works on the decimal digits otherwise.
 */
#include "Global/Text/Text.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdio>

#include "core/error.h"
#include "platform/device/utility.h"
#include "platform/io/encoding.h"

namespace {

bool isDigit(char c) { return c >= '0' && c <= '9'; }
bool isBlank(char c) { return c == ' ' || (c >= '\t' && c <= '\r'); }
bool isLetter(char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }
// Bytes from 128 up fail whether char is signed or not: as negative values they miss the lower
// bound, as positive ones the upper.
bool isPunctuation(char c) { return c > ' ' && c < 127 && !isDigit(c) && !isLetter(c); }

template <class Test>
bool consistsOf(std::string_view text, Test test) {
  // all_of is true for an empty range, so the test for emptiness is what makes an empty text fail.
  return !text.empty() && std::all_of(text.begin(), text.end(), test);
}

/// Length in bytes of the character at the front; a stray byte counts as one.
size_t characterLength(std::string_view text) {
  // The text must not be empty. Without the cast, lead bytes would be negative where char is
  // signed and never reach 0xC0.
  auto first = static_cast<unsigned char>(text.front());
  size_t length = 1;
  if (first >= 0xC0 && first < 0xFE)
    length = first < 0xE0 ? 2 : first < 0xF0 ? 3 : first < 0xF8 ? 4 : first < 0xFC ? 5 : 6;
  // A character cut off at the end of the text must not reach past it, or remove_prefix in the
  // callers would be undefined.
  return std::min(length, text.size());
}

/// Plain decimal text, also of numbers for which toText gives an exponent.
std::string plainText(double number) {
  return number == std::floor(number) ? Util::dealNumFormat(number, 0, 0) : Value(number).toText();
}

/// Commas between groups of three digits before the decimal point.
std::string grouped(std::string text) {
  size_t first = text.starts_with('-') ? 1 : 0;
  // Goes left from the decimal point, or from the end without one. In "-1234567.5" commas go in at
  // 5 and then at 2, which gives "-1,234,567.5"; the loop stops there because no more than three
  // digits are left after the sign.
  for (size_t at = std::min(text.find('.'), text.size()); at > first + 3;) text.insert(at -= 3, 1, ',');
  return text;
}

std::string converted(std::string_view text, const char* from, const char* to) {
  std::optional<std::string> result = convertEncoding(text, from, to);
  if (!result) fail(std::string("a text can't be converted from ") + from + " to " + to);
  return std::move(*result);
}

}  // namespace

std::vector<std::string> Util::Split(std::string_view text, std::string_view separator, int count) {
  check(!separator.empty(), "Util:Split needs a separator");
  std::vector<std::string> pieces;
  for (;;) {
    // Only the last character of the separator is searched for, which is why "%." splits at dots
    // just as "." does.
    size_t end = text.find(separator.back());
    pieces.emplace_back(text.substr(0, end));
    // There is at least one piece by now, so a count of 0 never matches and means no limit. An
    // empty text gives one empty piece.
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
      // Three digits, so that a digit following the zero byte can't be read as part of the escape.
      result += "\\000";
    } else {
      if (c == '"' || c == '\\' || c == '\n') result += '\\';
      result += c;
    }
  }
  return result + '"';
}

bool Util::isPhoneNumber(std::string_view text) {
  return text.size() == 11 && text[0] == '1' && isNumbers(text);
}

bool Util::isEmailAddress(std::string_view text) {
  const size_t at = text.find('@', 1), dot = text.rfind('.', text.size() - 2);
  return at != text.npos && dot != text.npos && dot > at + 1 && dot + 1 < text.size();
}

bool Util::isNumbers(std::string_view text) { return consistsOf(text, isDigit); }
bool Util::isLetters(std::string_view text) { return consistsOf(text, isLetter); }
bool Util::isLettersAndNumbers(std::string_view text) {
  return consistsOf(text, [](char c) { return isLetter(c) || isDigit(c); });
}
bool Util::isHasBlankChar(std::string_view text) { return std::ranges::any_of(text, isBlank); }
bool Util::isHasPunctuation(std::string_view text) { return std::ranges::any_of(text, isPunctuation); }

std::vector<std::string> Util::getSubUTF8String(std::string_view text, int charactersPerPiece) {
  check(charactersPerPiece > 0, "Util:getSubUTF8String needs at least one character per piece");
  std::vector<std::string> pieces;
  for (int count = 0; !text.empty(); ++count) {
    // Count 0 opens the first piece, so pieces.back() is valid below; an empty text gives no
    // pieces at all.
    if (count % charactersPerPiece == 0) pieces.emplace_back();
    size_t length = characterLength(text);
    pieces.back() += text.substr(0, length);
    text.remove_prefix(length);
  }
  return pieces;
}

int Util::getUtfstrlen(std::string_view text) {
  int width = 0;
  while (!text.empty()) {
    size_t length = characterLength(text);
    width += length == 1 ? 1 : 2;
    text.remove_prefix(length);
  }
  return width;
}

int Util::getSubStringCount(std::string_view text, std::string_view part, int from, int to) {
  if (part.empty() || from < 1) return 0;
  // An end position that counts from 1 and is included equals the length to keep. A part that
  // reaches beyond it isn't counted, and a negative one means no limit.
  if (to >= 0) text = text.substr(0, static_cast<size_t>(to));
  int count = 0;
  // Going on behind the whole match avoids overlaps: "aa" is found twice in "aaaa", at 0 and 2.
  for (size_t at = text.find(part, static_cast<size_t>(from) - 1); at != text.npos;
       at = text.find(part, at + part.size()))
    ++count;
  return count;
}

std::string Util::gbkToUtf(std::string_view text) { return converted(text, "GBK", "UTF-8"); }
std::string Util::utfToGbk(std::string_view text) { return converted(text, "UTF-8", "GBK"); }

std::string Util::numToMoneyStyleString(double number) { return grouped(plainText(number)); }
std::string Util::chgCountFormat(double count) {
  return count < 0 ? plainText(count) : grouped(plainText(count));
}

std::string Util::dealNumFormat(double number, int width, int decimals) {
  auto write = [&](char* to, size_t size) {
    return std::snprintf(to, size, "%*.*f", width, decimals, number);
  };
  // The first call writes nothing and only gives the length. The second is given one byte more for
  // the closing zero, which lands on the string's own terminator.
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
  // Either failure leads to the digits below: the number itself doesn't fit into 64 bits, or its
  // sum with add doesn't. The value in sum isn't used after that.
  if (error == std::errc() && !__builtin_add_overflow(sum, add, &sum)) return std::to_string(sum);

  // Beyond the range of add, so the sign stays: schoolbook sum or difference, from the last digit on.
  bool grows = negative == (add < 0);
  // Negating as unsigned also works for the lowest int64_t, whose positive counterpart doesn't fit
  // into the signed type.
  uint64_t rest = add < 0 ? 0 - static_cast<uint64_t>(add) : static_cast<uint64_t>(add);
  // rest holds what is still to be added or taken away, counted in units of the current digit.
  // Adding 5 to a 9 gives 14: 4 stays and 1 joins the rest. Taking 5 from a 2 gives -3: 7 stays
  // and again 1 joins the rest, as a borrow.
  for (size_t at = digits.size(); at-- > 0 && rest > 0;) {
    int change = static_cast<int>(rest % 10);
    int digit = digits[at] - '0' + (grows ? change : -change);
    rest = rest / 10 + (digit < 0 || digit > 9 ? 1 : 0);
    digits[at] = static_cast<char>('0' + (digit + 10) % 10);
  }
  // The rest can be more than a carry when add is the longer number: "1" plus 9223372036854775807
  // leaves the digit 8 and puts 922337203685477580 before it.
  if (rest > 0) digits.insert(0, std::to_string(rest));
  // A difference may leave zeros in front; the limit keeps one digit when all of them are zero.
  digits.erase(0, std::min(digits.find_first_not_of('0'), digits.size() - 1));
  return (negative && digits != "0" ? "-" : "") + digits;
}

Ref<Table> Util::numberTostring(const Table& numbers) {
  auto texts = make<Table>();
  for (auto [index, number] : numbers) texts->set(index, number.toText());
  return texts;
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
    // The search goes on behind the inserted value, so a "{0}" inside a value isn't taken for a
    // slot. Slots without a value stay as they are.
    at += shown.size();
  }
  return filled;
}
