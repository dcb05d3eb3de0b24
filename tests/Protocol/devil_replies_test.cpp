/*
 * Feeds replies about devils and the guild's war boss through the common dispatcher and checks
 * what they leave in the player's records and red dots. The fixture logs in and registers the
 * processors first, since dispatch depends on both. Each test then hears a reply and reads the
 * records below PlayerDevil, or the shared table of dots in GlobalData.
 */
#include <gtest/gtest.h>

#include "Protocol/ProtocolProcessorCommon.h"
#include "platform/device/clock.h"
#include "tests/support/player.h"

namespace {
using namespace ProtocolDefine;

struct Devils : testing::Test {
  Devils() {
    logIn();
    ProtocolProcessorCommon::regAllProcessors();
  }
  static void hear(MessageId message, Fields fields) {
    ProtocolProcessorCommon::dispatch(message, serverRecord(message, fields));
  }
  static Record* part(const char* name) { return playerRecord("PlayerDevil").child(name); }
};

TEST_F(Devils, TheListHoldsDeadlinesAndLifeAsTexts) {
  // Two devils come with a single flee time. The second record is still made, and its FleeTime
  // stays nil instead of becoming a false deadline. Seconds left become points in time, 600
  // turning into now + 600; the tolerance of 1 allows for the clock moving on in between.
  hear(DEVIL_GetDevilListOk, {{"vnPlayerDevilId", list({4, 5})},
                              {"vnDevilTotalHp", list({5000, 6000})},
                              {"vnFleeTime", list({600})},
                              {"nDevilCoolDown", 300},
                              {"sTotalHurt", "-1"}});
  const Record& info = *part("PlayerDevilInfo");
  EXPECT_EQ(info.get("TotalHurt"), "-1");
  EXPECT_NEAR(info.get("CoolDownTime").number(), Clock::seconds() + 300, 1);
  const Record &first = *Record::from(info.get("DevilList")[1]),
               &second = *Record::from(info.get("DevilList")[2]);
  EXPECT_EQ(first.get("DevilTotalHp"), "5000");
  EXPECT_NEAR(first.get("FleeTime").number(), Clock::seconds() + 600, 1);
  EXPECT_EQ(second.get("DevilId"), 5);
  EXPECT_TRUE(second.get("FleeTime").isNil());
}

TEST_F(Devils, ARankingPartsTheBestFromThoseAroundThePlayer) {
  // With nMyNum 2, rows 1 and 2 go to the top list and the row with rank 40 to the player's own
  // part. Without bIsShowMe all three rows stay in the top list. The rank type chooses the record,
  // so the second reply leaves the first one's result alone.
  for (bool showsMe : {true, false})
    hear(DEVIL_GetDevilTopOk, {{"vnPlayerRank", list({1, 2, 40})},
                               {"vnPlayerSex", list({0, 1, 0})},
                               {"vsPlayerHurt", list({"9", "8", "1"})},
                               {"bIsShowMe", showsMe},
                               {"nMyNum", 2},
                               {"nRankType", showsMe ? 0 : 1}});
  const Record& total = *part("PlayerDamageALLRank");
  EXPECT_EQ(total.get("ExploitRankingTop").table().length(), 2);
  EXPECT_EQ(shown(Record::from(total.get("ExploitRankingSelf")[1]), {"Sort", "Value", "PlayerIco"}),
            "Sort=40 Value=1 PlayerIco=common/other/bg_headicon_boy_78.png");
  EXPECT_EQ(part("PlayerDamageOneRank")->get("ExploitRankingTop").table().length(), 3);
}

TEST_F(Devils, TheGuildKeepsItsRedDotWhileAnyOfItsPagesHasOne) {
  // The guild's dot is lit while the war boss or the guild boss has something new. Clearing the
  // war boss puts it out only in the second round, where bNewConsortiaBoss is false.
  for (bool hasGuildBoss : {true, false}) {
    GlobalData.m_tIsNew->set("bNewConsortiaBoss", hasGuildBoss);
    hear(WARBOSS_CheckWarBossOk, {{"bIsNewWarBoss", true}});
    EXPECT_EQ(GlobalData.m_tIsNew->get("bNewConsortia"), true);
    hear(WARBOSS_CheckWarBossOk, {{"bIsNewWarBoss", false}});
    EXPECT_EQ(GlobalData.m_tIsNew->get("bNewConsortiaWarBoss"), false);
    EXPECT_EQ(GlobalData.m_tIsNew->get("bNewConsortia"), hasGuildBoss);
  }
}
}  // namespace
