/*
 * Presses keys while windows are open and checks which of them reacts. Escape closes the top
 * window or declines, Enter confirms or presses the main button, and the space bar answers a plain
 * notice but neither a question nor a battle result. The tests open windows by tapping or by
 * direct calls, send each key through press(), and then look at what is still open, what was
 * answered or what the server received.
 */
#include <gtest/gtest.h>

#include "Global/View/Tips.h"
#include "UI/Award/WndLoginReward.h"
#include "UI/Devil/WndDevilFound.h"
#include "UI/Item/WndChangeEquip.h"
#include "UI/Item/WndGetRareItem.h"
#include "UI/Item/WndUseOrSale.h"
#include "UI/Pay/WndVipRecharge.h"
#include "UI/Talk/WndTalking.h"
#include "UI/Task/WndTaskGuide.h"
#include "UI/Teach/CellTeach.h"
#include "UI/Treasure/WndTreasure.h"
#include "UI/Treasure/WndTreasurePop.h"
#include "UI/WindowKeys.h"
#include "platform/ui/touch.h"
#include "tests/support/finger.h"

namespace {
using Keyboard::enter, Keyboard::escape;

// Lets the game run on after the key, so that what it sets off, such as a window closing, is over
// before the next check.
void press(Finger& player, int key) {
  Driver::key(key);
  player.run(1);
}
}  // namespace

TEST(WindowKeys, EscapeClosesOneWindowAtATimeUnlessFingersAreKeptAway) {
  Finger player(20);
  player.tapMenu("Treasure");
  player.tap("btnLook_CellMine");
  ASSERT_TRUE(WndTreasurePop::isExist());
  press(player, escape);
  EXPECT_FALSE(WndTreasurePop::isExist());

  // Escape must do nothing during loading or a lesson. The lesson has to be still running after
  // its key, and the treasure window behind both must be there once they are gone.
  Tips::showLoading();
  press(player, escape);
  Tips::hideLoading();
  CellTeach::openWnd("1-1", nil, false);
  press(player, escape);
  ASSERT_TRUE(GlobalData.m_tTeach.m_bTeach);
  CellTeach::closeTeach();
  ASSERT_TRUE(WndTreasure::isExist());

  press(player, escape);
  EXPECT_FALSE(WndTreasure::isExist());

  player.tapMenu("Fashion");
  press(player, escape);
  EXPECT_FALSE(WindowKeys::topWindow()) << "its back button leads elsewhere";
}

TEST(WindowKeys, AnswerBoxes) {
  using namespace GlobalDefine::MsgBoxRet;
  Finger player;
  std::string answer;
  // A result other than RET_CONFIRM becomes "no", so an empty answer means that no callback ran.
  const Callback answered = callback([&](int result) { answer = result == RET_CONFIRM ? "yes" : "no"; });
  auto tell = [&] { Tips::openBox(Tips::Yes, "told", answered); };
  auto ask = [&] { Tips::openBox(Tips::YesOrNo, "asked", answered); };
  auto choose = [&] {
    Tips::choose("which", {"use", "", callback([&] { answer = "left"; })},
                 {"buy", "", callback([&] { answer = "right"; })});
  };
  // Enter takes the right-hand choice. Escape closes the choice without running either side, which
  // is why its answer stays empty.
  const std::tuple<std::function<void()>, int, std::string> cases[] = {
      {tell, ' ', "yes"},  {tell, escape, "yes"},    {ask, enter, "yes"},
      {ask, escape, "no"}, {choose, enter, "right"}, {choose, escape, ""}};
  // This talk has to outlast the six keys below, which shows that a box keeps its key from the
  // window beneath it.
  WndTalking::open(Talk{.lines = {{true, "below the boxes"}}, .ended = {}});
  for (const auto& [open, key, expected] : cases) {
    answer.clear();
    open();
    press(player, key);
    EXPECT_EQ(answer, expected) << key;
    EXPECT_FALSE(PopUp::top());
  }
  EXPECT_TRUE(WndTalking::isExist());
  ask();
  press(player, ' ');
  EXPECT_TRUE(PopUp::top()) << "a question needs Enter";
}

TEST(WindowKeys, EnterUsesAnItemAndTakesAGift) {
  Finger player(20);
  WndUseOrSale::openWnd("USE",
                        table({{"m_nItemId", 8001}, {"m_sItemName", "体力饮料"}, {"m_nItemCount", 2}}));
  press(player, enter);
  EXPECT_EQ(player.server.received(ProtocolDefine::PLAYER_UseItem).size(), 1u);
  player.closeWindows();
  WndVipRecharge::openWndCurVip();
  player.run(1);
  press(player, enter);
  EXPECT_FALSE(WndVipRecharge::isExist()) << "without the level it leads to the shop";
}

TEST(WindowKeys, EnterPressesAWindowsOnlyButton) {
  Finger player(20);
  const Value gun = table({{"m_nItemId", 9005}, {"m_sItemName", "激光枪"}});
  // The window is up from here on, so its case below has an empty opener. Two gifts are given, and
  // the loop allows two presses before the window must be gone.
  WndGetRareItem::openWnd("Record", gun);
  WndGetRareItem::openWnd("Record", gun);
  const std::pair<std::string, std::function<void()>> cases[] = {
      {"WndGetRareItem", [] {}},
      {"WndTaskGuide", [] { WndTaskGuide::open(); }},
      {"WndDevilFound", [] { WndDevilFound::onOpenWnd(); }},
      {"WndChangeEquip", [&] { WndChangeEquip::onOpenWnd(list({gun}), "ShowGet"); }}};
  for (const auto& [window, open] : cases) {
    open();
    player.run(1);
    ASSERT_TRUE(Finger::shows(window));
    for (int presses = 0; presses < 2 && Finger::shows(window); ++presses) press(player, enter);
    EXPECT_FALSE(Finger::shows(window)) << window;
    player.closeWindows();
  }
  WndLoginReward::onOpenWndLoginReward();
  player.run(1);
  press(player, enter);
  EXPECT_EQ(player.role()["signedDays"], 1);
}

TEST(WindowKeys, EnterLeavesAResultAndTheTriggerDoesNot) {
  Finger player(20);
  ASSERT_TRUE(player.enterStage(1001));
  PopUp::unattended = true;
  player.end(End::Dead);
  ASSERT_EQ(player.awaitResult(), Outcomes::failed);
  player.run(3);
  // The space bar has to leave the result standing with its button; the Enter that follows leads
  // back to town.
  press(player, ' ');
  EXPECT_TRUE(Finger::shows("btnBackTown_WndBattleFailed"));
  press(player, enter);
  EXPECT_TRUE(player.runUntil([&] { return player.isInTown(); }, 20));
}
