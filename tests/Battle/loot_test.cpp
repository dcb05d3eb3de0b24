/*
 * Checks how the loot of a battle is shared out among the deaths, how it lies in the scene and
 * when it counts as picked up. The builders at the top make the stage's battle data; kill() lets a
 * monster die in that stage, while lay() puts down a drop without a death. The tests then read two
 * places: the drops still lying in the world, through drops() and worth(), and the controller's
 * m_tPickUpItem, which is keyed by item id. A death is worked off in a frame, so at least one
 * frame must run before its loot can be seen.
 */
#include <gtest/gtest.h>

#include "Battle/Guns/Weapon.h"
#include "Battle/Loot/BattleLoot.h"
#include "Battle/Loot/BattleLootManager.h"
#include "Battle/Monsters/CommonEnemy.h"
#include "Battle/Player/Role.h"
#include "Battle/Rules/PassPointStatistics.h"
#include "Global/State/BattleMode.h"
#include "tests/support/world.h"

namespace {
using enum LootKind;
using Picked = std::map<int, int>;
constexpr int gold = 3, gem = 77, walker = 1001;
// Out of the soldier's reach: what falls here must still be lying in the scene when the tests
// count it.
constexpr Point away{800, 400};

Ref<Table> row(int id, int type, int subType, int number) {
  return table({{"itemId", id},
                {"itemType", type},
                {"itemSubType", subType},
                {"itemNum", number},
                {"itemIcon", "item/a.png"}});
}
Ref<Table> coins(int number) { return row(gold, 1, 3, number); }
Ref<Table> gems(int number) { return row(gem, 7, 1, number); }
Ref<Table> yielding(Ref<Table> rows) { return table({{"tLootItemData", rows}}); }

/// It never wakes.
Ref<Table> spawnPoint(int group, int monsters, int elites) {
  // The monsters that die are spawned by kill() and not by this point. It is there for its
  // numbers, by which the shares are divided.
  return placed(100, {1800, 1200},
                table({{"groupID", group},
                       {"callType", 1},
                       {"template1", walker},
                       {"num1", monsters},
                       {"eliteNum1", elites}}));
}

// Gathered anew on each call, because a frame may remove a drop and leave an older pointer
// dangling. Use the result before the battle runs on.
std::vector<BattleLoot*> drops(LootKind kind) {
  std::vector<BattleLoot*> found;
  world().sprites.forEach<BattleLoot>([&](BattleLoot& drop) {
    if (drop.m_tLooItemData.kind == kind) found.push_back(&drop);
  });
  return found;
}
// Adds up values and not sprites, since one death may spread its coins over several drops: 90
// coins can lie as three.
int worth(LootKind kind) {
  int sum = 0;
  for (BattleLoot* drop : drops(kind)) sum += drop->m_tLooItemData.nLootItemValue;
  return sum;
}

struct Death {
  Point at = away;
  int group = -1;
  bool elite = false, golden = false;
};
// The group and the two flags are set before ST_DEAD, because the loot is chosen by what the
// monster is when it dies. The frame afterwards lets the drop appear.
void kill(TestWorld& battle, Death death = {}) {
  auto& monster = battle.spawn<CommonEnemy>(walker, death.at);
  monster.setEnemyGroupID(death.group);
  monster.m_bIsElite = death.elite;
  monster.m_bIsGold = death.golden;
  monster.setState(ST_DEAD);
  battle.frame();
}

// The share is set before the drop lands, so that it lies there complete and can be picked up at
// once.
BattleLoot& lay(TestWorld& battle, LootShare share, Point at) {
  auto& drop = battle.spawn<BattleLoot>(BattleLoot::TEMPLATE, at);
  drop.setData(share);
  drop.land();
  return drop;
}

struct ChestHud : BattleHud {
  void setTreasureCount(int more) override { chests += more; }
  int chests = 0;
};
}  // namespace

TEST(Loot, OrdinaryMonstersShareSixTenthsOfAStagesCoinsAndElitesTheRest) {
  TestWorld battle(
      {.objects = {spawnPoint(1, 20, 2)}, .enemyNum = 20, .battleData = yielding(list({coins(1000)}))});
  kill(battle);
  // Of 1000 coins, 600 are for the ordinary monsters. The two elites are among the 20 enemies, so
  // 18 share them: 600 / 18 = 33.3, rounded up to 34.
  EXPECT_EQ(worth(Coin), 34);
  kill(battle, {.elite = true});
  // The other 400 go to two elites, 200 each; the tolerance admits 200 or 201.
  EXPECT_NEAR(worth(Coin) - 34, 200.5, 0.5);
  kill(battle, {.golden = true});
  EXPECT_EQ(drops(AttackBuff).size(), 1u);
  // 34 + 201 = 235, so the golden one has brought its buff but no share of the coins.
  EXPECT_LE(worth(Coin), 235);
}

TEST(Loot, AGroupDropsItsChestsFirstAndTheyCountUnopened) {
  ChestHud hud;
  TestWorld battle({.objects = {spawnPoint(1, 9, 0)},
                    .enemyNum = 9,
                    .battleData = yielding(list({row(1, 1, 1, 500), coins(90), gems(1), row(78, 6, 1, 5)})),
                    .hud = &hud});
  kill(battle, {.group = 2, .elite = true});  // of no spawn point, and of a class that the stage lacks
  kill(battle, {.group = 1});
  // The group's first death gives the chest and no coins. From the second on, each gives 90 * 0.6
  // / 9 = 6.
  EXPECT_EQ(worth(Coin), 0);
  kill(battle, {.group = 1});
  EXPECT_EQ(worth(Coin), 6);
  battle.run(1);
  ASSERT_EQ(drops(Chest).size(), 1u);
  // The gem counts as soon as its chest has dropped, while the coins still lie uncounted. The rows
  // with ids 1 and 78 neither leave a chest nor count.
  EXPECT_EQ(battle.controller().m_tPickUpItem, (Picked{{gem, 1}}));
  EXPECT_EQ(hud.chests, 0);

  battle.soldier().setPosition(drops(Chest)[0]->m_position);
  battle.run(2);
  // Opening the chest tells the HUD, but must not count the gem a second time.
  EXPECT_EQ(battle.controller().m_tPickUpItem[gem], 1);
  EXPECT_EQ(hud.chests, 1);
}

TEST(Loot, CrowdingCoinsAreCountedUnseenAndOldOnesVanishUncounted) {
  TestWorld battle(
      {.objects = {spawnPoint(1, 30, 0)}, .enemyNum = 30, .battleData = yielding(list({coins(1000)}))});
  // Each death is worth 1000 * 0.6 / 30 = 20 coins, so ten give 200, whether they are lying or
  // were counted at once.
  for (int i = 0; i < 10; ++i) kill(battle);
  EXPECT_LE(drops(Coin).size(), 6u);
  const int counted = battle.controller().m_tPickUpItem[gold];
  EXPECT_EQ(counted + worth(Coin), 200);
  battle.run(9);
  EXPECT_GE(drops(Coin).size(), 5u);
  // Together 10.1 seconds: the coins outlast nine and are gone soon after ten, without being added
  // to the count.
  battle.run(1.1);
  EXPECT_EQ(world().loot.m_nCurSceneGoldCount, 0);
  EXPECT_EQ(battle.controller().m_tPickUpItem[gold], counted);
}

TEST(Loot, DeathsOfOneFrameDropOneAFrameAndNeverIntoAWall) {
  std::vector<std::string> plan(16, std::string(24, '.'));
  // Cells are 40 wide and row 0 is the top one, so the wall spans x 760 to 880 and y 360 to 480.
  for (int row : {4, 5, 6}) plan[row].replace(19, 3, "###");
  TestWorld battle({.plan = plan});
  for (Point at : {Point{820, 420}, {780, 420}, {600, 100}}) {  // deep in the wall, at its edge, in the open
    Actor& victim = battle.spawn(dummyMonster, at);
    world().loot.lootBulletBox(victim);
    victim.setState(ST_DEAD);
  }
  // One death is worked off in each frame. The first lies deep in the wall and leaves no box,
  // hence 0, 1, 2. The limit is on deaths and not on drops: a single prop can let 80 boxes fall in
  // one frame.
  for (size_t expected : {0, 1, 2}) {
    battle.frame();
    EXPECT_EQ(drops(BulletBox).size(), expected);
  }
  battle.run(1);
  EXPECT_LT(drops(BulletBox)[0]->m_position.x, 900);
  EXPECT_EQ(drops(BulletBox)[0]->m_nState, BattleLoot::LOOT_ITEM_SHOW);
  // Three boxes were asked for, and the count matches that although two lie in the scene.
  EXPECT_EQ(world().statistics.m_nAllPick, -3);
}

TEST(Loot, SuppliesWorkWhenTouchedAndCoinsComeFromFurther) {
  TestWorld battle;
  Role& role = *Role::current();
  role.setPro(PRO_HP, 1);
  role.gunInHand()->updateBulletNum(-40);
  // About 212 away: near enough for the coins to come by themselves, too far for the medikit and
  // the bullet box to work.
  const Point near = role.m_position + Point{150, 150};
  for (LootShare share : {LootShare{Medikit}, {BulletBox}, {Coin, 1, 7, gold}}) lay(battle, share, near);
  battle.run(1.5);
  EXPECT_EQ(role.getPro(PRO_HP), 1);
  EXPECT_EQ(battle.controller().m_tPickUpItem, (Picked{{gold, 7}}));

  role.setPosition(near);
  battle.frame();
  EXPECT_EQ(role.getPro(PRO_HP), role.getPro(PRO_MAX_HP));
  EXPECT_EQ(role.gunInHand()->m_nCurBulletNum, role.gunInHand()->m_nBulletNumMax);
  EXPECT_TRUE(world().statistics.m_bIsEatBullet);

  // Gun 3 with 4 bullets. It replaces the gun in hand and does not appear among the items picked
  // up.
  lay(battle, {.kind = GunCase, .tLootGunInfo = {3, "ani_gun_gun003", 4}}, near);
  battle.run(1);
  EXPECT_EQ(role.gunInHand()->m_row.id, 3);
  EXPECT_EQ(role.gunInHand()->m_nCurBulletNum, 4);
  EXPECT_EQ(battle.controller().m_tPickUpItem, (Picked{{gold, 7}}));
}

TEST(Loot, AfterTheBattleAllButAmmunitionFliesToTheSoldierWithoutWorking) {
  TestWorld battle;
  battle.soldier().setPro(PRO_HP, 1);
  for (LootShare share : {LootShare{Medikit}, {BulletBox}, {Coin, 1, 7, gold}}) lay(battle, share, away);
  battle.controller().battleEnd(BT_END_BATTLE_WIN);
  battle.run(1.2);
  EXPECT_EQ(battle.controller().m_tPickUpItem, (Picked{{gold, 7}}));
  EXPECT_EQ(battle.soldier().getPro(PRO_HP), 1);
  EXPECT_TRUE(drops(Medikit).empty());
  EXPECT_EQ(drops(BulletBox).at(0)->m_position, away);
}

TEST(Loot, TheCoinsOfTheLastKillCountOnceAndBeforeTheyHaveArrived) {
  TestWorld battle({.mode = BT_MODE_ELITE, .battleData = yielding(list({coins(90)}))});
  battle.controller().battleEnd(BT_END_BATTLE_WIN);
  kill(battle, {.at = {950, 550}, .elite = true});
  // The battle was over before this kill, so the coins fly off at once. They are counted while
  // still on their way, and arriving must not make it 180.
  battle.run(0.9);
  EXPECT_EQ(drops(Coin).size(), 3u);
  EXPECT_EQ(battle.controller().m_tPickUpItem, (Picked{{gold, 90}}));
  EXPECT_TRUE(battle.runUntil([] { return drops(Coin).empty(); }));
  EXPECT_EQ(battle.controller().m_tPickUpItem, (Picked{{gold, 90}}));
}

TEST(Loot, InTheLimitsModeOnlyTheGoldenOneLeavesAnything) {
  TestWorld battle({.mode = BT_MODE_ULTIMATE, .battleData = yielding(list({coins(100)}))});
  kill(battle, {.elite = true});
  kill(battle, {.golden = true});
  EXPECT_TRUE(drops(Coin).empty());
  EXPECT_EQ(drops(AttackBuff).size(), 1u);
}

TEST(Loot, PropsHoldMedikitsOnlyForOneInNeedWhoHasTakenFewBulletBoxes) {
  // Need begins at exactly 0.3 of the life. Each box taken is imitated by a drop rate higher by
  // 10, and three of them rule medikits out.
  for (auto [life, boxes, some] : {std::tuple{0.31, 0, false}, {0.3, 0, true}, {0.3, 3, false}}) {
    TestWorld battle;
    battle.soldier().setPro(PRO_HP, life * battle.soldier().getOriPro(PRO_HP));
    world().loot.m_nBattleBulletDropRate += 10 * boxes;
    const Actor& prop = battle.spawn(dummyCrate, away);
    // A medikit is a matter of chance, so 80 tries make one all but certain where it is allowed. A
    // bullet box comes from each try.
    for (int i = 0; i < 80; ++i) world().loot.lootBuffProcess(prop);
    world().loot.createLootItem(prop);
    battle.frame();
    EXPECT_EQ(drops(BulletBox).size(), 80u);
    EXPECT_EQ(!drops(Medikit).empty(), some);
  }
}

TEST(Loot, InAnEliteStageTheFirstEliteCarriesAll) {
  TestWorld battle(
      {.mode = BT_MODE_ELITE, .battleData = yielding(list({row(1, 1, 1, 500), coins(100), gems(4)}))});
  kill(battle);
  EXPECT_EQ(worth(Coin), 0);
  for (int i = 0; i < 2; ++i) kill(battle, {.elite = true});
  // The 100 coins fall in three equal drops of 33, which loses one. The second elite adds nothing.
  EXPECT_EQ(worth(Coin), 99);
  EXPECT_EQ(drops(Chest).size(), 4u);
}

TEST(Loot, InTheEndlessModeAWavesLastItemIsKeptForAnElite) {
  TestWorld battle(
      {.mode = BT_MODE_TOWERDEFENSE,
       .battleData = table({{"TDLootItemData", list({list(), list({gems(3)})})}, {"nMultiple", 2}})});
  for (int i = 0; i < 40; ++i) kill(battle);
  EXPECT_EQ(world().statistics.m_nAllPick, 0) << "a wave without rows has no supplies either";
  // Waves count from one, so 2 picks the second list, which holds the gems. Sixty ordinary deaths
  // bring out two chests and no more.
  world().loot.m_nCurWave = 2;
  for (int i = 0; i < 60; ++i) kill(battle);
  EXPECT_EQ(drops(Chest).size(), 2u);
  EXPECT_FALSE(drops(BulletBox).empty());
  for (int i = 0; i < 2; ++i) kill(battle, {.elite = true});
  EXPECT_EQ(drops(Chest).size(), 4u);
}

TEST(Loot, BarrelsShareTheCoinsByTheirWeight) {
  Ref<Table> slots = list({-1}), data = yielding(list({coins(600)}));
  for (auto [id, count] : {std::pair{210, 10}, {211, 4}, {212, 2}, {213, 4}})
    for (int i = 0; i < count; ++i) slots->append(id);
  data->set("m_tCallEnemyData", list({list({table({{"tMonsterIdList", slots}})})}));
  data->set("tPailGold", list({3, 0}));
  TestWorld battle({.mode = BT_MODE_ROLL, .battleData = data});
  // The walker dies in the same way but is no barrel, so three drops are expected from four
  // deaths.
  for (int id : {210, 211, 212, walker}) {
    Actor& barrel = battle.spawn(dummyMonster, away);
    barrel.m_nNpcTemplateId = id;
    barrel.setState(ST_DEAD);
  }
  // The four deaths fall into one frame and are worked off one by one, so a single frame would not
  // do.
  battle.run(0.3);
  EXPECT_EQ(drops(Coin).size(), 3u);
  EXPECT_EQ(worth(Coin), 21);
}

TEST(Loot, AnOpponentInTheArenaLeavesHisHonour) {
  TestWorld battle({.mode = BT_MODE_ARENA, .battleData = table({{"nGainHonor", 5}})});
  Actor& opponent = battle.spawn(dummyMonster, away);
  // The camp marks him as the other player. His 5 honour lie in three drops that cannot be equal,
  // yet nothing is lost in the division.
  opponent.m_nCamp = CAMP_PVP_PLAYER;
  opponent.setState(ST_DEAD);
  battle.frame();
  EXPECT_EQ(drops(Honour).size(), 3u);
  EXPECT_EQ(worth(Honour), 5);
}
