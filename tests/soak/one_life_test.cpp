// The whole game as one player lives it, and what it asks of him.
#include "Battle/Modes/GameControllBattleBase.h"
#include "Battle/World/World.h"
#include "server/Deeds.h"
#include "server/TaskBook.h"
#include "tests/support/life.h"
#include "tests/support/phone.h"

namespace {
constexpr int stagesPerChapter = 1000;  // in their ids
constexpr int easyStages = 7;           // of each chapter; the later ones may ask for growth

class OneLife : public testing::TestWithParam<int> {
  void SetUp() override {
#ifdef __SANITIZE_ADDRESS__
    GTEST_SKIP() << "hours of play take too long here";
#endif
  }
};

/// Follows the main line until the player is back from his first battle in that stage, or to its end. False
/// when it stops him.
bool playsUpTo(Life& life, int stageId = 0) {
  auto hasArrived = [&] { return life.stages.contains(stageId) && life.isInTown(); };
  return std::ranges::all_of(TaskBook::all(), [&](const Value& task) {
    return task["type"] != "main" ||
           life.liveUntil([&] { return hasArrived() || life.hasDone(task["id"].integer()); });
  });
}

/// He gets through all but the hard stages. Luck has its part, so the last one is fought several times.
void expectBeatenLateIn(Life& life, int chapter) {
  constexpr int battles = 7;
  const int first = chapter * stagesPerChapter + 1, last = first + 9;
  if (!playsUpTo(life, last)) {
    const auto& [id, attempt] = *life.stages.rbegin();
    EXPECT_TRUE(id >= first + easyStages && attempt.tries == Life::mostTries)
        << life.report() << life.state();
    return;
  }
  life.logInAgain();
  PopUp::unattended = true;
  int victories = 0;
  for (int i = 0; i < battles; ++i) {
    ASSERT_TRUE(life.enterStage(last)) << life.state();
    life.fight();
    victories += world().battle->isChallengeWin();
    life.awaitResult();
    ASSERT_TRUE(life.backToTown());
    life.run(2);
  }
  EXPECT_LE(victories, battles / 2) << life.report();
}

TEST_F(OneLife, OnASlowPhoneLeadsThroughAllChaptersAndFeaturesWithoutPaying) {
  const Phone device;
  Life life(Life::Eager);
  life.picturesPerSecond = 10;
  EXPECT_TRUE(playsUpTo(life)) << life.state();
  life.liveUntil([&] { return life.unusedFeatures().empty(); });
  std::cout << life.report();
  EXPECT_EQ(life.unusedFeatures(), std::vector<std::string>());
  EXPECT_EQ(Deeds::total(life.role(), "diamonds bought"), 0);
  EXPECT_LE(Deeds::total(life.role(), "diamonds spent"), 100) << "more than the lessons ask for";
}

TEST_F(OneLife, OfTheMainLineAloneWinsTheFirstStagesAtOnceAndLosesTheChaptersLast) {
  Life life(Life::Stubborn);
  expectBeatenLateIn(life, 1);
  for (int id = 1001; id <= 1005; ++id) EXPECT_EQ(life.stages[id].tries, 1) << life.report();
}

INSTANTIATE_TEST_SUITE_P(Chapter, OneLife, testing::Values(1, 2, 3));

TEST_P(OneLife, LosesItsLastStagesWithoutGrowingInIt) {
  Life life(Life::Eager);
  ASSERT_TRUE(playsUpTo(life, GetParam() * stagesPerChapter + 1)) << life.report() << life.state();
  life.grows = false;
  expectBeatenLateIn(life, GetParam());
}
}  // namespace
