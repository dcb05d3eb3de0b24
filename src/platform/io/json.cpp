#include "platform/io/json.h"

#include <simdjson.h>

#include <charconv>
#include <cmath>

#include "core/error.h"
#include "core/utf8.h"

namespace {
constexpr int maxDepth = 200;

/// Builds values from what the parser found.
class Builder {
 public:
  Value build(simdjson::dom::element element) {
    using Type = simdjson::dom::element_type;
    switch (element.type()) {
      case Type::OBJECT:
        return object(element.get_object().value_unsafe());
      case Type::ARRAY:
        return array(element.get_array().value_unsafe());
      case Type::STRING:
        return texts_.get(element.get_string().value_unsafe());
      case Type::BOOL:
        return element.get_bool().value_unsafe();
      case Type::NULL_VALUE:
        return nil;
      default:
        return element.get_double().value();
    }
  }

 private:
  Value object(simdjson::dom::object object) {
    Table::Entries members;
    members.reserve(object.size());
    for (auto [name, value] : object) members.push_back({texts_.get(name), build(value)});
    return make<Table>(std::move(members));
  }

  Value array(simdjson::dom::array array) {
    Table::Items items;
    items.reserve(array.size());
    for (auto item : array) items.push_back(build(item));
    return make<Table>(std::move(items));
  }

  SharedTexts texts_;
};

void writeText(std::string_view text, std::string& out) {
  if (wellFormedSize(text) < text.size()) return writeText(mendUtf8(text), out);  // nobody could read it back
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
  thread_local simdjson::dom::parser parser;  // keeps its memory from text to text
  simdjson::dom::element root;
  simdjson::error_code error = simdjson::SUCCESS;
  if (parser.capacity() < text.size() || parser.max_depth() != maxDepth)
    error = parser.allocate(text.size(), maxDepth);
  if (!error) error = parser.parse(text.data(), text.size()).get(root);
  if (error) fail(std::string("malformed JSON: ") + simdjson::error_message(error));
  return Builder().build(root);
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
