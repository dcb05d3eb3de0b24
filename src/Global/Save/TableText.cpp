// Values as text and back.
#include <algorithm>
#include <charconv>
#include <cmath>
#include <optional>
#include <set>

#include "Global/Save/SaveFile.h"
#include "Global/Text/Text.h"
#include "core/error.h"

namespace {

// The texts of other players are read here, too.
constexpr size_t maxSize = 64 << 20;
// Bounds the recursion, so that deeply nested text can't use up the stack. Reading starts with
// 100, each table hands one less to its keys and values, and below 0 the text counts as malformed.
constexpr int maxDepth = 100;

// Appends to one text while it walks the value depth first.
class Writer {
 public:
  std::string text;

  void write(const Value& value) {
    switch (value.type()) {
      case Value::Type::Boolean:
        text += value.boolean() ? "true" : "false";
        break;
      case Value::Type::Number:
        writeNumber(value.number());
        break;
      case Value::Type::Text:
        text += Util::quoted(value.text());
        break;
      case Value::Type::Table:
        writeTable(value.table());
        break;
      default:
        // Values inside a table are filtered by isStored, so this is reached by an unsuitable
        // outermost value or key, and raises.
        fail(std::string("can not serialize a ") + value.typeName() + " type.");
    }
  }

 private:
  // Keeps 14 significant digits, whatever the locale: 2.5 gives "2.5", and 0.1 + 0.2 gives "0.3".
  // The longest result, with sign, point and exponent, fits well into 32 characters.
  void writeNumber(double number) {
    char digits[32];
    auto end = std::to_chars(digits, digits + sizeof digits, number, std::chars_format::general, 14).ptr;
    text.append(digits, end);
  }

  void writeTable(const Table& table) {
    text += '{';
    for (auto [key, value] : table) {
      // The key must be tested first: isStored notes a table as met, and one dropped for its key
      // would then be missing from its other place as well.
      if (!isFinite(key) || !isStored(value)) continue;
      text += '[';
      write(key);
      text += "]=";
      write(value);
      text += ',';
    }
    text += '}';
  }

  bool isStored(const Value& value) {
    // insert gives false for a table noted before, which also ends a cycle that runs through
    // values.
    if (value.isTable()) return met_.insert(&value.table()).second;
    return value.isText() || value.isBoolean() || (value.isNumber() && isFinite(value));
  }

  // Anything but a number counts as 0 and so as finite, which lets text keys pass.
  static bool isFinite(const Value& value) { return std::isfinite(value.numberOr(0)); }

  std::set<const Table*> met_;
};

/// Recursive descent. Malformed text gives none all the way up.
class Reader {
 public:
  explicit Reader(std::string_view text) : rest_(text) {}

  // Only white space may follow the value. next() gives 0 for a zero character in the text too, so
  // the rest must also be empty.
  Value read() {
    auto value = readValue(maxDepth);
    return value && next() == '\0' && rest_.empty() ? *value : nil;
  }

 private:
  using Result = std::optional<Value>;

  /// The first character behind the white space, or 0 at the end.
  char next() {
    size_t blanks = 0;
    while (blanks < rest_.size() && isBlank(rest_[blanks])) ++blanks;
    rest_.remove_prefix(blanks);
    return rest_.empty() ? '\0' : rest_.front();
  }
  static bool isBlank(char c) { return c == ' ' || c == '\t' || c == '\r' || c == '\n'; }

  // Skips white space even when the token doesn't match; a token that matches is consumed.
  bool take(std::string_view token) {
    if (next() != token.front() || !rest_.starts_with(token)) return false;
    rest_.remove_prefix(token.size());
    return true;
  }

  Result readValue(int depth) {
    if (depth < 0) return {};
    if (take("{")) return readTable(depth);
    if (take("\"")) return readText();
    // This is a result that holds nil, unlike the empty result that means malformed text.
    if (take("nil")) return Value();
    if (take("true")) return Value(true);
    if (take("false")) return Value(false);
    // The attempts above have already skipped the white space, so the number starts at the front.
    return readNumber();
  }

  Result readTable(int depth) {
    auto table = make<Table>();
    // Testing for the brace before each entry admits both "{}" and a comma behind the last entry,
    // as Writer leaves it.
    while (!take("}")) {
      if (!take("[")) return {};
      Result key = readValue(depth - 1);
      if (!key || key->isNil() || !take("]") || !take("=")) return {};
      Result value = readValue(depth - 1);
      if (!value) return {};
      // "[1]=nil" is well formed but adds no entry.
      if (!value->isNil()) table->set(*key, *value);
      // next() only looks, so the closing brace stays for the loop's own test.
      if (!take(",") && next() != '}') return {};
    }
    return Value(table);
  }

  Result readNumber() {
    const size_t sign = rest_.starts_with('-');
    if (rest_.size() <= sign || !isDigit(rest_[sign])) return {};  // no "inf"
    double number = 0;
    auto [end, error] = std::from_chars(rest_.data(), rest_.data() + rest_.size(), number);
    // A number out of range, such as "1e999", is malformed, and so is "1.", whose point from_chars
    // would accept.
    if (error != std::errc() || end[-1] == '.') return {};
    rest_.remove_prefix(static_cast<size_t>(end - rest_.data()));
    return Value(number);
  }
  static bool isDigit(char c) { return c >= '0' && c <= '9'; }

  Result readText() {
    std::string text;  // only for those with escapes
    for (;;) {
      size_t length = 0;
      while (length < rest_.size() && !endsPlainText(rest_[length])) ++length;
      // The text ended without a closing quote, or a bare line feed stands in it; a line feed is
      // allowed behind a backslash.
      if (length == rest_.size() || rest_[length] == '\n') return {};
      const std::string_view plain = rest_.substr(0, length);
      const bool isEnd = rest_[length] == '"';
      // Drops the plain part together with the quote or backslash that ended it.
      rest_.remove_prefix(length + 1);
      // Every escape adds a character, so an empty text means that none came before and the part
      // can be used without building a string.
      if (isEnd && text.empty()) return texts_.get(plain);
      text += plain;
      if (isEnd) return Value(text);
      if (!readEscape(text)) return {};
    }
  }
  static bool endsPlainText(char c) { return c == '"' || c == '\\' || c == '\n'; }

  bool readEscape(std::string& text) {
    // The two lists run in parallel: the character at a place in names becomes the one at the same
    // place in meanings, so they must keep the same length.
    constexpr std::string_view names = "\"\\'\nnrtabfv", meanings = "\"\\'\n\n\r\t\a\b\f\v";
    if (rest_.empty()) return false;
    if (size_t at = names.find(rest_.front()); at != names.npos) {
      text += meanings[at];
      rest_.remove_prefix(1);
      return true;
    }
    unsigned char byte = 0;  // one to three decimal digits
    std::string_view digits = rest_.substr(0, 3);
    // "\065" gives the byte 65, "A"; in "\0651" the 1 stays as plain text. 256 and more don't fit
    // the byte and, like a missing digit, make the whole text malformed.
    auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), byte);
    text += static_cast<char>(byte);
    rest_.remove_prefix(static_cast<size_t>(end - digits.data()));
    return error == std::errc();
  }

  std::string_view rest_;
  SharedTexts texts_;
};

}  // namespace

// Nil gives an empty text, which unserialize turns back into nil.
std::string Util::serialize(const Value& value) {
  Writer writer;
  if (!value.isNil()) writer.write(value);
  return std::move(writer.text);
}

// A text above 64 MiB is refused before any of it is parsed.
Value Util::unserialize(std::string_view text) { return text.size() > maxSize ? nil : Reader(text).read(); }
