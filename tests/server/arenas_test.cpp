// The practice server's ladder with several roles on it, and the opponents of both arenas.
#include <gtest/gtest.h>

#include "Protocol/ProtocolDefine.h"
#include "platform/device/clock.h"
#include "platform/io/json.h"
#include "server/Features.h"
#include "tests/support/guest.h"

namespace {
using namespace ProtocolDefine;

constexpr int cooldown = 180;

struct Duelist : Guest {
  Duelist(PracticeServer& server, const std::string& name) : Guest(server, name, 30) {}
  Value id() { return role()["nPlayerId"]; }
  Value standing() { return ask(ARENA_GetArenaList); }
  int rank() { return standing()["nPlayerRank"].integer(); }
  Value begin(const Value& opponent) {
    return ask(ARENA_BeginArena, {{"nPlayerId", opponent}, {"sUpdateTime", ""}});
  }
  void win() { ask(ARENA_GameOver, {{"vbyWinnerId", id().toText()}}); }
};

class Ladder : public testing::Test {
 protected:
  Ladder() { Clock::setManual(1'700'000'000); }
  PracticeServer server;
};

TEST_F(Ladder, ARoleThatIsBeatenLosesItsPlaceAndFindsTheFightInItsRecords) {
  Duelist anna(server, "anna"), bert(server, "bert");
  const int upper = anna.rank(), lower = bert.rank();
  ASSERT_EQ(lower, upper + 1);
  for (int draws = 0; bert.standing()["vnRodeoPlayerId"][3] != anna.id(); ++draws) {
    ASSERT_LT(draws, 100);
    bert.ask(ARENA_ChangePlayer);
    Clock::shiftDate(10);
  }
  const Value life = anna.role()["nHp"];
  EXPECT_EQ(bert.begin(anna.id())["nHp"], life) << "a role fights as it is";
  bert.win();
  EXPECT_EQ(bert.rank(), upper);
  EXPECT_EQ(anna.rank(), lower);
  const Value records = anna.ask(ARENA_GetBattleRecord);
  EXPECT_EQ(records["vsPlayerName"][1], "bert");
  EXPECT_EQ(records["vnResultType"][1], 1);
  EXPECT_EQ(records["vnQualifying"][1], 1);
  EXPECT_EQ(anna.standing()["nRemainderNum"], 10) << "a defence costs no try";

  const int diamonds = anna.role()["nPlayerTickets"].integer();
  for (int draws = 0; anna.standing()["vnRodeoPlayerId"][3] != bert.id(); ++draws) {
    ASSERT_LT(draws, 100);
    anna.ask(ARENA_ChangePlayer);
    Clock::shiftDate(10);
  }
  anna.begin(bert.id());
  anna.win();
  EXPECT_EQ(anna.rank(), upper);
  EXPECT_EQ(anna.role()["nPlayerTickets"], diamonds) << "she has been there before";
}

TEST_F(Ladder, AVipHasMoreTriesAndADoublePrize) {
  Duelist anna(server, "anna");
  const int prize = anna.standing()["vnCurRewardNum"][1].integer();
  anna.role().set("nPlayerVipLevel", 5);
  const Value standing = anna.standing(), opponent = standing["vnRodeoPlayerId"][1];
  EXPECT_EQ(standing["nTotalNum"], 15);
  EXPECT_EQ(standing["vnCurRewardNum"][1], 2 * prize);
  for (int tries = 0; tries < 15; ++tries) {
    ASSERT_EQ(anna.begin(opponent)["bIsSuccess"], true);
    const Value early = anna.begin(opponent);
    EXPECT_EQ(early["bIsSuccess"], false);
    EXPECT_EQ(early["nCostType"], tries < 14 ? 7 : 2);
    Clock::shiftDate(cooldown);
  }

  Features::call(&Hooks::dayEnd, server, 1);
  anna.ask(MAIL_ReceiveMailItem, {{"vnMailId", anna.ask(MAIL_GetMailList)["vnMailId"]}});
  EXPECT_EQ(anna.role()["nHonor"], 2 * prize);
}

TEST_F(Ladder, ARivalFightsInTheLookOfHisCard) {
  Duelist anna(server, "anna");
  const Value cards = anna.standing();
  for (int card = 1, taken = 0; card <= 3; ++card) {
    auto shown = list();
    while (shown->length() < cards["vnAnimationIndexCount"][card].integer())
      shown->append(cards["vsAnimationIndexCode"][++taken]);
    EXPECT_EQ(toJson(anna.begin(cards["vnRodeoPlayerId"][card])["vsAnimationIndexCode"]), toJson(shown));
    Clock::shiftDate(cooldown);
  }
}
}  // namespace
