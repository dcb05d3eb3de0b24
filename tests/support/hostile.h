// Messages of a server that has lost its mind: right by the schema, and wrong in every other way.
#pragma once

#include <sys/time.h>

#include <cstdio>
#include <cstdlib>
#include <string>

#include "Protocol/MessageSchema.h"
#include "core/random.h"
#include "platform/device/utility.h"
#include "platform/io/files.h"
#include "platform/io/json.h"
#include "server/Replies.h"

namespace Hostile {

// True in one of so many draws on average: once(4) holds for a quarter of them, and once(1) holds
// each time because 1 is the only number it can draw.
inline bool once(int in) { return Random::whole(1, in) == 1; }

// The count is deduced from the array, so pass the array itself, not a pointer. Both ends of the
// drawn range are included, hence count - 1.
template <class T, size_t count>
const T& oneOf(const T (&some)[count]) {
  return some[Random::whole(0, count - 1)];
}

// Half of the numbers are edge cases and half are ordinary small ones. The edges include both
// limits of a 32-bit int, where adding 1 or changing the sign no longer fits.
inline int number() {
  constexpr int edges[] = {0,   -1,   1,       2,       3,          7,          10,          11,        99,
                           900, 9999, 1000000, -999999, 2147483647, 2147483646, -2147483648, 1700000000};
  return once(2) ? oneOf(edges) : Random::whole(-20, 200);
}

inline std::string text() {
  // Built once and shared by all calls. The entries are aimed at parsers: -9223372036854775809
  // lies one below the smallest 64-bit integer, some JSON and markup breaks off halfway, and
  // separators stand with nothing between them.
  static const std::string some[] = {"",
                                     " ",
                                     "0",
                                     "1",
                                     "-1",
                                     "1.5",
                                     "1e308",
                                     "-9223372036854775809",
                                     "99999999999999999999",
                                     "nan",
                                     "inf",
                                     "%s%s%n%d%",
                                     "%",
                                     "%d",
                                     "[1]",
                                     "[]",
                                     "{}",
                                     "[",
                                     "{\"a\":",
                                     "null",
                                     "[[1,2],[3]]",
                                     R"({"salePrice":-1,"desc":null,"attack":"x","hp":[]})",
                                     R"({"openSMSCode":{},"SMSTime":"1"})",
                                     "../../../etc/passwd",
                                     "/dev/zero",
                                     "C:\\x",
                                     "file:///etc/passwd",
                                     "common/button/btn_blue.png",
                                     "1_2",
                                     "_",
                                     "1_",
                                     "-",
                                     "openByLevel-1111",
                                     "openByTask-",
                                     "a,b;c|d^e&f#g",
                                     "|||",
                                     "^^^",
                                     ",,,",
                                     ";1;2;",
                                     "1,2,3",
                                     "1|2|3",
                                     "1^2^3",
                                     "1001|1002|",
                                     "0,0,0,0,0,0,0,0,0,0",
                                     "<T>",
                                     "<T c=\"",
                                     "<font color='#fff'>x",
                                     "<I f=\"../x\"/>",
                                     "小兵",
                                     "超长的名字超长的名字超长的名字",
                                     "\xF0\x9F\x98\x80",
                                     "a\nb\tc\rd",
                                     "\x01\x02",
                                     "WndShop:onOpenWnd",
                                     "GlobalFunc:returnSceneLogin",
                                     "Nobody:knows",
                                     "return os.exit()",
                                     "'; DROP TABLE x",
                                     "http://127.0.0.1:1/",
                                     "javascript:alert(1)",
                                     "[20231114 10:00:00]",
                                     "2023-13-45 99:99:99",
                                     "25:61"};
  // One text in 60 is a single character repeated 1000 to 20000 times. Read as JSON, a run of '['
  // opens that many nested lists and closes none, which tries the depth of a recursive reader; 'W'
  // is merely long.
  if (once(60)) return std::string(static_cast<size_t>(Random::whole(1000, 20000)), once(2) ? 'W' : '[');
  return some[Random::whole(0, static_cast<int>(std::size(some)) - 1)];
}

inline Value json(int depth = 3) {
  // Draws 4 to 6 make a container, three in seven while depth is left. At depth 0 the draw stops
  // at 3, so only plain values come and the recursion ends: with the usual depth of 3, containers
  // nest at most three deep.
  switch (Random::whole(0, depth > 0 ? 6 : 3)) {
    case 0:
      return number();
    case 1:
      return text();
    case 2:
      return once(2);
    case 3:
      return nil;
    default: {
      auto result = make<Table>();
      const bool isList = once(2);
      // No round at all is possible, so empty containers occur too. In the keyed form the keys
      // come from text() and are as odd as the values.
      for (int i = Random::whole(0, 5); i > 0; --i)
        isList ? result->append(json(depth - 1)) : result->set(text(), json(depth - 1));
      return result;
    }
  }
}

/// A block of bytes, often in one of the ways in which the server packs them.
inline Value bytes() {
  // Half of the contents are well-formed JSON and half are raw text, so that both the unpacking
  // and the reading after it meet bad input.
  const std::string content = once(2) ? toJson(json()) : text();
  switch (Random::whole(0, 4)) {
    case 0:
      return nil;
    case 1:
      return Value::bytes(content);
    case 2:
      return Value::bytes(HXFileUtil::deflateStringEx(content));
    case 3:
      return Value::bytes(PoktaCmUtil::EnCrypt(content, PoktaCmUtil::getEncryptKey()).value_or(""));
    default:
      return Value::bytes(HXFileUtil::enCryptAndDeflateString(content));
  }
}

// Keeps to the kind of value that the schema declares, so that the packet can still be written and
// only its content is wrong. For a list type it gives one entry, not a list.
inline Value single(MessageFormat::Type type) {
  using Type = MessageFormat::Type;
  if (type == Type::Int || type == Type::Ints) return number();
  if (type == Type::Boolean || type == Type::Booleans) return once(2);
  if (type == Type::Bytes) return bytes();
  return text();
}

/// Spoils a list: some entries are changed, some taken away, some too many, so that lists that belong
/// together no longer fit.
inline Value spoiledList(const Value& usual, MessageFormat::Type type) {
  auto result = make<Table>();
  for (const Value& item : usual.table().items()) result->append(once(4) ? single(type) : item);
  // Usually at most 8 entries, but one list in 100 may aim for up to 3000.
  const int length = once(100) ? Random::whole(0, 3000) : Random::whole(0, 8);
  // Cutting and padding are drawn separately, yet at most one of them changes the list. With 5
  // entries and a length of 2, half of the lists lose their last 3; with a length of 8, half gain
  // 3 more.
  if (once(2))
    while (result->length() > length) result->removeAt(result->length());
  if (once(2))
    while (result->length() < length) result->append(single(type));
  return result;
}

/// Writes what the server would usually say, with few or many of the fields spoiled.
inline std::string packet(const MessageFormat& format, const Table* role) {
  Ref<Table> fields = Replies::complete(format, {Replies::fromFiles(format.id)}, role);
  // Drawn once for the whole packet, so packets differ in how bad they are: 1 spoils each field, 6
  // about one field in six.
  const int spoiled = Random::whole(1, 6);
  for (const auto& [name, type] : format.fields) {
    const Value usual = fields->get(name);
    if (once(spoiled)) fields->set(name, usual.isTable() ? spoiledList(usual, type) : single(type));
  }
  std::string packet;
  Packet::write(packet, format, *fields);
  return packet;
}
/// Gives such a message as handlers get it.
inline Ref<MessageRecord> message(const MessageFormat& format, const Table* role) {
  // The message is written and read back rather than built directly, so handlers get just what
  // decoding makes of it.
  Packet::Splitter received;
  received.add(packet(format, role));
  return Packet::read(format, received.next()->fields);
}

/// Tells whether an error can't be blamed on a message: the code relied on something without looking.
inline bool isOurFault(std::string_view error) {
  // Looks for the marks that texts of standard library exceptions bear, such as std::bad_alloc or
  // vector::_M_range_check. A mark counts wherever it stands in the error.
  for (auto sign : {"std::", "bad_", "vector::", "basic_string"})
    if (error.find(sign) != error.npos) return true;
  return false;
}

/// Reads a number that can be set for longer runs: SEED=7 build/release/tests ...
inline int setting(const char* name, int usual) {
  const char* text = std::getenv(name);
  // Only an unset variable gives the usual value; text that isn't a number gives 0. The value is
  // printed so that a run can be repeated with it.
  const int value = text ? std::atoi(text) : usual;
  std::printf("%s=%d\n", name, value);
  return value;
}

/// Raises SIGPROF once the process has worked for so many seconds more, however long others keep it waiting.
/// With 0 it never does.
inline void limitWork(int seconds) {
  // The empty interval makes the timer fire once only. A later call replaces the time still left,
  // and 0 stops the timer. Unless SIGPROF is handled, it ends the process.
  const itimerval timer{{}, {seconds, 0}};
  setitimer(ITIMER_PROF, &timer, nullptr);
}

}  // namespace Hostile
