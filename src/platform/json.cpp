#include "platform/json.h"

#include <array>
#include <charconv>
#include <cmath>
#include <cstdlib>

#include "core/error.h"

namespace {
constexpr int maxDepth = 200;

/// Reads one text straight into values. Malformed text ends it with a script error.
class Reader {
 public:
  explicit Reader(std::string_view text) : start_(text.data()), at_(start_), end_(start_ + text.size()) {}

  Value read() {
    Value result = value();
    skipBlanks();
    if (at_ != end_) malformed();
    return result;
  }

 private:
  [[noreturn]] void malformed() const { fail("malformed JSON at byte " + std::to_string(at_ - start_)); }
  char peek() const { return at_ < end_ ? *at_ : '\0'; }
  bool isDigit() const { return peek() >= '0' && peek() <= '9'; }
  void skipBlanks() {
    while (at_ < end_ && (*at_ == ' ' || *at_ == '\n' || *at_ == '\r' || *at_ == '\t')) ++at_;
  }
  bool accept(char c) {
    skipBlanks();
    if (peek() != c) return false;
    ++at_;
    return true;
  }
  void need(char c) {
    if (!accept(c)) malformed();
  }

  Value value() {
    skipBlanks();
    switch (peek()) {
      case '{':
        return object();
      case '[':
        return array();
      case '"':
        return text();
      case 't':
        return word("true", true);
      case 'f':
        return word("false", false);
      case 'n':
        return word("null", nil);
      default:
        return number();
    }
  }

  Value word(std::string_view word, const Value& meaning) {
    if (!std::string_view(at_, end_).starts_with(word)) malformed();
    at_ += word.size();
    return meaning;
  }

  Value object() {
    size_t first = open();
    if (!accept('}')) {
      do {
        skipBlanks();
        if (peek() != '"') malformed();
        waiting_.push_back(text());
        need(':');
        waiting_.push_back(value());
      } while (accept(','));
      need('}');
    }
    Table::Entries members;
    members.reserve((waiting_.size() - first) / 2);
    for (size_t i = first; i < waiting_.size(); i += 2)
      members.push_back({std::move(waiting_[i]), std::move(waiting_[i + 1])});
    close(first);
    return make<Table>(std::move(members));
  }

  Value array() {
    size_t first = open();
    if (!accept(']')) {
      do waiting_.push_back(value());
      while (accept(','));
      need(']');
    }
    Table::Items items(std::make_move_iterator(waiting_.begin() + first),
                       std::make_move_iterator(waiting_.end()));
    close(first);
    return make<Table>(std::move(items));
  }

  size_t open() {
    ++at_;
    if (++depth_ > maxDepth) malformed();
    return waiting_.size();
  }
  void close(size_t first) {
    --depth_;
    waiting_.resize(first);
  }

  Value text() {
    const char* from = ++at_;
    skipPlain();
    if (peek() == '"') return shared({from, at_++});
    std::string unescaped(from, at_);
    while (peek() == '\\') {
      ++at_;
      addEscaped(unescaped);
      from = at_;
      skipPlain();
      unescaped.append(from, at_);
    }
    need('"');
    return unescaped;
  }
  void skipPlain() {
    while (at_ < end_ && *at_ != '"' && *at_ != '\\' && static_cast<unsigned char>(*at_) >= 0x20) ++at_;
  }
  void addEscaped(std::string& out) {
    constexpr std::string_view letters = "\"\\/bfnrt", meanings = "\"\\/\b\f\n\r\t";
    char letter = peek();
    if (at_ < end_) ++at_;
    if (letter == 'u')
      addCharacter(codePoint(), out);
    else if (size_t which = letters.find(letter); which != letters.npos)
      out += meanings[which];
    else
      malformed();
  }
  /// Characters beyond 16 bits come as two halves.
  unsigned codePoint() {
    unsigned code = fourDigits();
    if (code < 0xD800 || code > 0xDFFF) return code;
    if (code > 0xDBFF || !std::string_view(at_, end_).starts_with("\\u")) malformed();
    at_ += 2;
    unsigned low = fourDigits();
    if (low < 0xDC00 || low > 0xDFFF) malformed();
    return 0x10000 + ((code - 0xD800) << 10) + (low - 0xDC00);
  }
  unsigned fourDigits() {
    unsigned code = 0;
    if (end_ - at_ < 4 || std::from_chars(at_, at_ + 4, code, 16).ptr != at_ + 4) malformed();
    at_ += 4;
    return code;
  }
  static void addCharacter(unsigned code, std::string& out) {
    auto add = [&](unsigned byte) { out += static_cast<char>(byte); };
    if (code < 0x80) return add(code);
    if (code < 0x800) {
      add(0xC0 | code >> 6);
    } else {
      if (code < 0x10000) {
        add(0xE0 | code >> 12);
      } else {
        add(0xF0 | code >> 18);
        add(0x80 | (code >> 12 & 0x3F));
      }
      add(0x80 | (code >> 6 & 0x3F));
    }
    add(0x80 | (code & 0x3F));
  }

  Value number() {
    const char* from = at_;
    if (peek() == '-') ++at_;
    bool startsWithZero = peek() == '0';
    uint64_t digits = 0;
    size_t whole = addDigits(digits), decimals = 0;
    if (whole == 0 || (whole > 1 && startsWithZero)) malformed();
    if (peek() == '.') {
      ++at_;
      decimals = addDigits(digits);
      if (decimals == 0) malformed();
    }
    if (peek() == 'e' || peek() == 'E') return longNumber(from);
    if (whole + decimals > 15) return longNumber(from);
    // So few digits are exact, and so is the power of ten: one division rounds right.
    constexpr double powers[] = {1,   1e1, 1e2,  1e3,  1e4,  1e5,  1e6,  1e7,
                                 1e8, 1e9, 1e10, 1e11, 1e12, 1e13, 1e14, 1e15};
    double size = static_cast<double>(digits) / powers[decimals];
    return *from == '-' ? -size : size;
  }
  size_t addDigits(uint64_t& digits) {
    const char* from = at_;
    for (; isDigit(); ++at_) digits = digits * 10 + static_cast<uint64_t>(*at_ - '0');
    return static_cast<size_t>(at_ - from);
  }
  Value longNumber(const char* from) {
    if (peek() == 'e' || peek() == 'E') {
      ++at_;
      if (peek() == '+' || peek() == '-') ++at_;
      if (!isDigit()) malformed();
      while (isDigit()) ++at_;
    }
    double number = 0;
    if (std::from_chars(from, at_, number).ec != std::errc())
      number = std::strtod(std::string(from, at_).c_str(), nullptr);
    if (!std::isfinite(number)) malformed();
    return number;
  }

  /// Names and many texts repeat from row to row; most are stored once.
  Value shared(std::string_view text) {
    if (text.size() > 32) return text;
    Value& known = texts_[hashText(text) % texts_.size()];
    if (known != text) known = text;
    return known;
  }

  const char *start_, *at_, *end_;
  Table::Items waiting_;  // names and values of what is still open
  std::array<Value, 256> texts_;
  int depth_ = 0;
};

void writeText(std::string_view text, std::string& out) {
  out += '"';
  for (char c : text) {
    switch (c) {
      case '"':
        out += "\\\"";
        break;
      case '\\':
        out += "\\\\";
        break;
      case '\n':
        out += "\\n";
        break;
      case '\r':
        out += "\\r";
        break;
      case '\t':
        out += "\\t";
        break;
      default:
        if (static_cast<unsigned char>(c) < 0x20) {
          constexpr char digits[] = "0123456789abcdef";
          out += "\\u00";
          out += digits[c >> 4];
          out += digits[c & 15];
        } else {
          out += c;
        }
    }
  }
  out += '"';
}

void writeNumber(double number, std::string& out) {
  check(std::isfinite(number), "JSON has no such number");
  char buffer[32];
  bool whole = number == std::floor(number) && std::fabs(number) < 1e15;
  auto end = whole ? std::to_chars(buffer, buffer + sizeof buffer, static_cast<int64_t>(number)).ptr
                   : std::to_chars(buffer, buffer + sizeof buffer, number).ptr;
  out.append(buffer, end);
}

void write(const Value& value, std::string& out, int depth);

void writeTable(const Table& table, std::string& out, int depth) {
  check(depth <= maxDepth, "a table nested this deep can't be written as JSON");
  bool isArray = !table.empty() && table.length() == table.count();
  char separator = isArray ? '[' : '{';
  if (table.empty()) out += separator;
  for (auto [key, value] : table) {
    out += std::exchange(separator, ',');
    if (!isArray) {
      writeText(key.isText() ? key.text() : key.toText(), out);
      out += ':';
    }
    write(value, out, depth);
  }
  out += isArray ? ']' : '}';
}

void write(const Value& value, std::string& out, int depth) {
  switch (value.type()) {
    case Value::Type::Nil:
      out += "null";
      break;
    case Value::Type::Boolean:
      out += value.truthy() ? "true" : "false";
      break;
    case Value::Type::Number:
      writeNumber(value.number(), out);
      break;
    case Value::Type::Text:
      writeText(value.text(), out);
      break;
    case Value::Type::Table:
      writeTable(value.table(), out, depth + 1);
      break;
    default:
      fail(std::string("JSON can't hold a value of kind ") + value.typeName());
  }
}
}  // namespace

Value parseJson(std::string_view text) {
  while (text.ends_with('\0')) text.remove_suffix(1);
  return Reader(text).read();
}

Value tryParseJson(std::string_view text) {
  try {
    return parseJson(text);
  } catch (const ScriptError&) {
    return nil;
  }
}

std::string toJson(const Value& value) {
  std::string out;
  write(value, out, 0);
  return out;
}
