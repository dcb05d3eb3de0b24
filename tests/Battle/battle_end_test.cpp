// Each battle ends once, whatever happens around its end.
#include <gtest/gtest.h>

#include "Battle/Effects/AttackEffect.h"
#include "Battle/Player/Role.h"
#include "Battle/Rules/PassPointStatistics.h"
#include "Battle/World/GameMap.h"
#include "tests/support/world.h"

namespace {
using Ends = std::vector<std::string>;

TEST(BattleEnd, TwoLastMonstersWhoFallTogetherWinIt) {
  TestWorld battle({.enemyNum = 2});
  Actor &one = battle.spawn(dummyMonster, {500, 300}), &two = battle.spawn(dummyMonster, {600, 300});
  battle.run(0.4);
  // Both fall between the same two frames, so the battle finds its two enemies gone at once and
  // must still tell of one win, not one for each body.
  one.setState(ST_DIE);
  two.setState(ST_DIE);
  battle.run(3);
  EXPECT_EQ(battle.plain().ends, Ends{"won"});
  // The frames run for 3.4 seconds in all, yet 1 is counted: the time stops with the win, not with
  // the last frame.
  EXPECT_EQ(world().statistics.m_nConsumeTime, 1);
  EXPECT_EQ(world().statistics.getLeftHpPercentage(), 100);
}

TEST(BattleEnd, EndsTheAutomaticBattleAndItsWords) {
  TestWorld battle({.enemyNum = 1});
  Role& role = battle.role();
  battle.controller().m_nBattleType = BT_TYPE_AUTO;
  role.setAutoBattle(true);
  // Looks the child up anew on each call, because the end of the battle takes the element away and
  // a kept pointer would stay set.
  const auto words = [&] { return role.m_element->getChildElement("actsByHimself"); };
  EXPECT_TRUE(words());
  battle.spawn(dummyMonster, {500, 300}).setState(ST_DIE);
  battle.run(1);
  EXPECT_FALSE(words() || role.m_tRoleSkillManager.m_bCanAutoUse);
}

TEST(BattleEnd, OnlyTheFirstEndCounts) {
  for (bool soldierFirst : {true, false}) {
    TestWorld battle({.enemyNum = 1});
    Actor& monster = battle.spawn(dummyMonster, {500, 300});
    (soldierFirst ? battle.soldier() : monster).setState(ST_DEAD);
    // No time passes after the soldier's death, so the monster's follows at the same moment; the
    // other way round there are 0.3 seconds between them. Either way the second death must not
    // change the result.
    battle.run(soldierFirst ? 0 : 0.3);
    (soldierFirst ? monster : battle.soldier()).setState(ST_DEAD);
    battle.run(3);
    EXPECT_EQ(battle.plain().ends, Ends{soldierFirst ? "lost" : "won"});
  }
}

TEST(BattleEnd, TimeRunsOutButNotInAPause) {
  TestWorld battle;
  battle.plain().limitTime(2);
  battle.run(1);
  battle.controller().pause();
  battle.run(5);
  battle.controller().resume();
  EXPECT_FALSE(battle.controller().m_bBattleEnd);
  // Unpaused time is now 1 + 1.1 = 2.1 seconds, just past the limit of 2. The five paused seconds
  // must count for nothing.
  battle.run(1.1);
  EXPECT_TRUE(battle.controller().isTimeOut());
  battle.controller().resume();
  battle.run(1);
  EXPECT_EQ(battle.plain().ends, Ends{"lost"});
  // If resume() could set a battle going again after its time ran out, the last second would bring
  // the clock to about 3.1.
  EXPECT_LT(world().clock, 2.1);
}

TEST(BattleEnd, WhoGivesUpWinsNothingAfterwards) {
  TestWorld battle({.enemyNum = 1});
  battle.spawn(dummyMonster, {500, 300}).setState(ST_DEAD);
  // The only enemy is already dead, but no frame has run to notice it. Leaving comes first and
  // must keep the win from being told later.
  battle.controller().exitBattle();
  battle.run(2);
  EXPECT_EQ(battle.plain().ends, Ends{"left"});
}

TEST(KillStreak, RunsOutThreeSecondsAfterItsLastKill) {
  TestWorld battle;
  for (double wait : {20.0, 2.5, 2.9}) {
    battle.controller().addKillCount();
    battle.run(wait);
  }
  EXPECT_EQ(battle.controller().getKillCount(), 3);
  // The last kill is now 2.9 + 0.2 = 3.1 seconds old, so the count falls to 0 while the longest
  // streak stays in the statistics.
  battle.run(0.2);
  EXPECT_EQ(battle.controller().getKillCount(), 0);
  EXPECT_EQ(world().statistics.m_nMaxDoubleKill, 3);
}

TEST(Objective, IsReachedOnceAndNotByTheDead) {
  // Each case sets an objective by type and count, lets something happen to the statistics and
  // gives the number of callbacks expected. For "behit" the count is a ceiling: 3 hits still reach
  // it, 4 do not. For "lifepercent", 4.9 of 10 is 49 and misses 50. A streak of 2 and then 3 tells
  // of "doublekill" only once.
  const struct {
    const char* type;
    int count;
    void (*happens)(PassPointStatistics&);
    int told;
  } cases[] = {
      {"behit", 3, [](PassPointStatistics& s) { s.m_nBeHitNum = 3, s.recordKnockOut(1, 10); }, 1},
      {"behit", 3, [](PassPointStatistics& s) { s.m_nBeHitNum = 4, s.recordKnockOut(1, 10); }, 0},
      {"lifepercent", 50, [](PassPointStatistics& s) { s.recordKnockOut(4.9, 10); }, 0},
      {"doublekill", 2, [](PassPointStatistics& s) { s.recordMaxDoubleKill(2), s.recordMaxDoubleKill(3); },
       1},
      {"passtime", 120, [](PassPointStatistics& s) { s.recordConsumeTime(60, true); }, 0},
      {"holdon", 90, [](PassPointStatistics& s) { s.recordConsumeTime(90, false); }, 1},
      {"killbygun", 2,
       [](PassPointStatistics& s) { s.m_bKillBossByGun = true, s.m_nCurGun = 2, s.getCurGunPos(); }, 1},
  };
  for (const auto& one : cases) {
    PassPointStatistics statistics;
    int told = 0;
    statistics.setUlimateStatictis(one.type, one.count, [&] { ++told; });
    one.happens(statistics);
    EXPECT_EQ(told, one.told) << one.type;
  }
}

TEST(BattleEnd, ATestersWinFindsEveryRowOfAnItem) {
  const auto row = table({{"itemId", 5}, {"itemType", 4}, {"itemNum", 3}});
  // The same row stands twice in the loot, so item 5 must come to 3 + 3 = 6; stopping at the first
  // match would give 3.
  TestWorld battle({.battleData = table({{"tLootItemData", list({row, row})}})});
  battle.controller().settleAtOnce(true);
  EXPECT_EQ(battle.controller().m_tPickUpItem[5], 6);
}

TEST(BattleEnd, DamageNumbersFadeAfterATimeOutButNotInAPause) {
  TestWorld battle;
  AttackEffect::showJumpStringByBuff(battle.soldier(), 7);
  const HXUIElement* digit = nullptr;
  // The digits are found by their layer, which lies one above the hit effects. The bare pointer is
  // read again after the fade, so fading must hide the digit and not destroy it.
  for (const auto& layer : world().map.getObjLayer().getChildren())
    if (layer->getZOrder() == GameMap::Z_ORDER_HIT_EFFECT + 1) digit = layer->getChildren().at(0).get();
  ASSERT_TRUE(digit);
  battle.controller().pause();
  battle.controller().updateStill(1);
  EXPECT_TRUE(digit->getVisible());
  battle.controller().resume();
  battle.controller().updateStill(1);
  EXPECT_FALSE(digit->getVisible());
}
}  // namespace
