/*
 * Turns tables into packets and received bytes back into tables, both led by the field list of a
 * MessageFormat. Packet::write has a Writer append the fields, enciphers what stands behind the
 * length if the protocol cipher is on, and fills in the length last. In the other direction a
 * Splitter cuts the stream into packets, undoes that cipher and gives out the ids with a view of
 * the field bytes, from which Packet::read makes a record through a Reader. Records keep their
 * fields at fixed places behind the two ids, and both write and read count on these places.
 */
#include "platform/net/packet.h"

#include <algorithm>
#include <bit>
#include <cstring>

#include "core/error.h"
#include "core/utf8.h"
#include "platform/device/utility.h"

// put() and take() copy numbers just as memory holds them, without swapping: a length of 6 must
// leave as 06 00 00 00.
static_assert(std::endian::native == std::endian::little, "numbers travel in the order of the machine");

namespace {

using Type = MessageFormat::Type;
using Length = uint32_t;

/// Appends the fields of one message. Values of the wrong kind are errors that name the field.
class Writer {
 public:
  Writer(std::string& out, const MessageFormat& format) : out_(out), size_(out.size()), format_(format) {}
  // Cuts off the spare room, also when an error unwinds. Until then the string's size says nothing
  // about how much was written.
  ~Writer() { out_.resize(size_); }

  template <class T>
  void put(T value) {
    std::memcpy(room(sizeof value), &value, sizeof value);
  }
  // A block is its length and then its bytes: "abc" becomes 03 00 00 00 61 62 63. The bytes must
  // not lie in the output itself, which may move as it grows.
  void putBlock(std::string_view bytes) {
    put(static_cast<Length>(bytes.size()));
    bytes.copy(room(bytes.size()), bytes.size());
  }

  void putField(const MessageFormat::Field& field, const Value& value) {
    // Each kind is checked before it is converted, because a conversion such as integerOr(0) would
    // quietly send a 0 for a wrong value.
    auto need = [&](bool holds) {
      if (!holds) [[unlikely]]
        fail(wish(field) + ", got " + value.typeName());
    };
    auto putInt = [&](const Value& v) { put(static_cast<int32_t>(v.integerOr(0))); };
    auto putText = [&](const Value& v) { putBlock(v.text()); };
    auto putBoolean = [&](const Value& v) { put(v.truthy()); };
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
        need(value.isNil() || value.isBytes() || value.isText());
        // Nil travels as a block of length 0. The reader turns such a block into nil, so empty
        // bytes arrive as nil too.
        return putBlock(value.isBytes() ? value.byteView() : value.isText() ? value.text() : "");
      case Type::SecretText: {
        need(value.isText());
        // This cipher covers the one field and works whether or not the protocol cipher is on;
        // with both on, the text is enciphered twice. The block's length is that of the enciphered
        // bytes.
        auto secret = PoktaCmUtil::EnCrypt(value.text(), PoktaCmUtil::getEncryptKey());
        check(secret.has_value(), wish(field) + ", which failed");
        return putBlock(*secret);
      }
      case Type::Ints:
        return putList(field, value, Value::Type::Number, putInt);
      case Type::Texts:
        return putList(field, value, Value::Type::Text, putText);
      case Type::Booleans:
        return putList(field, value, Value::Type::Boolean, putBoolean);
    }
  }

 private:
  template <class Put>
  void putList(const MessageFormat::Field& field, const Value& value, Value::Type kind, Put putItem) {
    if (!value.isTable()) fail(wish(field) + ", got " + value.typeName());
    std::span<const Value> items = value.table().items();
    put(static_cast<Length>(items.size()));
    for (const Value& item : items) {
      // The error counts entries from 1: a wrong items[2] is reported as entry 3. What was written
      // of the list by then is removed by Packet::write.
      if (item.type() != kind) [[unlikely]]
        fail(wish(field) + ", but entry " + std::to_string(&item - items.data() + 1) + " is a " +
             item.typeName());
      putItem(item);
    }
  }
  std::string wish(const MessageFormat::Field& field) const {
    return format_.name + " needs " + field.name.toText() + " as " + MessageFormat::typeName(field.type);
  }
  // Gives the start of the reserved bytes and moves the end behind them. The pointer holds only
  // until the next call, which may move the string.
  char* room(size_t bytes) {
    if (out_.size() - size_ < bytes) [[unlikely]]
      grow(bytes);
    return out_.data() + std::exchange(size_, size_ + bytes);
  }
  // Doubling keeps regrowth rare in long messages. With 10 bytes written and 4 wanted, the string
  // grows to 14 * 2 + 1024 = 1052 bytes.
  void grow(size_t bytes) { out_.resize((size_ + bytes) * 2 + 1024); }

  std::string& out_;
  size_t size_;  // out_ is longer while there is room for more
  const MessageFormat& format_;
};

// The mending pass runs only when the well-formed part ends before the text does.
Value receivedText(std::string_view text) {
  return wellFormedSize(text) == text.size() ? Value(text) : Value(mendUtf8(text));
}

/// Reads fields one after another. From the first that reaches beyond the end on it gives empty values.
class Reader {
 public:
  explicit Reader(std::string_view bytes) : at_(bytes.data()), end_(at_ + bytes.size()) {}

  // Bad bytes raise no error here. The caller reads all fields and then asks complete() whether
  // the values count.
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
        // The block itself had a good length, so reading goes on behind it; the mark alone makes
        // complete() say no.
        if (!text) damaged_ = true;
        return receivedText(text.value_or(""));
      }
      case Type::Ints:
        return list(sizeof(int32_t), [&] { return Value(take<int32_t>()); });
      case Type::Texts:
        // A text takes at least the four bytes of its length, even when it is empty.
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
  // With nothing left, each later take() of a number fails too, so one bad length can't make the
  // following fields read from a wrong position.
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
      // Fields follow each other without padding, so a number may lie at any address and has to be
      // copied out.
      std::memcpy(&value, at_, sizeof value);
      at_ += sizeof value;
    }
    return value;
  }
  std::string_view block() {
    auto size = take<Length>();
    // Compares sizes and not pointers, since at_ + size could point far outside the buffer.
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
    // With 12 bytes left and items of at least 4, a count above 3 gives up. This comes before
    // reserve(), which would otherwise ask for memory by an unchecked count.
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
  // The ids must be set first: they take places 0 and 1, so that field 0 lies at firstPlace, which
  // is 2, and the others follow in wire order.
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

Value MessageFormat::emptyValue(Type type) {
  switch (type) {
    case Type::Int:
      return 0;
    case Type::Boolean:
      return false;
    case Type::Text:
    case Type::SecretText:
      return "";
    case Type::Bytes:
      return nil;
    default:
      // A new table for each call, so no two callers share one list.
      return make<Table>();
  }
}

// A field of the format may be absent, such as bytes that came as an empty block, so its name
// passes without an error. Only names outside the format fail.
void MessageRecord::onAbsent(std::string_view name) const {
  auto isIt = [&](const MessageFormat::Field& field) { return field.name.text() == name; };
  if (name != "MainId" && name != "SubId" && std::none_of(format_.fields.begin(), format_.fields.end(), isIt))
    fail(format_.name + " has no field '" + std::string(name) + "'");
}

void Packet::write(std::string& out, const MessageFormat& format, const Table& fields) {
  const size_t start = out.size(), body = start + sizeof(Length);
  try {
    {
      // The inner block ends the Writer before out.size() is used below; with its spare room still
      // there, the cipher and the length would take in bytes that aren't part of the message.
      Writer writer(out, format);
      writer.put(Length());  // known at the end
      // Each id travels as one byte, so only 0 to 255 arrive unchanged.
      writer.put(static_cast<uint8_t>(format.id.main));
      writer.put(static_cast<uint8_t>(format.id.sub));
      size_t place = MessageRecord::firstPlace;
      for (const MessageFormat::Field& field : format.fields)
        writer.putField(field, fields.getAtPlace(place++, field.name));
    }
    if (PoktaCmUtil::getEncryptProtocol()) {
      auto secret = PoktaCmUtil::EnCrypt(std::string_view(out).substr(body), PoktaCmUtil::getEncryptKey());
      check(secret.has_value(), format.name + " can't be enciphered");
      out.replace(body, out.npos, *secret);
    }
    // Measured after enciphering, which may change the size, because the receiver compares this
    // same length with maxSize.
    check(out.size() - body <= maxSize, format.name + " is too long to be sent");
    const auto length = static_cast<Length>(out.size() - body);
    // Unenciphered, a message with the ids 1 and 2 and one Int of 5 is now 06 00 00 00 01 02 05 00
    // 00 00.
    std::memcpy(out.data() + start, &length, sizeof length);
  } catch (...) {
    // Packets that were already in the string stay; only the unfinished one goes.
    out.resize(start);
    throw;
  }
}

Ref<MessageRecord> Packet::read(const MessageFormat& format, std::string_view fields) {
  Reader reader(fields);
  auto record = make<MessageRecord>(format);
  for (size_t i = 0; i < format.fields.size(); ++i) record->setField(i, reader.field(format.fields[i].type));
  // Bytes left over count as damage just like missing ones, so a format that differs in length
  // between the two ends shows up here.
  return reader.complete() ? record : nullptr;
}

// The views given out point into `bytes_` or `plain_`, so a message must be used up before more
// bytes are added or the next one is taken.
std::optional<Packet::Message> Packet::Splitter::next() {
  constexpr size_t ids = 2;
  while (!broken_) {
    std::string_view rest = std::string_view(bytes_).substr(at_);
    Length length = 0;
    // With fewer than four bytes the length stays 0, and the size test below then waits for more.
    if (rest.size() >= sizeof length) std::memcpy(&length, rest.data(), sizeof length);
    // A length beyond the limit breaks the stream at once, without waiting for so many bytes to
    // come.
    broken_ = length > maxSize;
    if (broken_ || rest.size() < sizeof length + length) break;
    at_ += sizeof length + length;
    std::string_view body = rest.substr(sizeof length, length);
    if (PoktaCmUtil::getEncryptProtocol()) {
      // A failed cipher leaves an empty body, which is too short for the ids and so ends up with
      // the damaged packets below.
      plain_ = PoktaCmUtil::DeCrypt(body, PoktaCmUtil::getEncryptKey()).value_or("");
      body = plain_;
    }
    if (body.size() >= ids)
      return Message{{static_cast<uint8_t>(body[0]), static_cast<uint8_t>(body[1])}, body.substr(ids)};
    // The length was plausible, so the start of the next packet is known and reading can go on
    // there.
    if (damage_ == Damage::PassOver)
      reportError("dropped a packet that can't be read");
    else
      broken_ = true;
  }
  // Used packets are erased together once no whole one is left, which spares moving the rest for
  // each message.
  bytes_.erase(0, std::exchange(at_, 0));
  return {};
}
