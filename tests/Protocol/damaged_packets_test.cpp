// Damaged packets of every message, made from whole ones by chance. Whatever comes, the reader gives a whole
// record or none. MUTATIONS=500000 build/sanitize/tests --gtest_filter='Damage*' looks longer.
#include <gtest/gtest.h>

#include <cstdlib>

#include "Protocol/MessageSchema.h"
#include "core/error.h"
#include "core/random.h"
#include "core/utf8.h"
#include "platform/device/utility.h"
#include "tests/support/errors.h"

namespace {

using Type = MessageFormat::Type;

// The length runs from 0 to most, both included, and each byte can have any value, so the result
// is often not valid UTF-8.
std::string anyBytes(int most) {
  std::string bytes(static_cast<size_t>(Random::whole(0, most)), 0);
  for (char& c : bytes) c = static_cast<char>(Random::whole(0, 255));
  return bytes;
}

Value anyValue(Type type) {
  auto list = [](auto item) {
    auto result = make<Table>();
    // Lists have 0 to 4 items, and each list draws its own length. The lists of one packet
    // therefore often differ in length, and the reader has to accept that.
    for (int left = Random::whole(0, 4); left > 0; --left) result->append(item());
    return result;
  };
  auto number = [] { return Value(Random::whole(-1'000'000'000, 1'000'000'000)); };
  auto text = [] { return Value(anyBytes(20)); };
  auto boolean = [] { return Value(Random::whole(0, 1) == 1); };
  switch (type) {
    case Type::Int:
      return number();
    case Type::Boolean:
      return boolean();
    case Type::Bytes:
      return Value::bytes(anyBytes(40));
    case Type::Ints:
      return list(number);
    case Type::Texts:
      return list(text);
    case Type::Booleans:
      return list(boolean);
    default:
      return text();
  }
}

std::string anyPacket(const std::vector<MessageFormat>& formats) {
  const MessageFormat& format =
      formats[static_cast<size_t>(Random::whole(0, static_cast<int>(formats.size()) - 1))];
  auto fields = make<Table>();
  // Each field of the chosen format gets a value, so an undamaged packet is complete.
  for (const auto& field : format.fields) fields->set(field.name, anyValue(field.type));
  std::string packet;
  Packet::write(packet, format, *fields);
  return packet;
}

/// Changes bytes, takes some away, puts some in, or writes a number where a length may stand.
void damage(std::string& bytes) {
  // The loop stops once an erasure has left nothing, because there would be no position left to
  // choose.
  for (int times = Random::whole(1, 3); times > 0 && !bytes.empty(); --times) {
    const auto at = static_cast<size_t>(Random::whole(0, static_cast<int>(bytes.size()) - 1));
    const auto count = static_cast<size_t>(Random::whole(1, 8));
    switch (Random::whole(0, 3)) {
      case 0:
        bytes[at] = static_cast<char>(Random::whole(0, 255));
        break;
      case 1:
        bytes.erase(at, count);
        break;
      case 2:
        bytes.insert(at, anyBytes(8));
        break;
      default:
        // Zero, one, the edges of signed and unsigned 32-bit numbers, and the packet's present
        // size: values at which arithmetic on lengths tends to go wrong.
        const uint32_t numbers[] = {0,          1,          0x7FFFFFFF,
                                    0x80000000, 0xFFFFFFFF, static_cast<uint32_t>(bytes.size())};
        // Near the end fewer than four bytes are there to be replaced, so the packet grows. At the
        // last byte one goes and four come.
        bytes.replace(at, 4, reinterpret_cast<const char*>(&numbers[Random::whole(0, 5)]), 4);
    }
  }
}

bool isOfType(const Value& value, Type type) {
  auto consistsOf = [&](Value::Type kind) {
    if (!value.isTable()) return false;
    for (const Value& item : value.table().items())
      if (item.type() != kind || (item.isText() && wellFormedSize(item.text()) != item.text().size()))
        return false;
    // The length must equal the number of entries, so a list with gaps or with keys outside the
    // sequence does not pass.
    return value.table().length() == value.table().count();
  };
  switch (type) {
    case Type::Int:
      return value.isNumber();
    case Type::Boolean:
      return value.isBoolean();
    case Type::Bytes:
      // An empty byte field is read as nil. Bytes that are present must therefore hold something.
      return value.isNil() || !value.byteView().empty();
    case Type::Ints:
      return consistsOf(Value::Type::Number);
    case Type::Texts:
      return consistsOf(Value::Type::Text);
    case Type::Booleans:
      return consistsOf(Value::Type::Boolean);
    default:
      return value.isText() && wellFormedSize(value.text()) == value.text().size();
  }
}

/// Reads all that the bytes hold, as they come in pieces. Gives the number of messages.
int readAll(std::string_view bytes, FormatLookup formatOf) {
  Packet::Splitter splitter;
  int messages = 0;
  while (!bytes.empty()) {
    // Pieces of 1 to 200 bytes cut messages at arbitrary places. The splitter has to keep the
    // unfinished rest until the next piece comes.
    const size_t piece = std::min(bytes.size(), static_cast<size_t>(Random::whole(1, 200)));
    splitter.add(bytes.substr(0, piece));
    bytes.remove_prefix(piece);
    // One piece can complete several messages, so the splitter is asked until it has no more.
    while (auto message = splitter.next()) {
      const MessageFormat* format = formatOf(message->id);
      // An unknown id or fields that cannot be read give no record. Such a message is passed over
      // without being counted; a record that does come is checked field by field.
      auto record = format ? Packet::read(*format, message->fields) : nullptr;
      if (!record) continue;
      ++messages;
      for (const auto& field : format->fields)
        EXPECT_TRUE(isOfType(record->get(field.name), field.type))
            << format->name << " " << field.name.text();
    }
  }
  return messages;
}

TEST(DamagedPackets, GiveAWholeRecordOrNone) {
  expectErrors();
  PoktaCmUtil::setEncryptKey("key");
  const char* rounds = std::getenv("MUTATIONS");
  // A value of MUTATIONS that is not a number becomes 0, and then no round is run.
  for (int left = rounds ? std::atoi(rounds) : 3000; left > 0; --left) {
    // A quarter of the rounds take client requests, the rest server replies. Encryption is on in
    // one round of sixteen, which falls among the replies: 17 % 16 is 1, and 17 % 4 is not 0.
    const bool request = left % 4 == 0;
    PoktaCmUtil::setEncryptProtocol(left % 16 == 1);
    const auto& formats = request ? ProtocolCToS::all() : ProtocolSToC::all();
    const FormatLookup formatOf = request ? ProtocolCToS::get : ProtocolSToC::get;
    std::string bytes = anyPacket(formats);
    // The whole packet must be read as exactly one message first. Otherwise a reader that refuses
    // everything would pass the test.
    ASSERT_EQ(readAll(bytes, formatOf), 1);
    damage(bytes);
    // A whole packet follows the damaged one, so the reader also has to cope with what comes
    // after. The count is not checked, because a damaged length can swallow the second packet.
    readAll(bytes + anyPacket(formats), formatOf);
  }
  // The setting is shared by the whole process and would otherwise reach later tests.
  PoktaCmUtil::setEncryptProtocol(false);
}

}  // namespace
