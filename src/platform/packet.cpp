/*
 * Packs a table into a packet with its length in front, and takes such packets apart again.
 * write() appends directly to the output string: a placeholder for the length, the ids, each field
 * through putField(), then the cipher if it is on, and at last the true length. For received
 * bytes, next() finds the whole packets and gives views of their fields, which read() turns into a
 * record through a Reader. Texts pass through receivedText() on the way in, so ill-formed UTF-8
 * doesn't reach the record. The order of the format's fields is the only description of the
 * layout; nothing in a packet names a field or its type.
 */
#include "platform/packet.h"

#include <algorithm>
#include <bit>
#include <cstring>

#include "core/error.h"
#include "platform/utility.h"

// put() and take() copy numbers byte for byte as they lie in memory; 258 has to leave as 02 01 00
// 00.
static_assert(std::endian::native == std::endian::little, "numbers travel in the order of the machine");

namespace {

using Type = MessageFormat::Type;
using Length = uint32_t;

// Written whole by put(), so the order of the two members is the order on the wire. Being single
// bytes, they have no padding between them.
struct Ids {
  uint8_t main, sub;
};

// Fits only plain values without padding, since it appends the memory of the value as it is.
template <class T>
void put(std::string& out, T value) {
  out.append(reinterpret_cast<const char*>(&value), sizeof value);
}

// The length comes first so that the reader knows where the block ends: "hi" becomes 02 00 00 00
// 68 69.
void putBlock(std::string& out, std::string_view bytes) {
  put(out, static_cast<Length>(bytes.size()));
  out.append(bytes);
}

// Never returns, so the callers can go on as if the kind were right. The text tells the type of
// the value but not the value, which may be secret.
[[noreturn]] void mistyped(const MessageFormat& format, const MessageFormat::Field& field,
                           const Value& value) {
  fail(format.name + " needs " + field.name.toText() + " as " + MessageFormat::typeName(field.type) +
       ", got " + value.typeName());
}

// The index counts from 0 and the message from 1: index 2 is reported as entry 3.
[[noreturn]] void mistypedItem(const MessageFormat& format, const MessageFormat::Field& field, size_t index,
                               const Value& item) {
  fail(format.name + " needs " + field.name.toText() + " as " + MessageFormat::typeName(field.type) +
       ", but entry " + std::to_string(index + 1) + " is a " + item.typeName());
}

/// Writes a list: its length, then each item, which must be of the kind.
template <class Put>
void putList(std::string& out, const MessageFormat& format, const MessageFormat::Field& field,
             const Value& value, Value::Type kind, Put putItem) {
  if (!value.isTable()) mistyped(format, field, value);
  std::span<const Value> items = value.table().items();
  // The count leads the list, so that the reader can compare it with the bytes left before it
  // makes room for the items.
  put(out, static_cast<Length>(items.size()));
  for (const Value& item : items) {
    // The items lie side by side in the span, so the address of one gives its index. Items already
    // appended are removed by write() when this fails.
    if (item.type() != kind) mistypedItem(format, field, static_cast<size_t>(&item - items.data()), item);
    putItem(item);
  }
}

void putField(std::string& out, const MessageFormat& format, const MessageFormat::Field& field,
              const Value& value) {
  // Runs before each conversion of a single value; without it integerOr(0) would turn a wrong kind
  // into a 0 that looks like real data.
  auto need = [&](bool holds) {
    if (!holds) mistyped(format, field, value);
  };
  auto putInt = [&](const Value& v) { put(out, static_cast<int32_t>(v.integerOr(0))); };
  auto putText = [&](const Value& v) { putBlock(out, v.text()); };
  auto putBoolean = [&](const Value& v) { out.push_back(v.truthy()); };
  switch (field.type) {
    case Type::Int:
      need(value.isNumber());
      return putInt(value);
    case Type::Text:
      need(value.isText());
      return putText(value);
    case Type::Boolean:
      need(value.isBoolean());
      return putBoolean(value);
    case Type::Bytes:
      // The one field type that may be absent. Nil becomes a block of length 0, which the reader
      // gives back as nil; empty bytes thus arrive as nil as well.
      need(value.isNil() || value.isBytes() || value.isText());
      return putBlock(out, value.isBytes()  ? value.byteView()
                           : value.isText() ? value.text()
                                            : std::string_view());
    case Type::SecretText: {
      need(value.isText());
      // Done for this field even when the protocol cipher is off. The block holds the enciphered
      // bytes and their length, not those of the text.
      auto secret = PoktaCmUtil::EnCrypt(value.text(), PoktaCmUtil::getEncryptKey());
      check(secret.has_value(), format.name + ": " + field.name.toText() + " can't be enciphered");
      return putBlock(out, *secret);
    }
    case Type::Ints:
      return putList(out, format, field, value, Value::Type::Number, putInt);
    case Type::Texts:
      return putList(out, format, field, value, Value::Type::Text, putText);
    case Type::Booleans:
      return putList(out, format, field, value, Value::Type::Boolean, putBoolean);
  }
}

/// Length of the well-formed character at the front, 0 when there is none.
size_t characterAt(const unsigned char* p, size_t left) {
  // Checks that n bytes are there before it looks at them. The second byte has its own range,
  // since some lead bytes allow only part of 80 to BF; the others need just the bits 10 on top.
  auto follows = [&](size_t n, unsigned char low, unsigned char high) {
    if (left < n || p[1] < low || p[1] > high) return false;
    for (size_t i = 2; i < n; ++i)
      if ((p[i] & 0xC0) != 0x80) return false;
    return true;
  };
  unsigned char c = p[0];
  if (c < 0x80) return 1;
  // C0 and C1 are left out, because they could only spell ASCII characters in two bytes.
  if (c >= 0xC2 && c <= 0xDF) return follows(2, 0x80, 0xBF) ? 2 : 0;
  // After E0 a second byte below A0 would be a longer spelling of a shorter character, and after
  // ED one above 9F would be a surrogate. So E2 82 AC counts as 3, but ED A0 80, which would be
  // U+D800, as 0.
  if (c >= 0xE0 && c <= 0xEF) return follows(3, c == 0xE0 ? 0xA0 : 0x80, c == 0xED ? 0x9F : 0xBF) ? 3 : 0;
  // The same for four bytes: F0 needs at least 90, and F4 at most 8F, as Unicode ends at U+10FFFF.
  if (c >= 0xF0 && c <= 0xF4) return follows(4, c == 0xF0 ? 0x90 : 0x80, c == 0xF4 ? 0x8F : 0xBF) ? 4 : 0;
  return 0;
}

/// The number of leading bytes that are well-formed UTF-8.
size_t wellFormed(std::string_view text) {
  auto* p = reinterpret_cast<const unsigned char*>(text.data());
  size_t at = 0;
  while (at < text.size()) {
    uint64_t word;
    // Takes eight bytes at once when none has its top bit set, which means all are ASCII. Of 11
    // ASCII bytes the first 8 go this way and the last 3 one by one. The length test must come
    // first, or memcpy would read beyond the end.
    if (at + 8 <= text.size() && (std::memcpy(&word, p + at, 8), (word & 0x8080808080808080ull) == 0)) {
      at += 8;
      continue;
    }
    size_t length = characterAt(p + at, text.size() - at);
    if (!length) break;
    at += length;
  }
  return at;
}

/// The text, with U+FFFD for each byte that belongs to no character.
Value receivedText(std::string_view text) {
  size_t good = wellFormed(text);
  // A text without damage ends here, and no mended copy is built.
  if (good == text.size()) return text;
  std::string mended;
  while (true) {
    mended.append(text.substr(0, good));
    text.remove_prefix(good);
    if (text.empty()) return mended;
    mended.append("\xEF\xBF\xBD");
    // Drops a single byte, so that a good character right behind a bad byte survives: 61 FF 62
    // becomes 61 EF BF BD 62. A character cut off after E2 82 gives two marks, one for each byte.
    text.remove_prefix(1);
    good = wellFormed(text);
  }
}

/// Reads fields one after another. After the first that reaches beyond the end it gives empty values.
class Reader {
 public:
  explicit Reader(std::string_view bytes) : at_(bytes.data()), end_(at_ + bytes.size()) {}

  // Damaged bytes give empty values and no error, so the values mean something only if complete()
  // holds after the last field.
  Value field(Type type) {
    switch (type) {
      case Type::Int:
        return take<int32_t>();
      case Type::Text:
        return receivedText(block());
      case Type::Boolean:
        return take<uint8_t>() != 0;
      case Type::Bytes: {
        std::string_view bytes = block();
        return bytes.empty() ? Value() : Value::bytes(bytes);
      }
      case Type::SecretText: {
        auto text = PoktaCmUtil::DeCrypt(block(), PoktaCmUtil::getEncryptKey());
        // The position is still right, since the block could be taken; later fields are read
        // normally, but the record is refused in the end.
        if (!text) damaged_ = true;
        return receivedText(text.value_or(""));
      }
      case Type::Ints:
        // The first argument is the fewest bytes an item can take: 4 for a number, 4 for the
        // length of a text, 1 for a boolean.
        return list(sizeof(int32_t), [&] { return Value(take<int32_t>()); });
      case Type::Texts:
        return list(sizeof(Length), [&] { return receivedText(block()); });
      case Type::Booleans:
        return list(1, [&] { return Value(take<uint8_t>() != 0); });
    }
    return nil;
  }
  /// Everything was read and nothing is left.
  bool complete() const { return !damaged_ && at_ == end_; }

 private:
  size_t left() const { return static_cast<size_t>(end_ - at_); }
  // Moving to the end leaves no bytes for later fields, so nothing more is read from a position
  // that can't be right.
  void giveUp() {
    damaged_ = true;
    at_ = end_;
  }
  template <class T>
  T take() {
    T value = 0;
    if (left() < sizeof value) {
      giveUp();
    } else {
      // Nothing aligns the fields, so the number is copied instead of read in place.
      std::memcpy(&value, at_, sizeof value);
      at_ += sizeof value;
    }
    return value;
  }
  std::string_view block() {
    auto size = take<Length>();
    // A length of 10 with 6 bytes left gives up. The sizes are compared before the pointer moves,
    // so it never passes the end.
    if (size > left()) {
      giveUp();
      return {};
    }
    return {std::exchange(at_, at_ + size), size};
  }
  /// The count is believed only as far as the bytes can hold so many items.
  template <class Item>
  Value list(size_t smallestItem, Item item) {
    auto count = take<Length>();
    // With 8 bytes left, a list of numbers can hold 2; a count of 3 is refused before any memory
    // is reserved for it. Dividing also avoids a product that might overflow.
    if (count > left() / smallestItem) {
      giveUp();
      count = 0;
    }
    Table::Items items;
    items.reserve(count);
    for (Length i = 0; i < count; ++i) items.push_back(item());
    return make<Table>(std::move(items));
  }

  const char* at_;
  const char* end_;
  bool damaged_ = false;
};

}  // namespace

MessageFormat::MessageFormat(MessageId id, std::string_view name, std::vector<Field> fieldList)
    : id(id), name(name), fields(std::move(fieldList)), model(make<Table>()) {
  // The ids go in before the fields, and the fields in wire order, because setField() finds a
  // field by its index and not by its name.
  model->set("MainId", id.main);
  model->set("SubId", id.sub);
  for (const Field& field : fields) model->set(field.name, true);
  for (const Field& field : fields) model->remove(field.name);  // leaves its place
}

const char* MessageFormat::typeName(Type type) {
  switch (type) {
    case Type::Int:
      return "int";
    case Type::Text:
      return "String";
    case Type::Boolean:
      return "boolean";
    case Type::Bytes:
      return "byte[]";
    case Type::SecretText:
      return "String (enciphered)";
    case Type::Ints:
      return "int[]";
    case Type::Texts:
      return "String[]";
    case Type::Booleans:
      return "boolean[]";
  }
  return "";
}

// Names of the format pass although they have no value, as with absent bytes; a misspelt name
// fails and is quoted in the error.
void MessageRecord::onAbsent(std::string_view name) const {
  auto isIt = [&](const MessageFormat::Field& field) { return field.name.text() == name; };
  if (name != "MainId" && name != "SubId" && std::none_of(format_.fields.begin(), format_.fields.end(), isIt))
    fail(format_.name + " has no field '" + std::string(name) + "'");
}

void Packet::write(std::string& out, const MessageFormat& format, const Table& fields) {
  const size_t start = out.size();
  try {
    // Holds the place of the length, which is known only after the fields and the cipher.
    put(out, Length());
    put(out, Ids{static_cast<uint8_t>(format.id.main), static_cast<uint8_t>(format.id.sub)});
    for (const MessageFormat::Field& field : format.fields) putField(out, format, field, fields[field.name]);
    const size_t body = start + sizeof(Length);
    if (PoktaCmUtil::getEncryptProtocol()) {
      auto secret = PoktaCmUtil::EnCrypt(std::string_view(out).substr(body), PoktaCmUtil::getEncryptKey());
      check(secret.has_value(), format.name + " can't be enciphered");
      // The enciphered body may differ in size from the plain one. The length in front stays
      // readable, as the receiver needs it to find the end of the packet.
      out.replace(body, out.npos, *secret);
    }
    const size_t size = out.size() - body;
    // Checked on the final size, the same number that next() compares with its limit.
    check(size <= maxSize, format.name + " is too long to be sent");
    const auto length = static_cast<Length>(size);
    std::memcpy(out.data() + start, &length, sizeof length);
  } catch (...) {
    // Takes back the unfinished packet, whichever step failed, and keeps those appended before it.
    out.resize(start);
    throw;
  }
}

Ref<MessageRecord> Packet::read(const MessageFormat& format, std::string_view fields) {
  Reader reader(fields);
  auto record = make<MessageRecord>(format);
  for (size_t i = 0; i < format.fields.size(); ++i) record->setField(i, reader.field(format.fields[i].type));
  // Too few bytes and bytes left over are both refused, so a record is either whole or not given
  // at all.
  return reader.complete() ? record : nullptr;
}

std::optional<Packet::Message> Packet::Splitter::next() {
  while (!broken_) {
    std::string_view rest = std::string_view(bytes_).substr(at_);
    Length length = 0;
    // Until four bytes are there the length stays 0, and the test below leaves them waiting for
    // the rest.
    if (rest.size() >= sizeof length) std::memcpy(&length, rest.data(), sizeof length);
    broken_ = length > maxSize;
    // A length of 6 needs 10 bytes in all: with 9 the packet waits, with 10 it is taken. Erasing
    // only here keeps the views of earlier messages in place while whole packets remain.
    if (broken_ || rest.size() < sizeof length + length) {
      bytes_.erase(0, at_);
      at_ = 0;
      return {};
    }
    // Moves on before the packet is examined, so a damaged one isn't met again in the next round.
    at_ += sizeof length + length;
    std::string_view body = rest.substr(sizeof length, length);
    if (PoktaCmUtil::getEncryptProtocol()) {
      auto plain = PoktaCmUtil::DeCrypt(body, PoktaCmUtil::getEncryptKey());
      // Kept in a member because the message given out points into it. A failed cipher leaves it
      // empty, which the size test below treats as damage.
      plain_ = plain ? std::move(*plain) : "";
      body = plain_;
    }
    if (body.size() >= sizeof(Ids))
      return Message{{static_cast<uint8_t>(body[0]), static_cast<uint8_t>(body[1])},
                     body.substr(sizeof(Ids))};
    reportError("dropped a packet that can't be read");
  }
  // Reached only when an earlier call found the stream broken; from then on no message is given.
  return {};
}
