/*
 * Checks the forging replies and the rules for upgrading equipment. The first tests parse replies
 * about inlays and gems directly, without the dispatcher, and look at the two player records they
 * fill, PlayerInlayList and PlayerGemsList. The others call EquipProcess with small hand-made
 * tables, for the lines that describe attributes and for the decision whether gold and materials
 * suffice.
 */
#include <gtest/gtest.h>

#include "Global/Text/LangMgr.h"
#include "Global/View/Tips.h"
#include "Protocol/Player/EquipProcess.h"
#include "Protocol/Player/ProtocolProcessorSMITHY.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "core/registry.h"
#include "tests/support/player.h"

namespace {
using namespace ProtocolDefine;

void takeInlays(Fields fields) {
  ProtocolProcessorSMITHY::parse_SMITHY_GetInlayListOk(*serverRecord(SMITHY_GetInlayListOk, fields));
}

TEST(Smithy, HolesAreDealtOutToTheirSlots) {
  logIn();
  // The holes come as one flat run, and vnEmbedGemCount says how many belong to each type. Type 0,
  // the helmet, takes entries 1 and 2; type 9 uses up entry 3; type 3, the belt, takes none; type
  // 6, the gun, asks for two billion and gets entry 4, the last there is. Several lists are
  // shorter than the run on purpose.
  takeInlays({{"nMaxGemLevel", 9},
              {"vnBoeyType", list({0, 9, 3, 6})},
              {"vnBoeyOpenLevel", list({10, 11, 12, 13})},
              {"vnEmbedGemCount", list({2, 1, 0, 2'000'000'000})},
              {"vnEmbedGemType", list({1, 2, 3, 4})},
              {"vsEmbedGemName", list({"a", "b", "c", "d"})},
              {"vnEmbedGemQuality", list({1, 1, 1, 1})},
              {"vsEmbedGemAcquireScript", list({"shop^go^2"})},
              {"vnEmbedItemId", list({-1, 22, 33, 44})},
              {"vsEmbedItemName", list({"", "ruby", "x"})},
              {"vnEmbedItemQuality", list({-1, 3, 3, 3})},
              {"vnHp", list({-1, 5, 6, 7})}});
  const Record& inlays = playerRecord("PlayerInlayList");
  auto hole = [&](const char* slot, int place) {
    return shown(Record::from(inlays.get(slot)[place]), {"DataIndex", "ItemId", "ItemName", "ItemQuality"});
  };
  // An item id of -1 is a hole without a gem, which shows the name and quality of its gem type,
  // "a" and 1. The gun's hole has item 44 but no item name in the list, so it takes the name "d"
  // and keeps the item's quality 3.
  EXPECT_EQ(hole("InlayHelmet", 1), "DataIndex=1 ItemId=-1 ItemName=a ItemQuality=1");
  EXPECT_EQ(hole("InlayHelmet", 2), "DataIndex=2 ItemId=22 ItemName=ruby ItemQuality=3");
  EXPECT_EQ(hole("InlayGun", 1), "DataIndex=1 ItemId=44 ItemName=d ItemQuality=3");
  EXPECT_EQ(hole("InlayGun", 2), "no record");
  EXPECT_EQ(inlays.get("InlayGun")[1]["m_tItemBuff"]["m_tAttrbuteBuff"]["m_nHp"], 7);
  EXPECT_EQ(inlays.get("InlayHelmet")[1]["m_tGetGuild"][1]["m_sGuideScript"], "go");
  // The belt has no holes but still keeps its opening level 12. Slots the reply does not mention
  // have neither.
  EXPECT_EQ(shown(&inlays, {"InlayBeltOpenLevel", "InlayBelt", "InlayBootsOpenLevel", "GemstoneList"}),
            "InlayBeltOpenLevel=12 InlayBelt=nil InlayBootsOpenLevel=nil GemstoneList=nil");
  EXPECT_EQ(GlobalData.m_tSysSetUp->get("nItemGemstoneMaxLevel"), 9);
}

TEST(Smithy, EachListReplacesOnlyItself) {
  logIn();
  ProtocolProcessorSMITHY::parse_SMITHY_GetGemsListOk(*serverRecord(SMITHY_GetGemsListOk));
  EXPECT_TRUE(findPlayerRecord("PlayerGemsList"));
  takeInlays({{"vnBoeyType", list({0})}, {"vnBoeyOpenLevel", list({10})}});
  // Both recipes start from item 5, and the later one replaces the earlier: its index is 2. The
  // needed number -1 is stored as it came.
  ProtocolProcessorSMITHY::parse_SMITHY_GetGemsListOk(*serverRecord(
      SMITHY_GetGemsListOk,
      {{"vnItemId", list({5, 5})}, {"vnTargetItemId", list({6, 7})}, {"vnTargetNeedNumber", list({3, -1})}}));
  EXPECT_EQ(playerRecord("PlayerInlayList").get("InlayHelmetOpenLevel"), 10);
  // An empty reply clears the inlays of the one before, while the gems, kept in their own record,
  // are still there for the checks below.
  takeInlays({});
  EXPECT_TRUE(playerRecord("PlayerInlayList").get("InlayHelmetOpenLevel").isNil());
  const Value gem = playerRecord("PlayerGemsList").get("GemstoneComposeList")[5];
  EXPECT_EQ(gem["m_nDataIndex"], 2);
  EXPECT_EQ(gem["m_tNextGemstoneInfo"]["m_nItemCountHope"], -1);
}

TEST(EquipProcess, ListsTheAttributesThatAreThere) {
  std::vector<std::string> lines;
  // An attribute of -1 counts as absent, whereas 0 is listed. The order is fixed by the function
  // and not by the table, so life comes before damage, and each attribute adds two entries, the
  // text and a break.
  EquipProcess::getAttrListDesc(lines, "1,2,3",
                                *table({{"m_nAmplifyDamage", 5}, {"m_nAttack", -1}, {"m_nHp", 0}}), "+");
  EXPECT_EQ(lines, (std::vector<std::string>{R"(<T C="1,2,3" S="22" P="1">+生命:0</T>)", "<BR>5</BR>",
                                             R"(<T C="1,2,3" S="22" P="1">+伤害加成:5%</T>)", "<BR>5</BR>"}));
}

TEST(EquipProcess, SaysWhatIsMissingOnlyToWhoAsksForTheUpgrade) {
  logIn();  // with 400 gold
  int boxes = 0;
  Tips::screen().openBox = [&](auto&&...) { ++boxes; };
  auto item = [](int gold, int id, int count) {
    auto needs = list({table({{"m_nItemId", id}, {"m_nItemCountHope", count}})});
    return table({{"m_tItemGoldPlatingInfo", table({{"m_nSpandGold", gold}, {"m_tMaterialList", needs}})}});
  };
  const auto stuff = table({{7, table({{"m_nItemCount", 3}})}});
  const struct {
    int gold, id, count;
    bool isQuiet, passes;
    // There are 400 gold and three of item 7. Exactly enough passes. In quiet mode missing gold is
    // overlooked, so 401 passes, but missing material still fails, without a box. When not quiet,
    // each failure opens one box.
    int boxes;
  } cases[] = {{400, 7, 3, false, true, 0},  {401, 7, 3, true, true, 0},   {401, 7, 3, false, false, 1},
               {400, 7, 4, false, false, 1}, {400, 8, 1, false, false, 1}, {400, 7, 4, true, false, 0}};
  for (const auto& one : cases) {
    EXPECT_EQ(EquipProcess::_judgeGild(*item(one.gold, one.id, one.count), *stuff, one.isQuiet), one.passes);
    EXPECT_EQ(boxes, one.boxes);
    boxes = 0;
  }
  // The item has gilding data and nothing for these two upgrades, so both refuse it and open no
  // box.
  EXPECT_FALSE(EquipProcess::_judgeUpRank(*item(0, 7, 1), *stuff));
  EXPECT_FALSE(EquipProcess::_judgeAdvanced(*item(0, 7, 1), *stuff));
  EXPECT_EQ(boxes, 0);
}
}  // namespace
