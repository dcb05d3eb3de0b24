// What random battles with nonsense in their data have found.
#include <gtest/gtest.h>

#include "Battle/Loot/BattleLoot.h"
#include "Battle/Monsters/CommonEnemy.h"
#include "Global/State/BattleMode.h"
#include "Global/State/GlobalDefine.h"
#include "tests/support/bullets.h"

namespace {
// The group names itself as what its bullets split into, so the range empties only if the chain of
// splits ends by itself. The short range brings each split on quickly.
TEST(Nonsense, BulletsThatSplitIntoThemselvesDieOut) {
  ShootingRange range;
  auto& fan = const_cast<BulletGroupRow&>(*BattleUtil::bulletGroup(2));
  fan.splitId = fan.id;
  range.row.shootRange = 50;
  range.fire({900, 600}, 0, CAMP_ROLE, fan.id);
  EXPECT_TRUE(range.runUntil([&] { return range.bullets().empty(); }, 3));
}

TEST(Nonsense, ASecondSoldierIsNotMade) {
  // The handler swallows what the refused creations report, so the test can go on to check that
  // the world's role is untouched.
  TestWorld battle({.onError = [](const std::string&) {}});
  const Actor* soldier = world().role;
  for (int soldiers : {1, 3}) EXPECT_FALSE(world().sprites.create<CommonEnemy>(soldiers));
  battle.run(0.1);
  EXPECT_EQ(world().role, soldier);
  EXPECT_FALSE(world().pvpRole);
  EXPECT_FALSE(world().isBattleEnd());
}

TEST(Nonsense, AMillionChestsComeAsFewAndCountWhole) {
  const auto loot = list({table({{"itemId", 5}, {"itemType", 4}, {"itemNum", 1'000'000}})});
  TestWorld battle({.mode = BT_MODE_ELITE, .battleData = table({{"tLootItemData", loot}})});
  Actor& elite = battle.spawn(dummyMonster, {900, 600});
  elite.m_bIsElite = true;
  elite.setState(ST_DEAD);
  battle.run(2);
  // The million may not become a million sprites. The few that are dropped have to carry the whole
  // number between them, which the pick-up count below confirms.
  EXPECT_LT(world().sprites.getAllSpriteList().size(), 200u);
  EXPECT_EQ(battle.controller().m_tPickUpItem[5], 1'000'000);
}

/// Each is discarded as it is made, and leaves loot of its own while the first is still being dropped.
TEST(Nonsense, DropsThatAreMonstersDoNoHarm) {
  constexpr int monster = 1001;
  const auto coins = table({{"itemId", 1},
                            {"itemType", GlobalDefine::ItemType::CURRENCY},
                            {"itemSubType", GlobalDefine::ItemSubType::THREE},
                            {"itemNum", 1000}});
  TestWorld battle({.enemyNum = 50, .battleData = table({{"tLootItemData", list({coins, coins, coins})}})});
  auto& drop = const_cast<NpcTemplate&>(*BattleUtil::npcTemplate(BattleLoot::TEMPLATE));
  // From here a drop is built from the monster's template, so it can die and leave loot itself.
  // The row belongs to a shared table, hence the old one is kept and put back after the run.
  const NpcTemplate kept = std::exchange(drop, *BattleUtil::npcTemplate(monster));
  battle.spawn<CommonEnemy>(monster, {900, 600}).setState(ST_DEAD);
  battle.run(1);
  drop = kept;
  // Out of 50, a count below 48 takes at least three deaths, more than the one monster spawned
  // here accounts for.
  EXPECT_LT(battle.controller().m_nAllEnemyCount, 48) << "no drop has left any of its own";
}

TEST(Nonsense, AMonsterOfAnotherCampIsNotTheLastOne) {
  TestWorld battle({.enemyNum = 1});
  auto& last = battle.spawn<CommonEnemy>(1001, {1500, 600});
  auto& stranger = battle.spawn<CommonEnemy>(1001, {900, 600});
  // Its death must not use up the single enemy the battle waits for, so the win comes with the
  // other's death, and just once.
  stranger.m_nCamp = CAMP_PET;
  stranger.setState(ST_DIE);
  battle.run(1);
  EXPECT_FALSE(world().isBattleEnd());
  last.setState(ST_DIE);
  battle.run(3);
  EXPECT_EQ(battle.plain().ends, std::vector<std::string>{"won"});
}

TEST(Nonsense, AMonsterMayFireWhatOnlySoldiersHave) {
  constexpr int blackHole = 10052, laser = 10053;
  ShootingRange range;
  ShotInf shot = ShootingRange::shot(CAMP_MONSTER);
  shot.tOwner = &range.target({900, 600});
  for (int kind : {blackHole, laser})
    world().bullets.createBullet(kind, shot)->launch({800, 600}, BattleUtil::PI);
  range.run(2);
  // Kinds that have not ended by themselves are told to end here, and still get time to leave the
  // list.
  world().bullets.killAll();
  EXPECT_TRUE(range.runUntil([&] { return range.bullets().empty(); }, 3));
}
}  // namespace
