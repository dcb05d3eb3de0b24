// Battles whose start gets lost with the connection, against the practice server.
#include "server/Starts.h"

#include "Global/Util/Modules.h"
#include "UI/BattleHud/CellOperation.h"
#include "core/registry.h"
#include "platform/io/json.h"
#include "server/Bosses.h"
#include "tests/support/fight.h"
#include "tests/support/guest.h"

namespace {
using namespace ProtocolDefine;

// Looks at the role as the server holds it, which knows of a start before the client has heard the
// reply. A test calls start, then loseConnection, and compares the role afterwards.
class LostStart : public testing::Test {
 protected:
  /// Until the server has begun a battle.
  void start(const std::string& mode) {
    Modules::call("Enter:" + mode);
    ASSERT_TRUE(play.runUntil([&] { return play.role().has("start"); }, 20)) << mode;
  }
  void loseConnection() {
    play.server.cut();
    // Takes back any delay the test has set, so that logging in again isn't slowed by it. The
    // request after it makes the client connect anew.
    play.server.setDelay(0);
    play.run(1);
    play.ask();
    ASSERT_TRUE(play.runUntil([&] { return play.isInTown() && LoginFlow::isConnected(); }, 30))
        << play.state();
  }
  int triesOf(const char* mode) { return Roles::today(play.role())[Roles::triesKey(mode)].integerOr(0); }

  Fight play{40};
};

// Follows a path of names down into the role. Once a step meets something that is no table, the
// result is nil and stays nil, so a path that no longer exists compares equal to a "before" of
// nil.
Value valueAt(Table& role, const Value& names) {
  Value found = &role;
  for (const Value& name : names.table().items()) found = found.isTable() ? found[name] : nil;
  return found;
}

TEST_F(LostStart, CostsNothingInAnyMode) {
  // The modes come from the registered "Enter" functions, so a newly registered one is tested
  // without a change here. A name without a colon is taken whole, because npos + 1 is 0.
  for (const std::string& way : NamedFunctions::offeredBy("Enter")) {
    const std::string mode = way.substr(way.find(':') + 1);
    SCOPED_TRACE(mode);
    // Keeps the reply under way for a while: the server has begun the battle when the connection
    // is cut, and the client hasn't been told.
    play.server.setDelay(1);
    ASSERT_NO_FATAL_FAILURE(start(mode));
    // Picked up before the cut, since it names each changed place together with the value to be
    // found there again.
    const Value price = play.role()["start"]["changes"];
    EXPECT_FALSE(price.table().empty());
    ASSERT_NO_FATAL_FAILURE(loseConnection());
    for (const Value& one : price.table().items()) {
      const bool countsOn = one["at"][1].text().ends_with("At");
      // Two sorts of change are not compared: those whose path begins with a name ending in "At",
      // and those that put a table in place.
      if (countsOn || one["after"].isTable()) continue;
      EXPECT_EQ(valueAt(play.role(), one["at"]), one["before"]) << toJson(one["at"]);
    }
    // Shows that the lost start doesn't block a new one, and brings the player back to town, where
    // the next mode of the loop has to begin.
    ASSERT_TRUE(play.enter(mode)) << play.state();
    play.end(End::Quit);
    play.awaitResult();
    ASSERT_TRUE(play.backToTown()) << play.state();
  }
}

TEST_F(LostStart, ASharedBossCostsATryAndPaysOnceHeIsFought) {
  for (const auto& [mode, kind] : {std::pair("guildboss", "guild"), std::pair("warboss", "war")}) {
    SCOPED_TRACE(mode);
    ASSERT_NO_FATAL_FAILURE(start(mode));
    // Here the client has reached the battle, but no damage has been submitted yet, so the try is
    // still given back.
    ASSERT_TRUE(play.runUntil([] { return GlobalFunc::isInBattle(); }, 10));
    ASSERT_NO_FATAL_FAILURE(loseConnection());
    EXPECT_EQ(triesOf(kind), 0);

    ASSERT_TRUE(play.enter(mode));
    CellOperation::getInstance()->onChangeBattleMode();
    // Waits past one interval between submissions, with 2 seconds to spare, so that the server has
    // heard of the fight. From then on the try stays spent and the reward comes by mail.
    play.run(Boss::secondsBetweenSubmissions + 2);
    ASSERT_NO_FATAL_FAILURE(loseConnection());
    EXPECT_EQ(triesOf(kind), 1);
    EXPECT_EQ(play.role()["mailbox"]["mails"][1]["subject"], "首领战斗奖励");
  }
}

/// The reply had arrived, but nothing that would have shown it.
TEST(TakenBackStart, HoldsAgainWhenItsResultComesThoughThatIsLikeTheOneBefore) {
  PracticeServer server;
  Guest anna(server, "anna", 40);
  const auto triesSpent = [&] { return Roles::today(anna.role())[Roles::triesKey("dodge")].integerOr(0); };
  const auto begin = [&] {
    anna.ask(TDDEKARON_BeginDodgeDekaron, {{"nDifficulty", 1}, {"sUpdateTime", ""}});
  };
  // Sends the same wave count each time, so two results are alike to the last field and can be
  // told apart only by the start they belong to.
  const auto experienceOfEnd = [&] {
    const double before = anna.role()["nCurrentExp"].number();
    anna.ask(TDDEKARON_FinishDodgeDekaron,
             {{"nWaveCount", 5}, {"vnShopItemIds", list()}, {"vnShopItemNums", list()}});
    return anna.role()["nCurrentExp"].number() - before;
  };
  begin();
  const double usual = experienceOfEnd();
  EXPECT_GT(usual, 0);
  begin();
  EXPECT_EQ(triesSpent(), 2);
  // The count goes from 2 to 1 as if the second start had never been. The result that follows
  // still pays in full and brings the count back to 2, and after that taking back has no effect.
  Starts::takeBack(anna.role());
  EXPECT_EQ(triesSpent(), 1);
  EXPECT_EQ(experienceOfEnd(), usual);
  EXPECT_EQ(triesSpent(), 2);
  Starts::takeBack(anna.role());
  EXPECT_EQ(triesSpent(), 2) << "its result has come";
}
}  // namespace
