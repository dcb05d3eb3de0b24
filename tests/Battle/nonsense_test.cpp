// What random battles with nonsense in their data have found.
#include <gtest/gtest.h>

#include "Battle/Monsters/CommonEnemy.h"
#include "tests/support/bullets.h"

namespace {
TEST(Nonsense, BulletsThatSplitIntoThemselvesDieOut) {
  ShootingRange range;
  auto& fan = const_cast<BulletGroupRow&>(*BattleUtil::bulletGroup(2));
  // Splitting leads back to the same group, so without an end to the chain the list of bullets
  // would never empty within the time given.
  fan.splitId = fan.id;
  range.row.shootRange = 50;
  range.fire({900, 600}, 0, CAMP_ROLE, fan.id);
  EXPECT_TRUE(range.runUntil([&] { return range.bullets().empty(); }, 3));
}

TEST(Nonsense, ASecondSoldierIsNotMade) {
  TestWorld battle({.onError = [](const std::string&) {}});
  const Actor* soldier = world().role;
  // Both ids stand for soldiers. A refused one must come back empty and may replace neither the
  // role nor fill pvpRole, nor end the battle.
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
  // The bound on sprites and the full count belong together: one drop has to stand for many items.
  EXPECT_LT(world().sprites.getAllSpriteList().size(), 200u);
  EXPECT_EQ(battle.controller().m_tPickUpItem[5], 1'000'000);
}
}  // namespace
