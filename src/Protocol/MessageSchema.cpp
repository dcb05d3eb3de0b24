/*
 * Turns the schema text that is linked into the program into message formats and finds these by
 * main and sub id. Each line of the text holds, parted by tabs, a kind, two ids, two halves of a
 * name and the fields, which are parted by spaces. Four tables pick their lines by kind; each is
 * built at its first use and doesn't change afterwards, so the pointers that get gives stay valid.
 */
#include "Protocol/MessageSchema.h"

#include <algorithm>
#include <array>
#include <cctype>
#include <charconv>

#include "core/cut.h"
#include "core/error.h"

extern const char messages_schema[], messages_schema_end[];

namespace {

// Main and sub ids run from 0 to 127, which makes 16384 places, few enough for uint16_t.
constexpr int idLimit = 128;

// Text that doesn't begin with a number gives 0.
int number(std::string_view text) {
  int value = 0;
  std::from_chars(text.data(), text.data() + text.size(), value);
  return value;
}

MessageFormat::Type typeOf(std::string_view name, bool request) {
  using Type = MessageFormat::Type;
  if (name == "int") return Type::Int;
  if (name == "String") return Type::Text;
  if (name == "boolean") return Type::Boolean;
  if (name == "int[]") return Type::Ints;
  if (name == "String[]") return Type::Texts;
  if (name == "boolean[]") return Type::Booleans;
  check(name == "byte[]", "unknown type in the message schema: " + std::string(name));
  return request ? Type::SecretText : Type::Bytes;  // requests carry ids and order numbers so
}

/// All messages of some kinds, found by their ids.
class Messages {
 public:
  explicit Messages(std::initializer_list<std::string_view> kinds) {
    std::string_view rest(messages_schema, static_cast<size_t>(messages_schema_end - messages_schema));
    while (!rest.empty()) {
      std::string_view line = cut(rest, '\n');
      const std::string_view kind = cut(line, '\t');
      // Requests, lookups and reports all go from the client to the server, so byte[] is secret
      // text in each of them.
      if (std::ranges::count(kinds, kind)) add(line, kind != "reply");
    }
  }
  const MessageFormat* get(MessageId id) const {
    if (id.main < 0 || id.main >= idLimit || id.sub < 0 || id.sub >= idLimit) return nullptr;
    // Main id 3 and sub id 5 lead to place 3 * 128 + 5 = 389. The range test above keeps ids such
    // as 3 and 133 from landing on the place of 4 and 5.
    uint16_t place = places_[static_cast<size_t>(id.main * idLimit + id.sub)];
    return place ? &formats_[place - 1u] : nullptr;
  }
  const std::vector<MessageFormat>& all() const { return formats_; }

 private:
  void add(std::string_view line, bool request) {
    MessageId id;
    id.main = number(cut(line, '\t'));
    id.sub = number(cut(line, '\t'));
    std::string name(cut(line, '\t'));
    name.append("_").append(cut(line, '\t'));
    std::vector<MessageFormat::Field> fields;
    while (!line.empty()) {
      std::string_view field = cut(line, ' ');
      std::string_view fieldName = cut(field, ':');
      fields.push_back({fieldName, typeOf(field, request)});
    }
    formats_.emplace_back(id, name, std::move(fields));
    // The size after the append is the index plus one, so the first format gets 1. Ids must lie
    // below idLimit. A later line with the same ids takes over the place, though all() still lists
    // both.
    places_[static_cast<size_t>(id.main * idLimit + id.sub)] = static_cast<uint16_t>(formats_.size());
  }

  std::vector<MessageFormat> formats_;
  std::array<uint16_t, idLimit * idLimit> places_{};  // place in formats_ + 1, 0 for none
};

const Messages& requests() {
  static const Messages messages({"request", "lookup", "report"});
  return messages;
}
const Messages& lookUps() {
  static const Messages messages({"lookup"});
  return messages;
}
const Messages& reports() {
  static const Messages messages({"report"});
  return messages;
}
const Messages& replies() {
  static const Messages messages({"reply"});
  return messages;
}

}  // namespace

const MessageFormat* ProtocolCToS::get(MessageId message) { return requests().get(message); }
const std::vector<MessageFormat>& ProtocolCToS::all() { return requests().all(); }
bool ProtocolCToS::isLookUp(MessageId message) { return lookUps().get(message); }
bool ProtocolCToS::isReport(MessageId message) { return reports().get(message); }
const MessageFormat* ProtocolSToC::get(MessageId message) { return replies().get(message); }
const std::vector<MessageFormat>& ProtocolSToC::all() { return replies().all(); }

std::string ProtocolNote::get(MessageId message) {
  const MessageFormat* format = ProtocolCToS::get(message);
  // When a request and a reply share their ids, the request gives the name.
  if (!format) format = ProtocolSToC::get(message);
  if (!format) return {};
  const size_t end = format->name.find('_');
  std::string description;
  for (char c : format->name.substr(end + 1)) {
    // Each capital but the first letter starts a new word: CommitTask becomes "Commit task".
    if (std::isupper(static_cast<unsigned char>(c)) && !description.empty())
      description.append({' ', static_cast<char>(std::tolower(c))});
    else
      description.push_back(c);
  }
  return description + "(ProtocolDefine.MAIN_" + format->name.substr(0, end) + ",ProtocolDefine." +
         format->name + ")";
}
