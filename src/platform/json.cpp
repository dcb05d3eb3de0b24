#include "platform/json.h"

#include <rapidjson/error/en.h>
#include <rapidjson/reader.h>

#include <array>
#include <charconv>
#include <cmath>
#include <vector>

#include "core/error.h"

namespace {
constexpr int maxDepth = 200;

/// Takes what the reader meets and builds values of it.
class Builder {
 public:
  bool Null() { return add(nil); }
  bool Bool(bool b) { return add(b); }
  bool Int(int n) { return add(n); }
  bool Uint(unsigned n) { return add(n); }
  bool Int64(int64_t n) { return add(n); }
  bool Uint64(uint64_t n) { return add(n); }
  bool Double(double n) { return add(n); }
  bool RawNumber(const char*, rapidjson::SizeType, bool) { return false; }
  bool String(const char* text, rapidjson::SizeType size, bool) { return add(shared({text, size})); }
  bool Key(const char* text, rapidjson::SizeType size, bool) { return add(shared({text, size})); }
  bool StartObject() { return ++depth_ <= maxDepth; }
  bool StartArray() { return ++depth_ <= maxDepth; }

  bool EndObject(rapidjson::SizeType members) {
    auto object = make<Table>();
    object->reserve(0, members);
    for (auto at = waiting_.end() - 2 * members; at != waiting_.end(); at += 2)
      object->set(at[0], std::move(at[1]));
    return close(2 * members, object);
  }
  bool EndArray(rapidjson::SizeType size) {
    auto array = make<Table>();
    array->reserve(size, 0);
    int index = 0;
    for (auto at = waiting_.end() - size; at != waiting_.end(); ++at)
      array->set(Value(++index), std::move(*at));
    return close(size, array);
  }

  Value result() { return std::move(waiting_.front()); }

 private:
  bool add(Value value) {
    waiting_.push_back(std::move(value));
    return true;
  }
  bool close(size_t used, const Ref<Table>& table) {
    --depth_;
    waiting_.resize(waiting_.size() - used);
    return add(table);
  }
  /// Names and many texts repeat from row to row; most are stored once.
  Value shared(std::string_view text) {
    if (text.size() > 32) return text;
    Value& known = texts_[hashText(text) % texts_.size()];
    if (!known.isText() || known.text() != text) known = text;
    return known;
  }

  std::vector<Value> waiting_;  // names and values of what is still open
  std::array<Value, 256> texts_;
  int depth_ = 0;
};

/// Gives an empty text when all went well.
std::string parse(std::string_view text, Value& result) {
  while (text.ends_with('\0')) text.remove_suffix(1);
  std::string buffer(text);  // the reader undoes escapes in place
  rapidjson::InsituStringStream stream(buffer.data());
  rapidjson::Reader reader;
  Builder builder;
  auto outcome =
      reader.Parse<rapidjson::kParseInsituFlag | rapidjson::kParseFullPrecisionFlag>(stream, builder);
  if (outcome.IsError())
    return std::string("malformed JSON at ") + std::to_string(outcome.Offset()) + ": " +
           rapidjson::GetParseError_En(outcome.Code());
  if (stream.Tell() != text.size()) return "malformed JSON: a zero byte in the text";
  result = builder.result();
  return {};
}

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
  Value result;
  std::string error = parse(text, result);
  if (!error.empty()) fail(std::move(error));
  return result;
}

Value tryParseJson(std::string_view text) {
  Value result;
  parse(text, result);
  return result;
}

std::string toJson(const Value& value) {
  std::string out;
  write(value, out, 0);
  return out;
}
