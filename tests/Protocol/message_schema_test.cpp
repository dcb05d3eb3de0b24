/*
 * Holds the message tables against the schema file and against the conventions that other code
 * leans on. Formats are looked up by id in one table for each direction, and an id may have a
 * format in both. The last test walks all fields of both tables.
 */
#include "Protocol/MessageSchema.h"

#include <gtest/gtest.h>

#include "Protocol/ProtocolDefine.h"
#include "platform/io/files.h"

namespace {

// Writes each field as name:type and a space, so one comparison covers names, types and order. The
// expected texts therefore end in a space.
std::string types(const MessageFormat* format) {
  std::string result;
  for (const auto& field : format->fields)
    result += field.name.toText() + ":" + MessageFormat::typeName(field.type) + " ";
  return result;
}

TEST(Schema, HasAMessageWithAnIdOfItsOwnForEachLine) {
  const std::string lines =
      HXFileUtil::getFileContent(KEngine::getPackagePath() + "schema/messages.tsv").value();
  // The file has one line more than there are messages. Line breaks are counted, so the last line
  // needs one too.
  EXPECT_EQ(1 + ProtocolCToS::all().size() + ProtocolSToC::all().size(), std::ranges::count(lines, '\n'));
  // Addresses are compared, not contents: if two messages shared an id, the lookup could return
  // only one of them and the other would fail.
  for (const MessageFormat& request : ProtocolCToS::all())
    EXPECT_EQ(ProtocolCToS::get(request.id), &request) << request.name;
  for (const MessageFormat& reply : ProtocolSToC::all())
    EXPECT_EQ(ProtocolSToC::get(reply.id), &reply) << reply.name;
}

TEST(Schema, FindsMessagesByDirection) {
  EXPECT_EQ(ProtocolCToS::get(ProtocolDefine::TASK_CommitTask)->name, "TASK_CommitTask");
  EXPECT_FALSE(ProtocolSToC::get(ProtocolDefine::TASK_CommitTask));
  EXPECT_TRUE(ProtocolCToS::get(ProtocolDefine::SYSTEM_ShakeHands) &&
              ProtocolSToC::get(ProtocolDefine::SYSTEM_ShakeHands));
  EXPECT_TRUE(ProtocolCToS::get(ProtocolDefine::ACCOUNT_GetRoleActorList)->fields.empty());
  // An unused number in a known group, a negative group and a number too big for a byte must all
  // give null.
  for (MessageId unknown : {MessageId{20, 99}, MessageId{-1, 5}, MessageId{20, 300}})
    EXPECT_FALSE(ProtocolCToS::get(unknown));
}

TEST(Schema, KnowsFieldsInWireOrder) {
  EXPECT_EQ(types(ProtocolCToS::get(ProtocolDefine::ACCOUNT_ChannelLogin)),
            "nChannel:int vsParameter:String[] ");
  EXPECT_EQ(types(ProtocolSToC::get(ProtocolDefine::CHAT_ReceiveMessage)), "vbyData:byte[] ");
  EXPECT_EQ(ProtocolSToC::get(ProtocolDefine::ACCOUNT_RoleActorLoginOk)->fields.size(), 35u);
  EXPECT_EQ(ProtocolNote::get(ProtocolDefine::TASK_CommitTask),
            "Commit task(ProtocolDefine.MAIN_TASK,ProtocolDefine.TASK_CommitTask)");
}

/// The first letters of a field's name tell its type: the code that reads records relies on it.
TEST(Schema, NamesTellTheType) {
  const std::pair<const char*, std::string_view> prefixes[] = {
      {"int", "n"},       {"String", "s"},     {"boolean", "b"},  {"int[]", "vn"},
      {"String[]", "vs"}, {"boolean[]", "vb"}, {"byte[]", "vby"}, {"String (enciphered)", "vby"}};
  for (const auto* messages : {&ProtocolCToS::all(), &ProtocolSToC::all()})
    for (const auto& format : *messages)
      for (const auto& field : format.fields) {
        std::string_view name = field.name.text();
        // Takes what stands before the first capital: vsParameter gives vs. A name without a
        // capital is taken whole.
        std::string_view prefix = name.substr(0, name.find_first_of("ABCDEFGHIJKLMNOPQRSTUVWXYZ"));
        // Type and prefix are matched as a pair, because vby serves two types.
        bool fits = std::any_of(std::begin(prefixes), std::end(prefixes), [&](const auto& p) {
          return std::string_view(p.first) == MessageFormat::typeName(field.type) && p.second == prefix;
        });
        EXPECT_TRUE(fits) << format.name << " " << name;
      }
}

}  // namespace
