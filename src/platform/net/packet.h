// Messages on the wire, for both ends. A packet is its length, the two ids of the message and its fields one
// after another, as the message's format lists them; with the protocol cipher on, all behind the length is
// enciphered.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/value.h"
#include "platform/net/messageid.h"

/// What a message carries, in wire order.
struct MessageFormat {
  enum class Type : uint8_t {
    Int,
    Text,
    Boolean,
    Bytes,       // an empty block is an absent field
    SecretText,  // enciphered in the packet, a text at both ends
    Ints,
    Texts,
    Booleans
  };
  struct Field {
    Value name;
    Type type;
  };

  MessageFormat(MessageId id, std::string_view name, std::vector<Field> fields);
  /// Gives a type's name: "int", "String[]" and so on.
  static const char* typeName(Type type);
  /// Gives what a field holds before it is set: 0, false, an empty text or list; nil for bytes.
  static Value emptyValue(Type type);

  MessageId id;
  std::string name;
  std::vector<Field> fields;
  Ref<Table> model;  // what every record of the message starts as
};

/// Finds the format of a message. Gives null when no such message is wanted.
using FormatLookup = const MessageFormat* (*)(MessageId message);

/// A message as a table: one entry for each field, and `MainId` and `SubId`. Reading a name that the message
/// doesn't have is a script error; handlers may add names of their own. The format must outlive the record.
class MessageRecord : public Table {
 public:
  explicit MessageRecord(const MessageFormat& format) : Table(*format.model), format_(format) {}
  void setField(size_t index, Value value) { setAtPlace(index + firstPlace, std::move(value)); }
  static constexpr size_t firstPlace = 2;  // behind the ids

 protected:
  void onAbsent(std::string_view name) const override;

 private:
  const MessageFormat& format_;
};

namespace Packet {
constexpr size_t maxSize = 8 << 20;

/// Appends the message, ready to be sent. A missing field or one of the wrong kind is a script error that
/// names it, never its value; then nothing is appended.
void write(std::string& out, const MessageFormat& format, const Table& fields);

/// Reads the fields of a message. Gives null when the bytes are not exactly those of the format.
Ref<MessageRecord> read(const MessageFormat& format, std::string_view fields);

struct Message {
  MessageId id;
  std::string_view fields;
};
/// Takes packets from a stream of received bytes.
class Splitter {
 public:
  /// What a packet that can't be read does: it is reported and passed over, or ends the stream.
  enum class Damage { PassOver, EndStream };
  explicit Splitter(Damage damage = Damage::PassOver) : damage_(damage) {}

  void add(std::string_view bytes) { bytes_.append(bytes); }
  /// Takes the next whole message. Its bytes hold until the next call.
  std::optional<Message> next();
  /// Tells whether the stream made no sense, so that what follows can't be read.
  bool broken() const { return broken_; }

 private:
  Damage damage_;
  std::string bytes_, plain_;
  size_t at_ = 0;
  bool broken_ = false;
};
}  // namespace Packet
