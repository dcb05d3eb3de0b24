#include <gtest/gtest.h>

#include "Protocol/ProtocolDefine.h"
#include "platform/device/clock.h"
#include "server/Bag.h"
#include "server/Starts.h"
#include "tests/support/guest.h"

namespace {
using namespace ProtocolDefine;

constexpr int minute = 60, hour = 60 * minute, guarded = 103, contested = 202, material = 6002;

struct Miner : Guest {
  Miner(PracticeServer& server, const std::string& name) : Guest(server, name, 24) {}

  Value id() { return role()["nPlayerId"]; }
  Value info(int mine) { return ask(TREASURE_GetOpenMineInfo, {{"nPointsId", mine}}); }
  std::string beginGuards(int mine) {
    return refusalOf(TREASURE_BeginMine, {{"nPointsId", mine}, {"sUpdateTime", ""}});
  }
  void beatGuards(int mine) { ask(TREASURE_PassMine, {{"nPointsId", mine}, {"nHp", 100}}); }
  std::string challenge(int mine, const Value& holder) {
    return refusalOf(TREASURE_FightMine, {{"nPointsId", mine}, {"nPlayerId", holder}, {"sUpdateTime", ""}});
  }
  Value win(int mine) {
    return ask(TREASURE_FightMineOver, {{"nPointsId", mine}, {"vbyWinnerId", id().toText()}});
  }
  /// The material that came with the latest mail.
  int mailed() {
    const Value& mails = role()["mailbox"]["mails"];
    const Value& items = mails[1]["items"];
    return items.itemsOrNone().empty() ? 0 : items[1]["count"].integer();
  }
};

TEST(Mines, APublicOneIsHeldForAllUntilItIsSeizedOrItsTimeIsUp) {
  PracticeServer server;
  Miner anna(server, "anna"), bert(server, "bert");
  EXPECT_EQ(bert.info(guarded)["nHolderId"], 0);
  ASSERT_EQ(anna.beginGuards(guarded), "");
  ASSERT_EQ(bert.beginGuards(guarded), "");
  anna.beatGuards(guarded);
  const int owned = Bag::countOf(bert.role(), material);
  bert.beatGuards(guarded);  // too late for more than the loot
  EXPECT_GT(Bag::countOf(bert.role(), material), owned);
  EXPECT_EQ(bert.info(guarded)["nHolderId"], anna.id());
  EXPECT_EQ(bert.beginGuards(guarded), "矿场已被占领");
  EXPECT_EQ(bert.challenge(guarded, anna.id()), "矿场还在保护时间内");
  EXPECT_EQ(anna.challenge(contested, anna.info(contested)["nHolderId"]), "您占领的矿场已达上限");

  Clock::shiftDate(4 * hour);  // two pieces an hour, of which a seizure takes three in ten
  ASSERT_EQ(bert.info(guarded)["nHoldGrapNum"], 2);
  ASSERT_EQ(bert.challenge(guarded, anna.id()), "");
  EXPECT_EQ(bert.win(guarded)["vnItemNum"][1], 2);
  EXPECT_EQ(anna.mailed(), 6);
  EXPECT_EQ(anna.info(guarded)["nHolderId"], bert.id());
  EXPECT_EQ(anna.ask(TREASURE_GetChallengeLog, {{"nPointsId", guarded}})["vnPlayerId"][1], bert.id());

  Clock::shiftDate(9 * hour);
  EXPECT_EQ(anna.info(guarded)["nHolderId"], 0);
  EXPECT_EQ(bert.mailed(), 16);
}

TEST(Mines, AYieldThatFallsDueAtAStartStaysPaidWhenTheStartIsTakenBack) {
  PracticeServer server;
  Miner anna(server, "anna");
  ASSERT_EQ(anna.beginGuards(guarded), "");
  anna.beatGuards(guarded);
  Clock::shiftDate(9 * hour);
  ASSERT_EQ(anna.beginGuards(guarded), "");
  Starts::takeBack(anna.role());
  EXPECT_EQ(anna.mailed(), 16);
}

TEST(Mines, AContestedOneHasARivalWhoIsTheSameForAll) {
  PracticeServer server;
  Miner anna(server, "anna"), bert(server, "bert");
  const Value rival = anna.info(contested)["nHolderId"];
  ASSERT_EQ(bert.info(contested)["nHolderId"], rival);
  ASSERT_EQ(anna.challenge(contested, rival), "");
  ASSERT_EQ(bert.challenge(contested, rival), "");
  EXPECT_GT(anna.win(contested)["vnItemNum"][1].integer(), 0);
  bert.win(contested);
  EXPECT_EQ(bert.info(contested)["nHolderId"], anna.id()) << "who comes second holds nothing";
  Clock::shiftDate(-30 * 24 * hour);
  EXPECT_EQ(bert.info(contested)["nHoldAccumulateNum"], 0);
  Clock::shiftDate(9 * hour);
  EXPECT_EQ(bert.info(contested)["nHolderId"], rival);
}
}  // namespace
