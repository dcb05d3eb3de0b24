/*
 * Hands made-up server replies to the stores of two game modes and reads back the player records
 * they fill. The replies carry parallel lists, which the stores turn into one entry for each stage
 * or reward. Both tests log in first, so that there is a player whose records can be filled.
 */
#include <gtest/gtest.h>

#include "Protocol/Stages/BioStart.h"
#include "Protocol/Stages/EliteStart.h"
#include "tests/support/player.h"

namespace {
using namespace ProtocolDefine;

TEST(EliteRecord, DropsAreDealtOutToTheirStages) {
  logIn();
  EliteStart::storeList(*serverRecord(POINTS_GetEliteListOk, {{"nRaidsVolume", 4},
                                                              {"vnEliteId", list({7, 8, 9})},
                                                              {"vnEliteNeedLevel", list({10, 20, 30})},
                                                              {"vnSuggestCombat", list({500})},
                                                              {"vnEliteRewardCount", list({2, 0, 3})},
                                                              {"vnItemId", list({1, 2, 3, 4, 5})}}));
  const Value elites = playerRecord("PlayerElite").get("EliteaList");
  // The list of suggested combat values has one entry for three stages, so the second stage shows
  // what a missing entry becomes: 99999.
  EXPECT_EQ(shown(Record::from(elites[2]), {"BossId", "BossLevel", "BossLimitLevel", "SuggestCombat"}),
            "BossId=8 BossLevel=20 BossLimitLevel=20 SuggestCombat=99999");
  // The counts 2, 0, 3 cut up the five items: the first stage gets 1 and 2, the second gets nil
  // and not an empty table, the third starts at item 3.
  EXPECT_TRUE(elites[2]["m_tDropItemList"].isNil());
  EXPECT_EQ(elites[3]["m_tDropItemList"][1]["m_nItemId"], 3);
  EXPECT_EQ(playerRecord("PlayerInfoBaseExtend").get("RaidsVolume"), 4);
}

TEST(BioBaseRecord, StagesAndRewardsAlternateAndANewBoardHasNoGuns) {
  logIn();
  BioStart::storeGuns(*serverRecord(POINTS_GetChangeGunListOk, {{"vnItemId", list({9001})}}));
  // Without a gun here the last check would pass without proving anything.
  ASSERT_TRUE(BioStart::fullestGun());
  BioStart::storeBoard(*serverRecord(POINTS_GetBiochemistryListOk, {{"sItemIcon", "gun"},
                                                                    {"nItemCurrNum", 3},
                                                                    {"nItemNeedNum", 20},
                                                                    {"vnPointsId", list({51, 52})},
                                                                    {"vsPointsIcon", list({"a", "b"})},
                                                                    {"vnPointsRewardType", list({1, 2})}}));
  const Record& base = playerRecord("PlayerBioBase");
  const Value board = base.get("BioMonsterList");
  // Each point fills two places, the stage and then its reward, and Index is one less than the
  // place. The reward of point 51 has type 1 and no icon; that of point 52 has type 2 and shows
  // the item's icon.
  EXPECT_TRUE(board[2]["m_sIco"].isNil());
  EXPECT_EQ(shown(Record::from(board[3]), {"Index", "Type", "PointsId", "Ico"}),
            "Index=2 Type=0 PointsId=52 Ico=b");
  EXPECT_EQ(shown(Record::from(board[4]), {"Index", "Type", "Ico"}), "Index=3 Type=2 Ico=gun");
  EXPECT_EQ(base.get("CurCollectProcess"), "3/20");
  EXPECT_FALSE(BioStart::fullestGun());
}
}  // namespace
