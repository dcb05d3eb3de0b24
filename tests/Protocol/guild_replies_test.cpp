// What the guild's replies leave in the player's records.
#include <gtest/gtest.h>

#include "Global/State/GlobalData.h"
#include "Global/Util/Modules.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "Records/Record.h"
#include "platform/device/bridges.h"
#include "platform/device/clock.h"
#include "tests/support/server.h"

namespace {
using namespace ProtocolDefine;

class GuildReplies : public testing::Test {
 protected:
  // The clock stands still at this moment, so deadlines can be compared exactly.
  static constexpr int now = 1'700'000'000;
  GuildReplies() {
    Clock::setManual(now);
    // Just the player's base data exists at first. The guild's records have to be created by
    // whichever reply comes first.
    GlobalData.m_tPlayerInfo =
        Record::create("PlayerInfo", table({{"m_tPlayerInfoBase", table({{"m_nPlayerId", 7}})}}));
    Modules::call("ProtocolProcessorCONSORTIA:regAll");
  }
  static void hear(MessageId message, Fields fields = {}) {
    ProtocolProcessorCommon::dispatch(message, serverRecord(message, fields));
  }
  static const Value& guild(const char* member) { return playerRecord("ConsortiaInfo").get(member); }
  static const Value& player(const char* member) { return playerRecord("PlayerInfoBase").get(member); }
  // Gives the argument of the latest joinGroup, so it needs a join to have been sent before.
  static Value joinedRoom() { return Bridge::lastCall("JuxQinJiaIMInterface", "joinGroup")->args->get(1); }
};

TEST_F(GuildReplies, EachKeepsWhatTheOthersBroughtInWhateverOrderTheyCome) {
  // The list of guilds alone does not say that the player belongs to one, so HasConsortia is still
  // nil after it.
  hear(CONSORTIA_GetConsortiaListOk, {{"vnConsortiaId", list({4, 5})}, {"nPlayerLeaveTime", -5}});
  EXPECT_TRUE(player("HasConsortia").isNil());
  hear(CONSORTIA_GetConsortiaBossListOk, {{"bIsHook", true}});
  // An offline time of -1 means online. 25 hours are more than a day, so the second member's text
  // counts in days.
  hear(CONSORTIA_GetMemberListOk,
       {{"vnPlayerId", list({7, 8})}, {"vnPlayerOffTime", list({-1, 25 * 3600})}, {"nMyPosition", 3}});
  hear(CONSORTIA_GetTechnologyOk,
       {{"vnTechnologyBonusesType", list({2})}, {"vnTechnologySpanGold", list({30})}});
  hear(CONSORTIA_GetDonateInfoOk, {{"nCurrMaxCount", 15}, {"nAmount", 20}, {"nMyDonate", 90}});
  // The guild's own data come last here and must leave the members, technologies, donations and
  // boss settings in place. The maximum was 15 in the reply before and must end as 20.
  hear(CONSORTIA_GetConsortiaInfoOk,
       {{"nConsortiaId", 5}, {"nConsortiaMaxCount", 20}, {"nConsortiaRoomId", 66}});

  EXPECT_EQ(playerRecord("PlayerConsortia").get("LeaveTime"), now - 5);
  EXPECT_EQ(findPlayerList("ConsortiaList")->get(2)["m_nId"], 5);
  EXPECT_EQ(guild("ConsortiaBOSSRelevant")["m_bIsHook"], true);
  EXPECT_NE(guild("MemberList")[1]["m_sOnlineStatusDesc"].text().find("在线"), std::string::npos);
  EXPECT_NE(guild("MemberList")[2]["m_sOnlineStatusDesc"].text().find("天"), std::string::npos);
  EXPECT_EQ(guild("TechnologyList")[1]["m_nSpanContribute"], 30);
  EXPECT_EQ(guild("DonateAmount"), 20);
  EXPECT_EQ(guild("MaxCount"), 20);
  EXPECT_EQ(playerRecord("PlayerInfoBaseExtend").get("DonateCount"), 90);
  EXPECT_EQ(player("HasConsortia"), true);
  EXPECT_EQ(joinedRoom(), R"({"GroupId":"5","GroupRoomId":"66"})");

  // A member reply without players removes the old list but still brings the new position.
  hear(CONSORTIA_GetMemberListOk, {{"nMyPosition", 1}});
  EXPECT_TRUE(guild("MemberList").isNil());
  EXPECT_EQ(guild("MyPosition"), 1);
}

TEST_F(GuildReplies, TheChatRoomFollowsTheMembership) {
  hear(CONSORTIA_GetJoinConsortiaStatus, {{"bStatus", true}, {"nConsortiaId", 5}, {"nChatRoomId", 66}});
  EXPECT_EQ(GlobalData.m_sGroupRoomId, "66");
  EXPECT_EQ(joinedRoom(), R"({"GroupId":"5","GroupRoomId":"66"})");
  // The missing bStatus reads as false. The room id is sent along all the same and must not be
  // kept: the stored id is emptied and the group is left.
  hear(CONSORTIA_GetJoinConsortiaStatus, {{"nChatRoomId", 66}});
  EXPECT_EQ(player("HasConsortia"), false);
  EXPECT_EQ(GlobalData.m_sGroupRoomId, "");
  EXPECT_TRUE(Bridge::lastCall("JuxQinJiaIMInterface", "leaveGroup"));
}

TEST_F(GuildReplies, AKilledBossThatCanBeFoughtCountsAsFightingAndTheAutomaticBattleStaysOn) {
  hear(CONSORTIA_GetConsortiaBossListOk);
  // The choice of automatic battle is set by hand between two lists; the second must not reset it.
  playerRecord("ConsortiaBOSSRelevant").set("IsEnableHook", true);
  // The first boss has type 1 and can be fought, so it becomes type 3 and keeps 1 as its subtype.
  // The second also has type 1 but cannot be fought, and the third has type 2; both stay as they
  // are, without a subtype. The shorter lists describe just the first boss.
  hear(CONSORTIA_GetConsortiaBossListOk, {{"vnConsortiaBossId", list({1, 2, 3})},
                                          {"vnBossType", list({1, 1, 2})},
                                          {"vbCanFight", list({true, false, true})},
                                          {"vnHp", list({1'000'000})},
                                          {"vnFleeTime", list({60})},
                                          {"vnHurtTotal", list({800})},
                                          {"vnHurtRank", list({2})}});
  const Table& bosses = *findPlayerList("ConsortiaBOSSList");
  for (auto [place, type, subType] : {std::tuple{1, 3, Value(1)}, {2, 1, nil}, {3, 2, nil}}) {
    EXPECT_EQ(bosses[place]["m_nBossType"], type);
    EXPECT_EQ(bosses[place]["m_nBossSubType"], subType);
  }
  EXPECT_EQ(bosses[1]["m_sTotalHp"], "1000000");
  EXPECT_EQ(bosses[1]["m_nFleeTime"], now + 60);
  EXPECT_EQ(bosses[1]["m_sCumulativeDamage"], "累计伤害：800（第2名）");
  EXPECT_EQ(playerRecord("ConsortiaBOSSRelevant").get("IsEnableHook"), true);
}

TEST_F(GuildReplies, TheRedDotGoesWithTheLastOfThePages) {
  // Two pages light the guild's dot. When the boss goes, the new member still holds it; it goes
  // out with the second empty reply.
  hear(CONSORTIA_CheckConsortiaBossOk, {{"bIsNewConsortiaBoss", true}});
  hear(CONSORTIA_GetNewMemberStatusOk, {{"bStatus", true}});
  hear(CONSORTIA_CheckConsortiaBossOk);
  EXPECT_EQ(GlobalData.m_tIsNew->get("bNewConsortia"), true);
  hear(CONSORTIA_GetNewMemberStatusOk);
  EXPECT_EQ(GlobalData.m_tIsNew->get("bNewConsortia"), false);
}
}  // namespace
