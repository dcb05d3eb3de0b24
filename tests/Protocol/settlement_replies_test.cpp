#include <gtest/gtest.h>

#include "Global/State/GlobalData.h"
#include "Global/Util/Modules.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "Protocol/Stages/MapProcess.h"
#include "Protocol/Stages/ProtocolProcessorBattleRelate.h"
#include "platform/device/clock.h"
#include "tests/support/server.h"
#include "tests/support/settling.h"

namespace {
using namespace ProtocolDefine;

class BattleRelateTest : public testing::Test {
 protected:
  BattleRelateTest() {
    GlobalData.m_tPlayerInfo = Record::create("PlayerInfo");
    GlobalData.m_tPlayerInfo->set("PlayerInfoBase", table({{"m_nPlayerId", 7}, {"m_nPlayerMobility", 1}}));
    Modules::call("ProtocolProcessorBattleRelate:regAll");
  }
  static void reply(MessageId message, Fields fields = {}) {
    ProtocolProcessorCommon::dispatch(message, serverRecord(message, fields));
  }
  static void win(Fields battleData, int stamina) {
    ProtocolProcessorBattleRelate::takeVictory(*table(battleData),
                                               *serverRecord(POINTS_PassPointsOk, {{"nMobility", stamina}}));
  }
  static Value stamina() { return playerRecord("PlayerInfoBase").get("PlayerMobility"); }

  std::optional<Settling> battle{std::in_place};
};

TEST_F(BattleRelateTest, OnlyAVictoryThatABattleHasSentCounts) {
  reply(POINTS_PassPointsOk, {{"nMobility", 50}});
  EXPECT_EQ(stamina(), 1);

  MapProcess::friendHelp().m_tFriendListData = list();
  win({{"nPointType", MapProcess::POINT_TYPE_ELITE}}, 50);
  EXPECT_EQ(stamina(), 50);
  EXPECT_EQ(battle->controller->told, "takeSettlement ");
  EXPECT_TRUE(MapProcess::friendHelp().m_tFriendListData) << "only stages of the story have helpers";
}

TEST_F(BattleRelateTest, RecordsChangeAlsoWhenNobodyListens) {
  reply(TREASURE_FightMineOverOk, {{"nMobility", 30}});
  EXPECT_EQ(stamina(), 30);
  battle.reset();
  win({}, 31);
  EXPECT_EQ(stamina(), 31);
  for (int points = 31; MessageId message : {TREASURE_PassMineOk, TDDEKARON_FinishUltimateOk}) {
    reply(message, {{"nMobility", ++points}});
    EXPECT_EQ(stamina(), points);
  }
}

TEST_F(BattleRelateTest, AStreakThatBringsPointsIsTold) {
  reply(ARENA_ChallengeGameOverOk, {{"nStraighCount", 3}, {"nStraighAddScore", 5}});
  EXPECT_NE(battle->controller->result["tFreeTextDisplay"][1].toText().find("连胜"), std::string::npos);
}

TEST_F(BattleRelateTest, AChallengeMarksWhoWasBeaten) {
  GlobalData.m_tPlayerInfo->setIn(
      "PlayerArenaCrossServers", "ArenaCrossServersRodeoPlayerList",
      list({table({{"m_nRodeoPlayerId", 41}}), table({{"m_nRodeoPlayerId", 42}})}));
  reply(ARENA_ChallengeGameOverOk, {{"nScore", 90}, {"nAddScore", 12}, {"nStraighCount", 3}});
  EXPECT_EQ(battle->controller->result["tFreeTextDisplay"][1].toText().find("连胜"), std::string::npos);
  EXPECT_EQ(playerRecord("PlayerArenaCrossServers").get("CurPoints"), 90);
  ProtocolProcessorBattleRelate::markBeaten(42);
  for (const auto& [key, opponent] : *findPlayerList("ArenaCrossServersRodeoPlayerList"))
    EXPECT_EQ(opponent["m_nStatus"] == 1, opponent["m_nRodeoPlayerId"] == 42);
}

TEST_F(BattleRelateTest, OnlyALostPlunderCoolsDown) {
  GlobalData.m_tPlayerInfo->setIn("PlayerSkyBattle", "OtherStarInfo", table({{"m_nFailCoolTime", 5}}));
  int awards = 0;
  NamedFunctions::replace("WndPlunderAward:onDelayOpenWndHistoryRanking", callback([&] { ++awards; }));
  for (int loser : {7, 8}) {
    reply(TREASURE_PlunderStarOverOk, {{"nLoserId", loser}, {"nCoolTime", 60}});
    EXPECT_EQ(playerRecord("PlayerSkyBattle").child("OtherStarInfo")->get("FailCoolTime"),
              loser == 7 ? 60 : 0);
    EXPECT_EQ(awards, loser - 7);
  }
  EXPECT_EQ(GlobalData.m_tCountDown->get("nSkyBattleEnergyTime"), Clock::seconds());
}

TEST_F(BattleRelateTest, TheWarOfGuilds) {
  reply(WARBOSS_SubmitWarBossHurtOk, {{"sHp", "9000000000"}});
  EXPECT_EQ(battle->controller->result["nHp"], 9e9);
  reply(WARBOSS_FightHoldOverOk, {{"sHolderMsg", "taken"}});
  EXPECT_EQ(battle->controller->result["sMsg"], "taken");
  reply(WARBOSS_FightHoldOverOk, {{"bHoldFlag", true}, {"nEffectType", 1}, {"nEffectValue", 150}});
  EXPECT_NE(battle->controller->result["sMsg"].toText().find("1.5"), std::string::npos);
}

TEST_F(BattleRelateTest, BetterItemsAreOfferedInTheTown) {
  using ProtocolProcessorBattleRelate::processMoreStronger;
  EXPECT_TRUE(processMoreStronger(*serverRecord(POINTS_FailPointsOk))->empty());
  EXPECT_EQ(GlobalData.m_tRecordToDo.count(), 0);
  const auto items = list({table({{"id", 9002}, {"isStronger", true}}), table({{"id", 6001}})});
  EXPECT_EQ(processMoreStronger(*serverRecord(POINTS_PassPointsOk, {{"items", items}}), true)->length(), 2);
  ASSERT_EQ(GlobalData.m_tStrongerList.size(), 2u);
  EXPECT_TRUE(GlobalData.m_tStrongerList[0].stronger && !GlobalData.m_tStrongerList[1].stronger);
  EXPECT_EQ(GlobalData.m_tRecordToDo.count(), 1);
  EXPECT_FALSE(GlobalData.m_tRecordToDo.isRunning());
}
}  // namespace
