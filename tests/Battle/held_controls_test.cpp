// A player who goes on holding keys, stick or trigger through all that stops his soldier for a while.
#include "Battle/Buffs/BuffBase.h"
#include "Battle/Player/Role.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/Skills/AllSkill.h"
#include "Battle/World/World.h"
#include "ClientData/Tables/SkillProcess.h"
#include "Scenes/PlayerController.h"
#include "UI/BattleHud/WndBattlePause.h"
#include "UI/Task/WndTaskList.h"
#include "UI/Teach/TeachingTalk.h"
#include "platform/ui/touch.h"
#include "tests/support/finger.h"

namespace {
constexpr int blink = 126;
constexpr Point stick{200, 150}, trigger{855, 110};

struct Player : Finger {
  Player() : Finger(30) {}
  void enterBattle() {
    ASSERT_TRUE(enterStage(1001)) << state();
    // Hits from monsters must not end the battle while a test is waiting.
    Role::current()->m_bIsInvincible = true;
  }
  // Lets half a second of battle pass in order to measure, so a call also moves the time on. Less
  // than 50 in that time counts as standing.
  bool walks() {
    const Point before = Role::current()->m_position;
    run(0.5);
    return BattleUtil::distance(Role::current()->m_position, before) > 50;
  }
  static bool fires() { return Role::current()->m_bShotSwitchOpen; }
  bool walksAndFires() { return walks() && fires(); }
};

struct HeldControls : Player {
  // The skill in slot 1 is replaced before the battle starts. D and space are pressed and not let
  // go here, so a test begins with both held.
  explicit HeldControls(int skill = AllSkill::blackHole) {
    for (const auto& learnt : SkillProcess::getPlayerSkill())
      if (learnt->get("SkillIndex") == 1) learnt->set("SkillId", skill);
    enterBattle();
    Keyboard::send(Keyboard::keyDown, 'D');
    Keyboard::send(Keyboard::keyDown, ' ');
  }
};

TEST(HeldControls, ActAgainAfterEachSkill) {
  for (int skill : {int(AllSkill::blackHole), int(AllSkill::laser), blink}) {
    HeldControls player(skill);
    EXPECT_TRUE(player.walksAndFires());
    Driver::key('1');
    // Shows that the key really set off the skill; without this the check below would prove
    // nothing.
    EXPECT_GT(Role::current()->getSkillCDLeft(1), 0);
    player.run(2.5);
    EXPECT_TRUE(player.walksAndFires()) << "after skill " << skill;
  }
}

TEST(HeldControls, ActAgainAfterAStun) {
  HeldControls player;
  BuffFactory::createBuff(*Role::current(), BUFF_STUN, {.nBuffTime = 100});
  player.run(0.2);
  // Covers the time from 0.2 to 0.7 seconds after the stun began. By the next check, at 1.7
  // seconds, it has to be over, with no key pressed anew.
  EXPECT_FALSE(player.walks());
  player.run(1);
  EXPECT_TRUE(player.walksAndFires());
}

TEST(HeldControls, AreLetGoInAPause) {
  HeldControls player;
  EXPECT_TRUE(player.walksAndFires());
  Driver::key(Keyboard::escape);
  player.run(0.5);
  ASSERT_TRUE(WndBattlePause::isExist());
  const double clock = world().clock;
  // The world's clock stands still, but the keys must still be noticed as released. Otherwise he
  // would run off and fire once the pause ends.
  Keyboard::send(Keyboard::keyUp, 'D');
  Keyboard::send(Keyboard::keyUp, ' ');
  player.run(0.5);
  EXPECT_EQ(world().clock, clock);
  Driver::key(Keyboard::escape);
  player.run(0.5);
  EXPECT_FALSE(WndBattlePause::isExist());
  EXPECT_FALSE(player.walks() || player.fires());
  EXPECT_GT(world().clock, clock);
}

TEST(HeldControls, ObeyThumbsThatLayThereBeforeTheyCameWithinReach) {
  const auto layThumbs = [&] {
    Touch::begin(1, stick);
    Touch::begin(2, trigger);
  };
  Player player;
  // No control of the battle exists yet when these touches begin, and they are not repeated after
  // it has loaded.
  layThumbs();  // in the town already
  player.enterBattle();
  player.run(3);
  EXPECT_TRUE(player.walksAndFires()) << "from the start of the battle on";

  WndBattlePause::openWnd();
  player.run(0.5);
  // This time the pause window lies over the controls when the thumbs come down.
  layThumbs();
  player.run(0.5);
  player.tap("btnGoOn_WndBattlePause");
  EXPECT_TRUE(player.walksAndFires()) << "after a pause";
  Touch::end(1, stick);
  Touch::end(2, trigger);
  player.run(0.1);
  EXPECT_FALSE(player.walks() || player.fires());
}

TEST(HeldControls, LetAGuidedWalkGoOnPastAThumbThatRestsThere) {
  Player player;
  WndTaskList::openWnd();
  player.run(1);
  // The thumb rests where the stick of a battle would be. It must not count as steering, which
  // would break off the guided walk.
  Touch::begin(1, stick);
  player.tap("btnGo_CellTaskList");
  EXPECT_TRUE(GlobalData.m_bTaskGuide);
}

TEST(HeldControls, ObeySpaceThatHasEndedATalk) {
  HeldControls player;
  // Space has to come up first, so that the next press is a new one: it ends the talk and, being
  // held, also fires.
  Keyboard::send(Keyboard::keyUp, ' ');
  _talking(Speaker::Soldier, "TEXT_NEWTEACHING_1", [] {});
  player.run(0.5);
  Keyboard::send(Keyboard::keyDown, ' ');
  player.run(0.5);
  EXPECT_TRUE(player.fires());
  Keyboard::send(Keyboard::keyUp, ' ');
  player.run(0.1);
  EXPECT_FALSE(player.fires());
}

TEST(SkillButtons, DoNothingInAPause) {
  HeldControls player(blink);
  WndBattlePause::openWnd();
  EXPECT_FALSE(Role::current()->useSkill(1));
}

TEST(SkillButtons, ASkillForWhichThereIsNoneIsLeftOut) {
  Finger player(30);
  // Moves the first skill to a slot that has no button. The battle must start all the same, and
  // skill 2 must stay usable.
  for (const auto& learnt : SkillProcess::getPlayerSkill())
    if (learnt->get("SkillIndex") == 1) learnt->set("SkillIndex", 6);
  ASSERT_TRUE(player.enterStage(1001)) << player.state();
  EXPECT_FALSE(Role::current()->useSkill(6));
  EXPECT_TRUE(Role::current()->useSkill(2));
}
}  // namespace
