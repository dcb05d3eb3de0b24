// Whoever keeps a window open over midnight sees the new day in it.
#include "UI/Common/WndShowTip.h"
#include "UI/Stages/WndCallFriendIntoBattle.h"
#include "server/PracticeSDK.h"
#include "tests/support/walker.h"

namespace {
constexpr int shares = 4;  // of the town's buttons; they run side by side

class Midnight : public testing::TestWithParam<int> {};

TEST_P(Midnight, BringsTheNewDayIntoOpenWindows) {
#ifdef __SANITIZE_ADDRESS__
  GTEST_SKIP() << "it takes minutes here, and SlowLine presses the same";
#endif
  PracticeSDK::install();
  Walker player(makeRich);
  auto press = [&](HXUIElement& button) {
    Driver::tap(Driver::middleOf(button));
    player.run(1);
  };
  auto stayOverMidnight = [&] {
    const std::string name = Walker::topName();
    if (!player.isInTown() || name.empty() || WndShowTip::isExist() || !player.goTo(name)) return;
    if (WndCallFriendIntoBattle::isExist()) return;  // a new list has its first friend chosen
    player.passDays(1);
    player.run(11);                         // the next heartbeat
    if (Walker::topName() != name) return;  // the soldier has reached the map meanwhile
    const Walker::Sight kept = player.sight();
    EXPECT_EQ(player.misbelief(), "") << player.place();
    ASSERT_TRUE(player.goTo(name)) << name;
    EXPECT_EQ(Walker::difference(kept, player.sight()), "") << player.place();
  };
  player.walk(GetParam(), shares, {press, stayOverMidnight});
}

INSTANTIATE_TEST_SUITE_P(Soak, Midnight, testing::Range(0, shares));
}  // namespace
