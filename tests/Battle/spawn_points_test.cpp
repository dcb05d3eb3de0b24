/*
 * Checks when spawn points bring their monsters, which ones and where, and that the stage can end
 * afterwards. point() builds a map object from default parameters and a test's own; MonsterWorld
 * loads it, and the points then work by themselves as game time passes. Killing monsters only sets
 * a state, so a test must run on before it looks at what follows from it.
 */
#include <gtest/gtest.h>

#include "Battle/Monsters/CallEnemy.h"
#include "Battle/Monsters/CallEnemyTD.h"
#include "Battle/World/GameMap.h"
#include "ClientData/Tables/ServerTables.h"
#include "Global/State/BattleMode.h"
#include "Global/State/GlobalData.h"
#include "tests/support/monsters.h"

namespace {
using Params = std::initializer_list<std::pair<Value, Value>>;

/// A main one with two walkers in a box of 200, unless the parameters say otherwise.
Ref<Table> point(int group, Point at, Params params = {}, int templateId = spawnPoint) {
  auto all = table(
      {{"groupID", group}, {"callType", "-1"}, {"condition", "-1"}, {"template1", walker}, {"num1", "2"}});
  // Set after the defaults, so a parameter of the test replaces the one of the same name.
  for (const auto& [name, value] : params) all->set(name, value);
  auto entry = placed(templateId, at, all);
  // The box is given relative to the point, corner first and then size: at 600, 300 it covers 500
  // to 700 across and 200 to 400 upwards.
  entry->get("baseInf").table().set("acitveBox", list({-100, -100, 200, 200}));
  // Lets the point sleep until the camera comes near, which the tests on order depend on.
  entry->get("baseInf").table().set("flag", table({{"alwaysActive", false}}));
  return entry;
}

void killAll(MonsterWorld& battle) {
  for (CommonEnemy* monster : battle.monsters()) monster->setState(ST_DIE);
}
}  // namespace

TEST(SpawnPoint, GroupsComeWhenSeenAndWhenTheOnesBeforeAreDead) {
  // Stands before the battle, so it outlives the world that keeps its address. It stores the
  // callback in place of showing the warning, and the test decides when the warning is over.
  struct : BattleHud {
    void showBossWarnning(const Callback& over) override { warning = over; }
    Callback warning;
  } hud;
  MonsterWorld battle(
      {.objects = {point(1, {600, 300}), point(2, {1600, 300}),
                   point(3, {1500, 300}, {{"condition", "1_2"}, {"num1", "1"}, {"eliteNum1", "1"}})},
       .enemyNum = 5,
       .hud = &hud});
  battle.run(3);
  EXPECT_EQ(battle.monsters().size(), 2u);
  // Brings the second group into view and the third as well, but that one waits for groups 1 and
  // 2.
  battle.lookAt({1500, 300});
  battle.run(3);
  ASSERT_EQ(battle.monsters().size(), 4u);
  // Both groups have made all their monsters, which is what counts as finished here; that they are
  // still alive is what holds group 3 back.
  EXPECT_EQ(battle.controller().spawns.finished(), (std::set{1, 2}));

  // The list is asked for again each time, as a dying monster is no longer in it. One of the four
  // is left, enough to keep the third group waiting.
  for (int i = 0; i < 3; ++i) battle.monsters().back()->setState(ST_DIE);
  battle.run(1);
  EXPECT_FALSE(hud.warning);
  EXPECT_EQ(CallEnemy::describeAll(),
            "CallEnemyID=3 calllType=-1 active=true waitsFor=monsters made=0 m_bConjureFinish=false;  "
            "m_tDeadCallEnemy=[1,2];  ");
  killAll(battle);
  battle.run(1);
  EXPECT_TRUE(battle.monsters().empty());
  // The only monster of the third group is an elite, so it is announced first and comes when the
  // warning has ended.
  hud.warning();
  battle.run(1);
  ASSERT_EQ(battle.monsters().size(), 1u);
  EXPECT_EQ(battle.controller().spawns.current(), 3);
  killAll(battle);
  EXPECT_TRUE(battle.runUntil([&] { return !battle.plain().ends.empty(); }));
}

TEST(SpawnPoint, OneThatIsWokenOutOfSightComesThreeSecondsLater) {
  // The first point wakes group 2, which lies far outside the view. The third is in view but
  // nobody wakes it, so it must stay empty: the total is four, not six.
  MonsterWorld battle(
      {.objects = {point(1, {600, 300}, {{"activation", "2"}}), point(2, {1700, 1000}, {{"callType", "1"}}),
                   point(3, {600, 300}, {{"callType", "1"}})}});
  ASSERT_TRUE(battle.runUntil([&] { return battle.monsters().size() == 2; }));
  battle.run(2.8);
  EXPECT_EQ(battle.monsters().size(), 2u);
  battle.run(3);
  ASSERT_EQ(battle.monsters().size(), 4u);
  EXPECT_EQ(battle.monsters().back()->m_nEnemyGroupID, 2);
}

TEST(SpawnPoint, BringsItsKindsInOrderWithTheirElitesAndOneOfGold) {
  GlobalData.m_tSysSetUp->set("nBeginAppearGoldMonster", 1005);
  // A golden one needs both the normal mode and a stage from 1005 on; the other two rows miss one
  // condition each.
  for (auto [mode, stage, golden] :
       {std::tuple{BT_MODE_NORMAL, 1005, 1}, {BT_MODE_NORMAL, 1004, 0}, {BT_MODE_ELITE, 1005, 0}}) {
    MonsterWorld battle({.mode = mode,
                         .objects = {point(1, {600, 300},
                                           {{"num1", "5"},
                                            {"eliteNum1", "2"},
                                            {"template3", heavy},
                                            {"num3", "1"},
                                            {"eliteNum3", "7"},
                                            {"level3", "4"},
                                            {"para3", "6_-1_-1"},
                                            {"skill3", "15_2"}})},
                         .battleData = table({{"nPointsId", stage}})});
    battle.run(1.6);
    const auto all = battle.monsters();
    ASSERT_EQ(all.size(), 6u);
    // The elites are part of a kind's number and can't exceed it: 2 of the 5 walkers, and 1 of the
    // 1 heavy although 7 are asked for.
    EXPECT_EQ(std::ranges::count(all, true, &CommonEnemy::m_bIsElite), 3);
    EXPECT_EQ(std::ranges::count(all, true, &CommonEnemy::m_bIsGold), golden);
    // The kinds come in order, so the last monster is the heavy. Its property row is the first
    // number of para3, its level is level3. Leaving out the second kind does no harm.
    EXPECT_EQ(all.back()->getPro(PRO_HP), BattleUtil::npcProperty(6, 4)->hp);
    EXPECT_EQ(all.back()->m_tSkillList, (FeatureSkillList{{15, 2}}));
  }
}

TEST(SpawnPoint, InTheBioBaseTheBattleGivesLevelAndElement) {
  MonsterWorld battle({.mode = BT_MODE_BIO,
                       .objects = {point(1, {600, 300}, {{"para1", "4"}})},
                       .battleData = table({{"nMonsterLevel", 150}, {"nResistance", 3}})});
  battle.run(1);
  const CommonEnemy& monster = *battle.monsters().at(0);
  // The level of the battle replaces the point's own, and 150 is cut to 100.
  EXPECT_EQ(monster.getPro(PRO_HP), BattleUtil::npcProperty(4, 100)->hp);
  EXPECT_EQ(monster.m_nAttributeType, AttributeType::ICE);
}

TEST(SpawnPoint, NeitherWallsNorUnknownMonstersHoldTheStageUp) {
  // Everything from x = 480 on is wall. The box of the first point is partly in it, that of the
  // second completely.
  std::vector<std::string> plan(16, "............############");
  MonsterWorld battle(
      {.plan = plan,
       .objects = {point(1, {440, 300}, {{"num1", "8"}}), point(2, {700, 300}, {{"num1", "1"}}),
                   point(3, {300, 300}, {{"template1", "77777"}, {"condition", "1_2"}})},
       .enemyNum = 11});
  battle.run(2);
  ASSERT_EQ(battle.monsters().size(), 9u);
  // Where the box has free ground all eight are placed on it; where it has none the monster comes
  // inside the wall rather than not at all.
  for (CommonEnemy* monster : battle.monsters())
    EXPECT_EQ(world().map.IsBarrier(monster->m_initPosition), monster->m_nEnemyGroupID == 2);
  killAll(battle);
  EXPECT_TRUE(battle.runUntil([&] { return !battle.plain().ends.empty(); }));
}

TEST(SpawnPoint, TheServerCanReplaceItsMonstersAndTheModeHoldThemBack) {
  MonsterWorld battle({.objects = {point(1, {600, 300}, {{"template2", heavy}, {"num2", "4"}})}});
  world().sprites.forEach<CallEnemy>([](CallEnemy& point) {
    // The new data replaces the old completely: the four heavies must not come along with the
    // three runners.
    point.resetCallEnemyData(
        *table({{"groupID", "1"}, {"condition", "-1"}, {"template1", runner}, {"num1", "3"}}));
  });
  battle.controller().m_bUnConjure = true;
  battle.run(2);
  EXPECT_TRUE(battle.monsters().empty());
  battle.controller().m_bUnConjure = false;
  battle.run(2);
  EXPECT_EQ(battle.monsters().size(), 3u);
  EXPECT_EQ(battle.controller().spawns.unfinished(), 0);
}

TEST(SpawnPoint, AWavesBossesShareItsAbilities) {
  MonsterWorld battle({.mode = BT_MODE_TOWERDEFENSE, .objects = {point(5, {900, 600}, {}, wavePoint)}});
  ASSERT_EQ(CallEnemyTD::find(1), nullptr);
  CallEnemyTD& place = *CallEnemyTD::find(5);
  // Four common kinds, three bosses of which the second doesn't exist, and three abilities to
  // share. The checks below show the level 150 cut to 100, property row 2 for the common ones and
  // 7 for the bosses.
  Wave wave{{walker, runner, heavy, coward}, {beast, 77777, scorpion}, 150, 2, 7, 2,
            {{5, 1}, {6, 1}, {7, 1}}};
  for (int i = 0; i < 30; ++i) {
    const CommonEnemy& monster = *place.conjureEnemy(wave, false);
    EXPECT_NE(monster.m_nNpcTemplateId, coward);
    // The box of 200 around the point at 900, 600.
    EXPECT_TRUE(Rect(800, 500, 200, 200).contains(monster.m_position));
    EXPECT_EQ(monster.getPro(PRO_HP), BattleUtil::npcProperty(2, 100)->hp);
  }
  EXPECT_EQ(place.conjureEnemy(wave, true)->m_tSkillList.size(), 2u);
  // An unknown boss uses up its turn but none of the abilities: the first took two of the three,
  // so one is left for the last. After that no boss remains.
  EXPECT_EQ(place.conjureEnemy(wave, true), nullptr);
  const CommonEnemy& last = *place.conjureEnemy(wave, true);
  EXPECT_TRUE(last.m_bIsElite);
  EXPECT_EQ(last.m_tSkillList.size(), 1u);
  EXPECT_EQ(last.getPro(PRO_HP), BattleUtil::npcProperty(7, 100)->hp);
  EXPECT_EQ(place.conjureEnemy(wave, true), nullptr);
}
