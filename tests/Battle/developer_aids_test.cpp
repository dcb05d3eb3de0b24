// What the developers' switches add to a battle.
#include "Battle/World/DeveloperAids.h"

#include <gtest/gtest.h>

#include "Battle/World/BattleProfile.h"
#include "Battle/World/GameMap.h"
#include "ClientData/Tables/ServerTables.h"
#include "ClientData/Tables/TestGun.h"
#include "Global/Text/Text.h"
#include "platform/io/files.h"
#include "tests/support/world.h"

namespace {
// The layer must have been made by one of the aids already, since its children are asked for
// without a check.
const auto& marksOf(std::string_view layer) {
  return world().map.getRootContainer().getChildElement(layer)->getChildren();
}

TEST(DeveloperAids, MarkWallsAndTheLastPath) {
  // Both # and = count as walls, which makes two marks. Cells are 40 wide and marks sit in their
  // middle: column 1, row 1, counted from 0, gives {60, 60}.
  TestWorld battle({.plan = {"....", ".#=.", "...."}, .soldierAt = {20, 20}});
  DeveloperAids::markWalkGrid(world().map, true);
  ASSERT_EQ(marksOf("conDebugInfLayer").size(), 2u);
  EXPECT_EQ(marksOf("conDebugInfLayer")[0]->getPosition(), (Point{60, 60}));

  DeveloperAids::drawPath(world().map, std::vector<GridCell>{{1, 1}, {1, 2}, {1, 3}});
  // A new path replaces the old one, so one mark is left of four. Path cells are row and column
  // counted from 1: {3, 4} lies at x = 3 * 40 + 20 = 140 and y = 2 * 40 + 20 = 100.
  DeveloperAids::drawPath(world().map, std::vector<GridCell>{{3, 4}});
  ASSERT_EQ(marksOf("conDebugPath").size(), 1u);
  EXPECT_EQ(marksOf("conDebugPath")[0]->getPosition(), (Point{140, 100}));
}

TEST(DeveloperAids, TestMonstersStandOnTheMap) {
  TestWorld battle;
  DeveloperAids::createTestMonster();
  EXPECT_EQ(world().sprites.getActiveMonsterList().size(), 13u);
  EXPECT_EQ(battle.controller().m_nAllEnemyCount, 100);
}

TEST(DeveloperAids, TheTestGunHasHomingBulletsFromTheNextBattleOn) {
  {
    // The world has its own block because a running battle keeps its bullets; the change shows
    // after it is gone.
    TestWorld first;
    BattleUtil::initTempBulletData();
    EXPECT_EQ(BattleUtil::bullet(10001)->scpTable, "Bullet");
  }
  const BulletRow& bullet =
      *BattleUtil::bullet(BattleUtil::bulletGroup(BattleUtil::gunFeature(1)->groupId)->bulletId);
  EXPECT_EQ(bullet.scpTable, "TraceBullet");
  EXPECT_TRUE(bullet.isPenetrate);
}

TEST(BattleProfile, WritesALineForEachFrameOfARecording) {
  BattleProfile profile;
  // Nothing is being recorded yet, so this is dropped and there is no file to name.
  profile.addRecord(BattleProfile::totalUpt, 1);
  EXPECT_EQ(profile.stopRecord(), "");
  profile.startRecord();
  profile.addRecord(BattleProfile::spriteUpt, 0.001);
  // Times of one frame add up and are written in milliseconds: 0.001 and 0.0005 seconds give
  // 1.500.
  profile.addRecord(BattleProfile::spriteUpt, 0.0005);
  profile.calculateRecord(1);
  // Each call closes a frame, so the second has nothing in it and shows 0.000. The first and last
  // times, rounded, name the file.
  profile.calculateRecord(1.25009);
  ASSERT_EQ(profile.stopRecord(), "record_1_1.25.txt");

  const auto lines = Util::Split(*HXFileUtil::getFileContent("record_1_1.25.txt"), "\n");
  ASSERT_EQ(lines.size(), 4u);
  const auto titles = Util::Split(lines[0], "\t"), first = Util::Split(lines[1], "\t");
  ASSERT_EQ(titles.size(), 31u);
  ASSERT_EQ(first.size(), 31u);
  EXPECT_EQ(titles[BattleProfile::bultGrpFire1], "bultGrpFire1");
  EXPECT_EQ(first[0] + " " + first[1] + " " + first[29], "0.000 1.500 1.000");
  EXPECT_EQ(Util::Split(lines[2], "\t")[1], "0.000");
}
}  // namespace
