/*
 * Follows a login message into the player's tree of records, then takes up smaller conversions:
 * the guild flag, the text of carried guns and the gene map. Formatted tables are read by their
 * full member names, such as m_nItemId, and records made from them by the short ones, such as
 * ItemId. logIn also leaves its results in GlobalData, where the tests read the countdowns and
 * clear the player between rounds.
 */
#include <gtest/gtest.h>

#include "platform/device/clock.h"
#include "tests/support/player.h"

namespace {
// It is pasted into sTakingGuns below, so it must contain neither | nor #, which separate fields
// and guns there.
constexpr const char* gunCode =
    R"([{"dressedType":7,"dressedAni":"ani_ui_gun005","dressedPart":"gun","gun_index":"5"}])";

// Looks at the formatted table before any record is made from it. The value is returned by copy,
// so it doesn't depend on the table outliving the call.
Value baseMember(Fields fields, const char* member) {
  return PlayerProcess::formatPlayerInfo(*roleLogin(fields))->get("m_tPlayerInfoBase")[member];
}
}  // namespace

TEST(PlayerInfo, RoleLoginBecomesThePlayersTree) {
  // The fields of a carried gun are its index, five attributes, its code, its icon and its item
  // id.
  Record& player = logIn({{"vsAnimationIndexCode", list({gunCode})},
                          {"nConsortiaId", 9},
                          {"sTakingGuns", std::string("1|1,2,3,4,5|").append(gunCode).append("|icon|500")}});

  // HasConsortia follows from the guild id 9. IsFriend and PlayerGuildName stay nil, since the
  // login gives them no value.
  EXPECT_EQ(shown(player.child("PlayerInfoBase"),
                  {"PlayerId", "PlayerName", "PlayerLevel", "PlayerSex", "PlayerVipLevel", "PlayerTickets",
                   "PlayerGold", "PlayerTitleIcon", "PlayerCurrentExp", "PlayerNextExp", "PlayerCombat",
                   "PlayerMobility", "PlayerGeneStar", "PlayerCurBadgeIcon", "ConsortiaId", "HasConsortia",
                   "IsFriend", "PlayerGuildName"}),
            "PlayerId=7 PlayerName=Ann PlayerLevel=12 PlayerSex=1 PlayerVipLevel=2 PlayerTickets=30 "
            "PlayerGold=400 PlayerTitleIcon=title PlayerCurrentExp=50 PlayerNextExp=60 PlayerCombat=800 "
            "PlayerMobility=90 PlayerGeneStar=6 PlayerCurBadgeIcon=medal ConsortiaId=9 HasConsortia=true "
            "IsFriend=nil PlayerGuildName=nil");
  EXPECT_EQ(
      shown(getByQuick(&player, "PlayerAttributebase"), {"Attack", "Defense", "Hp", "Crit", "Accurate"}),
      "Attack=71 Defense=72 Hp=73 Crit=74 Accurate=75");
  EXPECT_EQ(shown(player.child("MapSectionData"), {"MapCurPoint", "MapCurSection", "PlayerLastSceneId"}),
            "MapCurPoint=3 MapCurSection=2 PlayerLastSceneId=12");
  EXPECT_EQ(shown(player.child("PlayerEquipment"), {"Gun", "Helmet", "Dressed"}),
            "Gun=nil Helmet=nil Dressed=nil");
  EXPECT_EQ(shown(player.child("PlayerDressed")->child("GunDressed"), {"DressAni", "Gun_index"}),
            "DressAni=ani_ui_gun005 Gun_index=5");

  const Record* gun = Record::from(player.get("ChgGunInfoList")[1]);
  EXPECT_EQ(shown(gun, {"DataIndex", "ItemId", "ItemIcon"}), "DataIndex=1 ItemId=500 ItemIcon=icon");
  EXPECT_EQ(gun->get("Animation_index_code"), gunCode);
  // The order in the text is attack, defense, crit, accurate, hp, so the 4 is Accurate and the 5
  // is Hp.
  EXPECT_EQ(shown(gun->child("AttributeGun"), {"Attack", "Defense", "Crit", "Accurate", "Hp"}),
            "Attack=1 Defense=2 Crit=3 Accurate=4 Hp=5");

  // Mobility is stored as a point in time, 100 seconds from now, while the two free counts are
  // stored as they are.
  EXPECT_EQ(GlobalData.m_tCountDown->get("nPlayerMobility"), Value(Clock::seconds() + 100));
  EXPECT_EQ(GlobalData.m_tCountDown->get("nWorldHornFreeCount"), Value(4));
  EXPECT_EQ(GlobalData.m_tCountDown->get("nWorldVoiceFreeCount"), Value(5));
}

TEST(PlayerInfo, WithoutASceneThePlayerStartsInTheFirst) {
  for (const char* none : {"", "0"}) {
    // Without this, the second round would start with the player of the first.
    GlobalData.m_tPlayerInfo = nullptr;
    EXPECT_EQ(logIn({{"sMapId", none}}).child("MapSectionData")->get("PlayerLastSceneId"), "1");
  }
}

TEST(PlayerInfo, ThatThereIsNoGuildIsNeverSaid) {
  // The member is nil, not false, so a comparison with false would not find players without a
  // guild.
  EXPECT_TRUE(baseMember({}, "m_bHasConsortia").isNil());
  EXPECT_EQ(baseMember({{"nConsortiaId", 4}}, "m_bHasConsortia"), Value(true));
}

TEST(PlayerInfo, CarriedGunsComeFromOneText) {
  // # separates guns and | their fields. Index 2 occurs twice and the later entry replaces the
  // earlier one entirely: the code is c, and the item id is nil rather than the 6 of before. The
  // pieces "|||" and "" have no index and are dropped, which leaves two guns.
  const Ref<Table> guns = PlayerProcess::formatPlayerChgGunInfo("1|1,x,3|a|i|5#2|1|b||6#2|1|c|#|||#");
  EXPECT_EQ(guns->count(), 2);
  // The x leaves only its own attribute nil; the 3 behind it still lands in Crit.
  EXPECT_TRUE(guns->get(1)["m_tAttributeGun"]["m_nDefense"].isNil());
  EXPECT_EQ(guns->get(1)["m_tAttributeGun"]["m_nCrit"], Value(3));
  EXPECT_EQ(guns->get(2)["m_sAnimation_index_code"], "c");
  EXPECT_EQ(guns->get(2)["m_sItemIcon"], "");
  EXPECT_TRUE(guns->get(2)["m_nItemId"].isNil());
  // An empty text gives an empty table, not null.
  EXPECT_TRUE(PlayerProcess::formatPlayerChgGunInfo("")->empty());
}

TEST(PlayerInfo, GeneMapIsANetOfNodes) {
  // Directions and next ids are paired by place: "2|5|9" with "12|17|18" leads from node 11 to 12
  // in direction 2 and to 17 in direction 5. Materials lie in one run for all nodes: node 11 takes
  // one, 501, and node 12 asks for nine but gets the two that are left, 502 and 503.
  Ref<Table> map =
      serverRecord(ProtocolDefine::PLAYER_GetGeneListOk, {{"nCurStar", 2},
                                                          {"nStartGeneId", 11},
                                                          {"sStartGeneCoordinate", "30_40"},
                                                          {"vsUnlockSkillName", list({"a", "b"})},
                                                          {"vsWorldIcon", list({"w1", "w2", "w3"})},
                                                          {"vnGeneId", list({11, 12})},
                                                          {"vnGeneIsEvolve", list({0, 1})},
                                                          {"vsGeneDirection", list({"2|5|9", ""})},
                                                          {"vsNextGeneId", list({"12|17|18", ""})},
                                                          {"vnGeneAdvancedCount", list({1, 9})},
                                                          {"vnGeneAdvancedId", list({501, 502, 503})},
                                                          {"vnGeneAdvancedNum", list({1, 2, 3})},
                                                          {"vnMaterialId", list({502})},
                                                          {"vnMaterialCount", list({8})}});
  Ref<Record> genes = Record::create("PlayerGenes", PlayerProcess::formatGeneData(*map));
  // The part is keyed by nCurStar. Its UnlockSkillName holds icons instead of names: two names are
  // sent, so the first two of the three icons are joined.
  const Record* part = Record::from(genes->get("GenesPartList")[2]);
  EXPECT_EQ(shown(part, {"GenesPartId", "UnlockSkillName"}), "GenesPartId=2 UnlockSkillName=w1|w2");
  // This refers into the tree held by genes, which has to stay alive while nodes is used.
  const Table& nodes = part->get("GenesNodeList").table();
  EXPECT_EQ(
      shown(Record::from(nodes[11]), {"NodePosX", "NodePosY", "NextNodeId2", "NextNodeId5", "IsEndGenes"}),
      "NodePosX=30 NodePosY=40 NextNodeId2=12 NextNodeId5=17 IsEndGenes=false");
  const Table& materials = Record::from(nodes[12])->get("MaterialList").table();
  ASSERT_EQ(materials.length(), 2);
  EXPECT_EQ(shown(Record::from(materials[2]), {"ItemIndexId", "ItemCountHope"}),
            "ItemIndexId=503 ItemCountHope=3");
  // This list is keyed by material id, not by place, and holds the count sent in vnMaterialCount.
  EXPECT_EQ(shown(Record::from(genes->get("MaterialList")[502]), {"ItemCount"}), "ItemCount=8");
}
