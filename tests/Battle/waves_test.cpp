// The waves of the endless mode, and the barrels of the dodge mode.
#include <gtest/gtest.h>

#include "Battle/Loot/BattleLoot.h"
#include "Battle/Monsters/CallEnemyTD.h"
#include "Battle/Monsters/CommonEnemy.h"
#include "Battle/Props/BattleRollObject.h"
#include "Global/State/BattleMode.h"
#include "Protocol/Stages/WaveStart.h"
#include "platform/io/json.h"
#include "tests/support/server.h"
#include "tests/support/world.h"

namespace {
using namespace ProtocolDefine;

constexpr int wavePoint = 101, laneArrow = 214, wooden = 210, explosive = 213;

// Records what the battle tells its display. The setter for the barrels left takes a difference,
// not a total, so the count starts at the total and falls by negative amounts.
struct Bar : BattleHud {
  void initTongCount(int total) override { barrels = total; }
  void setLeftTongCount(int more) override { barrels += more; }
  // Calls back at once, so the battle goes on without waiting for anything to be shown.
  void showKO(const Callback& over) override { ++knockOuts, over(); }
  int barrels = 0, knockOuts = 0;
};

// Controllers are registered under the number of their mode, written as text.
Ref<GameControllBattleBase> controllerOf(int mode) {
  return Factory<GameControllBattleBase>::create(std::to_string(mode));
}

// Gathers first and lets the caller act afterwards, so the sprite list is not changed while it is
// being walked. The pointers own nothing and should be used before the battle runs on.
template <class Class>
std::vector<Class*> all() {
  std::vector<Class*> found;
  world().sprites.forEach<Class>([&](Class& one) { found.push_back(&one); });
  return found;
}

// ---- endless

struct Endless : testing::Test {
  void begin(Fields config) {
    server.connect();
    std::vector<Ref<Table>> points;
    // Five spawn points in a row, with group 1 at x 1100 and group 5 at x 1500.
    for (int group = 1; group <= 5; ++group)
      points.push_back(placed(wavePoint, {1000.0 + 100 * group, 1000}, table({{"groupID", group}})));
    battle.emplace(WorldSetUp{
        .mode = BT_MODE_TOWERDEFENSE,
        .objects = points,
        .battleData = WaveStart::endlessWaves(*serverRecord(TDDEKARON_GetEndlessDekaronConfigOk, config)),
        .hud = &bar,
        .controller = controllerOf(BT_MODE_TOWERDEFENSE)});
    // The soldier must outlive the waves, or his death could end the battle before they are all
    // served.
    battle->soldier().m_bIsInvincible = true;
  }
  /// Gives the spawn points of those who came.
  std::string clearWave() {
    // The first enemy only shows that the wave has begun; two more seconds let the rest arrive
    // before all are killed. The last run gives the dead time to go, so that the next call does
    // not take them for a new wave.
    EXPECT_TRUE(battle->runUntil([] { return world().battle->m_nEnemyNum > 0; }));
    battle->run(2);
    std::string points;
    for (CommonEnemy* monster : all<CommonEnemy>()) {
      points += std::to_string(monster->m_nEnemyGroupID);
      monster->setState(ST_DIE);
    }
    battle->run(1.5);
    return points;
  }
  // The server has to run before the finish message can be read. Fails if none was sent.
  std::string settled(const char* field) {
    server.run();
    return toJson(server.received(TDDEKARON_FinishEndlessDekaron).at(0)->get(field));
  }

  TestServer server;
  Bar bar;
  // Declared last and so destroyed first, while the bar it points to still exists.
  std::optional<TestWorld> battle;
};

TEST_F(Endless, ServesEveryBossAndWaitsForNobodyWhoCannotCome) {
  // Ordinary monsters come from points 1 to 4 and elites from point 5. The first wave has 2 x 4
  // and one elite, nine in all; the second has 1 x 4 and three elites, seven in all. The test
  // never clears the third, yet the battle must end as won and report that wave as passed.
  begin({{"vnWaveNum", list({1, 2, 3})},
         {"vsBaseType", list({"1001_1003_2", "1001_1", "4711_1"})},
         {"vsEliteType", list({"1004", "1004_1004_1004", ""})},
         {"vnWaveTime", list({8, 8, 8})}});
  EXPECT_EQ(clearWave(), "123451234");
  EXPECT_EQ(bar.knockOuts, 1);
  EXPECT_EQ(clearWave(), "1234555");
  ASSERT_TRUE(battle->runUntil([&] { return battle->controller().m_bResultShowed; }));
  EXPECT_TRUE(battle->controller().isChallengeWin());
  EXPECT_EQ(settled("vbIsPass"), "[true,true,true]");
}

TEST_F(Endless, ReportsExperienceAndPicksWaveByWave) {
  begin({{"vnWaveNum", list({1, 2, 3, 4})},
         {"vsBaseType", list({"1001_1", "1001_1", "1001_1", "1001_1"})},
         {"vnWaveTime", list({9, 9, 9, 9})},
         {"vnDropNum", list({1, 0, 0, 0})},
         {"vnItemId", list({1001})},
         {"vnItemType", list({1})},
         {"vnItemSubType", list({1})},
         {"vnItemNum", list({50})}});
  clearWave();
  clearWave();
  // Two picks belong to wave 1 and one to wave 3; equal items of a wave are added up.
  for (int wave : {1, 3, 1}) battle->controller().addLootItemToPickList(6000 + wave, 1, wave);
  // Two waves are cleared and the third is left standing until its time is out, so it is reported
  // as not passed and the fourth is not reported at all.
  ASSERT_TRUE(battle->runUntil([&] { return battle->controller().isTimeOut(); }, 20));
  // The ids and amounts are flat lists, and the counts tell how to cut them: wave 1 has the first
  // two, 50 of the drop 1001 and 2 of 6001, wave 2 has none, and wave 3 has one of 6003.
  EXPECT_EQ(settled("vnShopItemCount"), "[2,0,1]");
  EXPECT_EQ(settled("vnShopItemIds"), "[1001,6001,6003]");
  EXPECT_EQ(settled("vnShopItemNums"), "[50,2,1]");
  EXPECT_EQ(settled("vbIsPass"), "[true,true,false]");
}

// ---- dodge

TEST(DodgeWaves, TakeTheirBarrelsInTheOrderOfTheGroups) {
  // Each wave takes nSplitCount points, handed out after sorting by group: the third wave, of
  // group 1, gets 1 and 2, then the two of group 3 get 3 to 6. The wave of group 0 is left out and
  // uses up no points.
  const Ref<Table> data = WaveStart::dodgeWaves(*table({{"vnWaveNum", list({1, 2, 3, 4})},
                                                        {"vnGroup", list({3, 0, 1, 3})},
                                                        {"vnTime", list({5, 6, 7, 8})},
                                                        {"vnPoint", list({1, 2, 3, 4, 5, 6})},
                                                        {"nSplitCount", 2}}));
  std::string found;
  for (const Value& group : data->get("m_tCallEnemyData").table().items()) {
    for (const Value& wave : group.table().items())
      found += wave["nTime"].toText() + toJson(wave["tMonsterIdList"]);
    found += " ";
  }
  EXPECT_EQ(found, "7[1,2] 5[3,4]8[5,6] ");
}

/// One lane at the height 300, between the points 1 and 5; the point 2 has no other end.
struct Dodge : testing::Test {
  /// Each wave is a group of its own, and comes ten seconds after the last.
  void begin(std::vector<std::map<int, int>> waves, Point soldier = {500, 900}) {
    auto groups = list();
    for (auto& barrels : waves) {
      auto slots = list();
      // The place in the list is the point, and -1 means that no barrel comes from there. A wave
      // without barrels is thus eight times -1.
      for (int point = 1; point <= 8; ++point) slots->append(barrels.contains(point) ? barrels[point] : -1);
      groups->append(list({table({{"nTime", 10}, {"tMonsterIdList", slots}})}));
    }
    const auto coins = table({{"itemId", 1003}, {"itemType", 1}, {"itemSubType", 3}, {"itemNum", 100}});
    battle.emplace(WorldSetUp{.mode = BT_MODE_ROLL,
                              .soldierAt = soldier,
                              .objects = {placed(wavePoint, {100, 300}, table({{"groupID", 1}})),
                                          placed(wavePoint, {900, 300}, table({{"groupID", 5}})),
                                          placed(wavePoint, {100, 600}, table({{"groupID", 2}})),
                                          placed(laneArrow, {150, 300}, table({{"groupID", 1}}))},
                              .battleData = table({{"m_tCallEnemyData", groups},
                                                   {"tPailGold", list({1, 1, 1, 1})},
                                                   {"tLootItemData", list({coins})}}),
                              .hud = &bar,
                              .controller = controllerOf(BT_MODE_ROLL)});
  }
  static GameSprite& arrow() {
    // The arrow must be in the sprite list, since the result of the search is used unchecked.
    return **std::ranges::find(world().sprites.getAllSpriteList(), laneArrow, &GameSprite::m_nNpcTemplateId);
  }
  bool runUntilWon() {
    return battle->runUntil([&] { return world().isBattleEnd(); }, 30) &&
           battle->controller().isChallengeWin();
  }
  static long coins() {
    return std::ranges::count_if(all<BattleLoot>(),
                                 [](auto* drop) { return drop->m_tLooItemData.kind == LootKind::Coin; });
  }

  Bar bar;
  std::optional<TestWorld> battle;
};

TEST_F(Dodge, ABarrelWaitsBehindItsArrowAndLeavesNothingWhereItGetsThrough) {
  // The barrel at point 2 has nowhere to roll, but it is counted in the total and must be counted
  // off again, or the battle would never be won. The empty second wave must not hold it up either.
  begin({{{1, explosive}, {2, wooden}}, {}});
  EXPECT_EQ(bar.barrels, 2);
  battle->run(1.8);
  // The barrel already exists while the arrow shows, but is hidden and cannot be hit; within the
  // next 0.4 seconds the two change places.
  BattleRollObject& barrel = *all<BattleRollObject>().at(0);
  EXPECT_TRUE(arrow().m_element->getVisible());
  EXPECT_FALSE(barrel.m_element->getVisible() || battle->soldier().hit(barrel));
  battle->run(0.4);
  EXPECT_FALSE(arrow().m_element->getVisible());
  EXPECT_TRUE(barrel.m_element->getVisible() && barrel.canBeAttack());
  EXPECT_TRUE(runUntilWon());
  EXPECT_EQ(bar.barrels, 0);
  EXPECT_EQ(coins(), 0);
}

TEST_F(Dodge, TwoThatMeetBurstAndTheNextWaveComesAtOnce) {
  begin({{{1, wooden}, {5, wooden}}, {{5, wooden}}});
  // Three barrels in all, so one left means that both of the first wave are gone.
  ASSERT_TRUE(battle->runUntil([&] { return bar.barrels == 1; }, 5));
  battle->run(0.6);
  EXPECT_EQ(coins(), 2);
  // The second wave is here long before its ten seconds, because the lane was empty.
  EXPECT_EQ(all<BattleRollObject>().size(), 1u);
}

TEST_F(Dodge, AnExplosiveOneHitsTwice) {
  // The soldier stands in the middle of the lane, so both barrels run into him.
  begin({{{1, wooden}}, {{1, explosive}}}, {500, 300});
  std::vector<double> life{battle->soldier().getPro(PRO_HP)};
  for (int left : {1, 0}) {
    ASSERT_TRUE(battle->runUntil([&] { return bar.barrels == left; }));
    life.push_back(battle->soldier().getPro(PRO_HP));
  }
  EXPECT_GT(life[0], life[1]);
  // Compares the losses, not the life left: readings of 100, 90 and 75 would pass, as 15 is more
  // than 1.4 x 10.
  EXPECT_GT(life[1] - life[2], 1.4 * (life[0] - life[1]));
}
}  // namespace
