/*
 * Calls the handlers of system messages directly, without a connection, and checks the global
 * state they leave behind. Settings go through receive, which fills up the message first, so a
 * test names just the fields it is about. Server tables arrive encrypted and deflated in
 * vbyJsonData, and their TableSync flag goes up after the content has been accepted. Reminders and
 * privileges end up as records below the player, who has to exist beforehand.
 */
#include "Protocol/Login/ProtocolProcessorSYSTEM.h"

#include <gtest/gtest.h>

#include "ClientData/Tables/ServerTables.h"
#include "Global/State/GlobalData.h"
#include "Protocol/Login/TableSync.h"
#include "Protocol/MessageSchema.h"
#include "Protocol/ProtocolDefine.h"
#include "core/error.h"
#include "platform/device/clock.h"
#include "platform/io/files.h"
#include "platform/io/json.h"
#include "server/Replies.h"
#include "tests/support/errors.h"

namespace {

/// A whole message with these fields, as the server would send it.
Ref<Table> settingsWith(const Ref<Table>& fields) {
  return Replies::complete(*ProtocolSToC::get(ProtocolDefine::SYSTEM_GetIslandStateOk), {fields.get()},
                           nullptr);
}

// Fields that aren't given arrive with filled-in values, so a second call also overwrites what the
// first one set.
void receive(const Ref<Table>& fields) {
  ProtocolProcessorSYSTEM::parse_SYSTEM_GetIslandStateOk(*settingsWith(fields));
}

}  // namespace

TEST(ServerSettings, AreKeptUnderTheirNames) {
  receive(table({{"nVigourRecoveryTime", 1800},
                 {"nEnergyTime", 600},
                 {"vnLevelSuppress", list({3, 5})},
                 {"sCommentUrl", "http://x"},
                 {"vnDodgePointsLevel", list({10, 20, 30, 40, 50})},
                 {"vsResourceUpdateTime", list({"a", "b"})},
                 {"sSmsJson", R"({"openSMSCode": "1", "SMSGold": 30})"}}));
  // The reference is used again after the second message, so the handler must fill this same table
  // and not put a new one in its place.
  const Table& settings = *GlobalData.m_tSysSetUp;
  // The names shift on the way: nVigourRecoveryTime is kept as nEnergyTime, and nEnergyTime as
  // nSkyBattleEnergyInterval.
  EXPECT_EQ(settings["nEnergyTime"].integer(), 1800);
  EXPECT_EQ(settings["nSkyBattleEnergyInterval"].integer(), 600);
  // Lists count from 1, so index 2 is the second value, 5.
  EXPECT_EQ(settings["vnLevelPress"][2].integer(), 5);
  // The code comes as the text "1" inside the JSON and is kept as a number.
  EXPECT_EQ(settings["nOpenSMSCode"].integer(), 1);
  EXPECT_EQ(settings["nSMSGold"].integer(), 30);
  EXPECT_TRUE(GlobalData.m_tMenuOpenStatus["ShowComment"]);
  // The fourth of the five dodge levels, 40, is the one for hell.
  EXPECT_EQ(GlobalData.m_tMenuOpenLevel["TDChallengeDekaron_hell"], 40);
  EXPECT_EQ(GlobalData.m_tResourceUpdateTime, (std::vector<std::string>{"a", "b"}));
  EXPECT_TRUE(TableSync::isReady(TableSync::bSYSTEM_GetIslandState));

  // Text that isn't JSON sets the code back to 0 instead of leaving the earlier 1, and the update
  // times, not given here, become empty.
  receive(table({{"sSmsJson", "none"}}));
  EXPECT_EQ(settings["nOpenSMSCode"].integer(), 0);
  EXPECT_TRUE(GlobalData.m_tResourceUpdateTime.empty());
}

TEST(ServerSettings, TellHowFeaturesOpen) {
  // The type is a name, a dash and digits, with surrounding spaces dropped. The first four digits
  // are the flags in the order they are read below. Missing digits count as 0, so "openByLevel-1"
  // gives 1000, but without any dash the flags are 1010.
  struct {
    const char *type, *level;
    bool review;
    std::string openType, flags;
    // A fifth digit of 1 matters while bIsAudit is set: the feature then opens by level, with
    // flags 1001 and a level of at least 900, so 30 becomes 900 and 950 stays. A level that isn't
    // a number, such as "soon", also gives 900.
    double opens;
  } cases[] = {{"openByLevel", "30", false, "openByLevel", "1010", 30},
               {" openByTask -1101", "5", false, "openByTask", "1101", 5},
               {"openByLevel-1", "5", false, "openByLevel", "1000", 5},
               {"openByLevel-", "5", false, "openByLevel", "0000", 5},
               {"openByTask-10001", "30", false, "openByTask", "1000", 30},
               {"openByTask-10001", "30", true, "openByLevel", "1001", 900},
               {"openByTask-10001", "950", true, "openByLevel", "1001", 950},
               {"openByTask-1000", "30", true, "openByTask", "1000", 30},
               {"openByLevel-1010", "soon", false, "openByLevel", "1010", 900}};
  for (const auto& c : cases) {
    receive(table({{"vsMenuOpenMark", list({"Gem"})},
                   {"vsMenuOpenType", list({c.type})},
                   {"vsMenuOpenLevel", list({c.level})},
                   {"bIsAudit", c.review}}));
    const MenuOpenType& type = GlobalData.m_tMenuOpenType["Gem"];
    std::string flags;
    for (bool flag : {type.bShowOpenWnd, type.bOpenQuick, type.bSeeAtNext, type.bOpenOnlyByLevel})
      flags += flag ? '1' : '0';
    EXPECT_EQ(type.sOpenType, c.openType) << c.type;
    EXPECT_EQ(flags, c.flags) << c.type;
    EXPECT_EQ(GlobalData.m_tMenuOpenLevel["Gem"], c.opens) << c.type;
  }
}

TEST(ServerSettings, LeaveOutFeaturesThatAreNotWhole) {
  // The lists are matched by position. Gem has a type and a level; Pet has a type but no level,
  // and is left out.
  receive(table({{"vsMenuOpenMark", list({"Gem", "Pet", "Shop"})},
                 {"vsMenuOpenType", list({"openByLevel", "openByLevel"})},
                 {"vsMenuOpenLevel", list({"1"})}}));
  EXPECT_TRUE(GlobalData.m_tMenuOpenType.contains("Gem"));
  EXPECT_FALSE(GlobalData.m_tMenuOpenType.contains("Pet"));
}

TEST(ServerTableReply, CountsOnlyWhenTheTableIsInPlace) {
  // The reference sees errors that are added later, so its size can be compared after each group
  // of replies.
  const auto& errors = expectErrors();
  auto reply = [](int type, const Value& data) {
    ProtocolProcessorSYSTEM::parse_SYSTEM_GetResourceOk(
        *table({{"nResourceType", type}, {"sLastUpdateTime", "t"}, {"vbyJsonData", data}}));
  };
  auto packed = [](std::string_view text) { return Value::bytes(HXFileUtil::enCryptAndDeflateString(text)); };

  // The five ways to fail are no data, bytes that can't be unpacked, broken JSON, an empty list
  // and a value that isn't a list. Each one reports an error and leaves the flag down.
  for (const Value& damaged : {Value(nil), Value::bytes("x"), packed("[{]"), packed("[]"), packed("5")})
    reply(5, damaged);
  EXPECT_EQ(errors.size(), 5u);
  EXPECT_FALSE(TableSync::isReady(TableSync::bSYSTEM_GetNpcTemplate));
  reply(5, packed(R"([{"NpcTemplateId": 1}])"));
  EXPECT_TRUE(TableSync::isReady(TableSync::bSYSTEM_GetNpcTemplate));
  EXPECT_TRUE(BattleUtil::npcTemplate(1));
  // Types without a table are ignored silently: the empty list that was an error for type 5 adds
  // none here, and the count stays at 5.
  for (int unknown : {0, -1, 14, 1000}) reply(unknown, packed("[]"));
  EXPECT_EQ(errors.size(), 5u);
}

TEST(ServerTableReply, RemindersAndPrivilegesGoIntoThePlayersTree) {
  // Types 9 and 12 write below the player's record, so it must exist before the replies.
  GlobalData.m_tPlayerInfo = Record::create("PlayerInfo");
  auto reply = [](int type, std::string_view text) {
    ProtocolProcessorSYSTEM::parse_SYSTEM_GetResourceOk(
        *table({{"nResourceType", type},
                {"sLastUpdateTime", "t"},
                {"vbyJsonData", Value::bytes(HXFileUtil::enCryptAndDeflateString(text))}}));
  };
  reply(9, R"([{"id": 3, "content": "x", "pushType": "a", "pushTime": "12:00:00", "pushWeekDay": 0}])");
  Record* push = GlobalData.m_tPlayerInfo->child("PlayerLocalPush");
  ASSERT_TRUE(push);
  Record* reminder = Record::from(push->get("LocalPushList")[1]);
  EXPECT_EQ(reminder->get("PushBody").text(), "x");
  // The row has no end date, and the field reads as empty text.
  EXPECT_EQ(reminder->get("PushTimeEndData").text(), "");

  reply(12, R"([{"vptId": 1, "vipType": 34, "messageShow": "y", "funcValue": 2}])");
  Record* row =
      Record::from(GlobalData.m_tPlayerInfo->child("PlayerVipPrivilegesMax")->get("VipPrivilegesMaxList")[1]);
  EXPECT_EQ(row->get("VipType").integer(), 34);
  EXPECT_EQ(row->get("FuncValue").integer(), 2);
}

TEST(SystemNotices, ScaleAndMaintenanceAreNoted) {
  ProtocolProcessorSYSTEM::parse_SYSTEM_GetMachineScreenFixOk(*table({{"nScreenFix", 12}}));
  // The number 12 is written to the file as text, in quotes.
  EXPECT_EQ(HXFileUtil::getFileContent("zorQuel/screenfixed.bin"), R"({"fixedScale":"12"})");
  ProtocolProcessorSYSTEM::parse_SYSTEM_SendMaintenance(*table({{"nTime", 60}}));
  // The message gives a duration in seconds, while the state keeps the moment at which it ends.
  EXPECT_EQ(GlobalData.m_nServRepairReConnect, Clock::seconds() + 60);
}
