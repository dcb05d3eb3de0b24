/*
 * Builds the names of battle files from the mode and padded numbers: scene 3 of chapter 12 in
 * tower defence gives "td03_12".
 */
#include "Global/Scene/SceneNames.h"

#include <gtest/gtest.h>

#include "Battle/BattleDefine.h"
#include "Global/State/BattleMode.h"

TEST(SceneNames, HaveTwoDigitsForSceneAndChapter) {
  EXPECT_EQ(BattleUtil::getBattleFileName(BT_MODE_NORMAL, 12), "scene12");
  EXPECT_EQ(BattleUtil::getBattleFileName(BT_MODE_NORMAL, 3), "scene03");
  EXPECT_EQ(BattleUtil::getBattleFileName(BT_MODE_TOWERDEFENSE, 3, 12), "td03_12");
  EXPECT_EQ(BattleUtil::getBattleFileName(BT_MODE_NEW, 1, 1), "new01_01");
}
