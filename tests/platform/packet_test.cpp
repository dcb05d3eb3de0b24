/*
 * Sends messages through the whole way and back: Packet::write turns a table into bytes, a
 * Splitter cuts the stream into messages, and Packet::read makes a record of the fields again.
 * Most tests share one format, bag, whose values come from bagFields() and are checked by
 * expectBag(), so these three have to change together. The key and the switch for enciphering are
 * set through static functions and outlast a test, so the order in which they are set matters.
 */
#include "platform/net/packet.h"

#include <gtest/gtest.h>

#include "core/error.h"
#include "platform/device/utility.h"
#include "tests/support/errors.h"

namespace {

using Type = MessageFormat::Type;

// Has one field of each type but SecretText. The pair of ids comes back in the record as MainId 21
// and SubId 4.
const MessageFormat bag({21, 4}, "PLAYER_GetPackListOk",
                        {{"nCount", Type::Int},
                         {"sOwner", Type::Text},
                         {"bFull", Type::Boolean},
                         {"vbyInfo", Type::Bytes},
                         {"vnId", Type::Ints},
                         {"vsName", Type::Texts},
                         {"vbNew", Type::Booleans}});

// The values include awkward ones: text beyond ASCII, a negative number, an empty text, and bytes
// that start with a zero, which is why their length of 3 is given.
Ref<Table> bagFields() {
  return table({{"nCount", 2},
                {"sOwner", "Lin 战士"},
                {"bFull", true},
                {"vbyInfo", Value::bytes(std::string_view("\0\xFF\x01", 3))},
                {"vnId", list({7, -8})},
                {"vsName", list({"rifle", ""})},
                {"vbNew", list({true, false})}});
}

std::string packet(const MessageFormat& format, const Ref<Table>& fields) {
  std::string bytes;
  Packet::write(bytes, format, *fields);
  return bytes;
}

// Gives null in three cases: no whole message has come, its id is not that of the format, or
// Packet::read refuses the fields.
Ref<MessageRecord> received(const MessageFormat& format, std::string_view bytes) {
  Packet::Splitter splitter;
  splitter.add(bytes);
  auto message = splitter.next();
  return message && message->id == format.id ? Packet::read(format, message->fields) : nullptr;
}

// Gives an empty text when no error is thrown. Exceptions other than ScriptError pass through.
std::string errorOf(const std::function<void()>& work) {
  try {
    work();
  } catch (const ScriptError& error) {
    return error.what();
  }
  return "";
}

void expectBag(const Ref<MessageRecord>& record) {
  // Leaves only this function, not the test that called it, but keeps the lines below from using
  // an empty record. Lists in the record count from 1, so vnId[2] is -8.
  ASSERT_TRUE(record);
  EXPECT_EQ(record->get("MainId"), Value(21));
  EXPECT_EQ(record->get("SubId"), Value(4));
  EXPECT_EQ(record->get("nCount"), Value(2));
  EXPECT_EQ(record->get("sOwner"), Value("Lin 战士"));
  EXPECT_EQ(record->get("bFull"), Value(true));
  EXPECT_EQ(record->get("vbyInfo").byteView(), std::string_view("\0\xFF\x01", 3));
  EXPECT_EQ(record->get("vnId")[2], Value(-8));
  EXPECT_EQ(record->get("vsName")[1], Value("rifle"));
  EXPECT_EQ(record->get("vsName")[2], Value(""));
  EXPECT_EQ(record->get("vbNew")[2], Value(false));
}

TEST(Packet, CarriesEveryKindOfField) { expectBag(received(bag, packet(bag, bagFields()))); }

TEST(Packet, TravelsEnciphered) {
  PoktaCmUtil::setEncryptKey("protocol key");
  PoktaCmUtil::setEncryptProtocol(true);
  std::string bytes = packet(bag, bagFields());
  EXPECT_EQ(bytes.find("rifle"), bytes.npos);
  expectBag(received(bag, bytes));

  const auto& errors = expectErrors();
  std::string damaged = bytes;
  // Flips a single bit in the middle of the message.
  damaged[damaged.size() / 2] ^= 1;
  Packet::Splitter splitter;
  splitter.add(damaged + bytes);  // the damaged one is passed over, the next one arrives
  auto message = splitter.next();
  ASSERT_TRUE(message);
  expectBag(Packet::read(bag, message->fields));
  EXPECT_EQ(errors.size(), 1u);
  // Later tests write plain messages, and the switch would otherwise stay on for them.
  PoktaCmUtil::setEncryptProtocol(false);
}

TEST(Packet, EnciphersSecretTextsInsideTheMessage) {
  PoktaCmUtil::setEncryptKey("protocol key");
  // SecretText is enciphered with the key by itself, even though the enciphering of whole messages
  // is off here. Read with another key, the message is refused rather than giving a wrong text.
  const MessageFormat over({65, 7}, "ARENA_GameOver", {{"vbyWinnerId", Type::SecretText}});
  std::string bytes = packet(over, table({{"vbyWinnerId", "1234567"}}));
  EXPECT_EQ(bytes.find("1234567"), bytes.npos);
  EXPECT_EQ(received(over, bytes)->get("vbyWinnerId"), Value("1234567"));
  PoktaCmUtil::setEncryptKey("another key");
  EXPECT_FALSE(received(over, bytes));
}

TEST(Packet, RecordKnowsItsFields) {
  auto fields = bagFields();
  fields->remove("vbyInfo");
  fields->set("vnId", list({}));
  auto record = received(bag, packet(bag, fields));
  EXPECT_TRUE(record->get("vbyInfo").isNil());  // an empty block is an absent field
  // Unlike the empty block of bytes, an empty list arrives as a list with no entries.
  EXPECT_EQ(record->get("vnId").table().count(), 0);
  EXPECT_EQ(errorOf([&] { record->get("nCuont"); }), "PLAYER_GetPackListOk has no field 'nCuont'");
  record->set("vsInfo", list({"a"}));  // handlers add what they have worked out
  EXPECT_EQ(record->get("vsInfo")[1], Value("a"));
  EXPECT_EQ(record->get("nCount"), Value(2));
  record->set("vbyInfo", Value::bytes("late"));
  EXPECT_EQ(received(bag, packet(bag, record))->get("vbyInfo").byteView(),
            "late");  // whatever its place by now
}

TEST(Packet, WholeNumbersAreRoundedDownAndClamped) {
  const MessageFormat numbers({1, 1}, "NUMBERS", {{"vn", Type::Ints}});
  auto record = received(numbers, packet(numbers, table({{"vn", list({1.9, -1.1, 1e12, -1e12})}})));
  // Rounding goes down, not towards zero, so -1.1 becomes -2. The lowest int is written as a
  // difference because 2147483648 does not fit into an int.
  for (int i = 1; int expected : {1, -2, 2147483647, -2147483647 - 1})
    EXPECT_EQ(record->get("vn")[i++], Value(expected));
}

TEST(Packet, WrongFieldsAreNamedButNeverQuoted) {
  const struct {
    const char* field;
    Value value;
    const char* error;
  } cases[] = {
      {"nCount", nil, "PLAYER_GetPackListOk needs nCount as int, got nil"},
      {"sOwner", 5, "PLAYER_GetPackListOk needs sOwner as String, got number"},
      {"bFull", "secret", "PLAYER_GetPackListOk needs bFull as boolean, got string"},
      {"vnId", 7, "PLAYER_GetPackListOk needs vnId as int[], got number"},
      {"vsName", list({"a", 2}), "PLAYER_GetPackListOk needs vsName as String[], but entry 2 is a number"},
  };
  for (const auto& c : cases) {
    auto fields = bagFields();
    fields->set(c.field, c.value);
    // Text that is already in the buffer must survive a failed write, even if the wrong field
    // comes late, as vsName does behind five good ones.
    std::string out = "before";
    EXPECT_EQ(errorOf([&] { Packet::write(out, bag, *fields); }), c.error);
    EXPECT_EQ(out, "before");
  }
}

TEST(Packet, TextsBecomeValidUtf8) {
  const MessageFormat text({1, 1}, "TEXT", {{"s", Type::Text}});
  // The replacement character U+FFFD in UTF-8. Each byte that cannot be used gives one of its own,
  // so a character cut after two of its three bytes becomes two.
  const std::string bad = "\xEF\xBF\xBD";
  const std::pair<std::string, std::string> cases[] = {
      {"plain text of more than eight", "plain text of more than eight"},
      {"é战\xF0\x9F\x98\x80", "é战\xF0\x9F\x98\x80"},
      {"a\xFFz", "a" + bad + "z"},
      {"cut \xE6\x88", "cut " + bad + bad},
      {"\xC0\xAF", bad + bad},                                       // a slash in too many bytes
      {"\xED\xA0\x80 1234567890", bad + bad + bad + " 1234567890"},  // half a surrogate pair
      {"\xF4\x90\x80\x80", bad + bad + bad + bad},                   // beyond the last character
  };
  for (const auto& [sent, seen] : cases)
    EXPECT_EQ(received(text, packet(text, table({{"s", sent}})))->get("s"), Value(seen));
}

TEST(Packet, AnyCutOrLengthenedMessageIsRefused) {
  std::string bytes = packet(bag, bagFields());
  // Packet::read takes the fields alone, without the 6 bytes that come before them. The view
  // points into bytes, which has to stay unchanged.
  std::string_view fields = std::string_view(bytes).substr(6);
  ASSERT_TRUE(Packet::read(bag, fields));
  for (size_t size = 0; size < fields.size(); ++size)
    EXPECT_FALSE(Packet::read(bag, fields.substr(0, size))) << size;
  EXPECT_FALSE(Packet::read(bag, std::string(fields) + "x"));
}

TEST(Packet, ArrivesInAnyPieces) {
  std::string bytes = packet(bag, bagFields()) + packet(bag, bagFields());
  Packet::Splitter splitter;
  int messages = 0;
  for (char c : bytes) {
    // The view covers only c, which is gone after this pass, so the splitter has to keep the byte
    // itself.
    splitter.add({&c, 1});
    while (auto message = splitter.next()) {
      expectBag(Packet::read(bag, message->fields));
      ++messages;
    }
  }
  EXPECT_EQ(messages, 2);
}

TEST(Packet, AnImpossibleLengthBreaksTheStream) {
  Packet::Splitter splitter;
  splitter.add("\xFF\xFF\xFF\x7F and more");
  EXPECT_FALSE(splitter.next());
  // next() also gives nothing while a message is merely incomplete; broken() tells the two cases
  // apart.
  EXPECT_TRUE(splitter.broken());
}

}  // namespace
