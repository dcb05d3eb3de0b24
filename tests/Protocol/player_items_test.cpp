/*
 * Checks how the parallel lists of a server message become item tables, where one place in each
 * list describes one item. Gems and body slots differ: their counts cut one shared run into
 * pieces. Most tests call formatItemList and read the tables directly or through records; its
 * result also feeds sortIntoPack. The last tests judge finished items by type and quality and
 * convert them to the pop-up's form and back.
 */
#include "Protocol/Player/PlayerItems.h"

#include <gtest/gtest.h>

#include "ClientData/Tables/ServerTables.h"
#include "Global/State/GlobalDefine.h"
#include "platform/io/json.h"
#include "tests/support/player.h"

namespace {

namespace Type = GlobalDefine::ItemType;
namespace Quality = GlobalDefine::QulityType;
using PlayerProcess::formatItemList;

// A type and an index are enough here, because the item tests read only the gun's index from the
// code.
constexpr const char* gunCode = R"([{"dressedType":7,"gun_index":"5"}])";

Ref<Table> counts(std::initializer_list<int> numbers) { return listOf(std::vector<int>(numbers)); }

/// What the items have under that name, as one text.
std::string each(const Ref<Table>& items, const char* member) {
  // A missing member shows as nil, so gaps stay visible. The space is added only once the text has
  // content: an empty last value leaves a trailing space, while an empty first one leaves nothing.
  std::string text;
  for (const Value& item : items->items()) text += (text.empty() ? "" : " ") + item[member].toText();
  return text;
}

}  // namespace

TEST(PlayerItems, ABagItemHasAllItsMembers) {
  // Each number is different, so a value that lands in the wrong member shows up in the
  // comparison.
  Ref<Table> items = formatItemList(
      *serverRecord(ProtocolDefine::PLAYER_GetPackListOk, {{"vnPlayerItemId", counts({1})},
                                                           {"vnItemId", counts({2})},
                                                           {"vsItemName", list({"name"})},
                                                           {"vsItemIcon", list({"icon"})},
                                                           {"vnItemType", counts({9})},
                                                           {"vnItemSubType", counts({3})},
                                                           {"vnItemQuality", counts({4})},
                                                           {"vnItemRank", counts({5})},
                                                           {"vnItemCurrLevel", counts({6})},
                                                           {"vnItemMaxLevel", counts({7})},
                                                           {"vnItemComposeCount", counts({8})},
                                                           {"vnCombat", counts({10})},
                                                           {"vnDays", counts({11})},
                                                           {"vnCount", counts({12})},
                                                           {"vnMaxRank", counts({13})},
                                                           {"vbIsUpQuality", list({true})},
                                                           {"vbIsGilding", list({false})},
                                                           {"vbIsAdvanced", list({true})},
                                                           {"vnUseLevel", counts({14})},
                                                           {"vsAnimationIndexCode", list({gunCode})},
                                                           {"vnSuitId", counts({15})}}));
  Ref<Record> item = Record::create("PlayerPackItem", &items->get(1).table());
  // Some members are named differently from their lists: vnItemComposeCount becomes ItemCountHope,
  // vbIsGilding becomes IsGoldPlating and vnUseLevel becomes ItemNeedLevel. DataIndex is the place
  // in the list, counted from 1, and Gun_index is read out of the animation code.
  EXPECT_EQ(
      shown(item.get(),
            {"DataIndex",   "ItemIndexId",   "ItemId",    "ItemName",     "ItemIcon",      "ItemType",
             "ItemSubType", "ItemQuality",   "ItemRank",  "ItemCurLevel", "ItemMaxLevel",  "ItemCountHope",
             "ItemCombat",  "ItemDays",      "ItemCount", "ItemRankMax",  "IsUpQuality",   "IsGoldPlating",
             "IsAdvanced",  "ItemNeedLevel", "SuitId",    "Gun_index",    "ItemBuffString"}),
      "DataIndex=1 ItemIndexId=1 ItemId=2 ItemName=name ItemIcon=icon ItemType=9 ItemSubType=3 ItemQuality=4 "
      "ItemRank=5 ItemCurLevel=6 ItemMaxLevel=7 ItemCountHope=8 ItemCombat=10 ItemDays=11 ItemCount=12 "
      "ItemRankMax=13 IsUpQuality=true IsGoldPlating=false IsAdvanced=true ItemNeedLevel=14 SuitId=15 "
      "Gun_index=5 ItemBuffString=nil");
  EXPECT_EQ(item->get("AnimationIndexCode"), gunCode);
}

TEST(PlayerItems, NamesAreTriedInOrderForEachItem) {
  // vnItemId sets the number of items, so the five equipment ids don't make five items.
  Ref<Table> items = formatItemList(*table({{"vnItemId", counts({1, 2, 3})},
                                            {"vnEquipmentId", counts({5, 5, 5, 5, 5})},
                                            {"vnCount", counts({0})},
                                            {"vnItemNum", counts({8, 9})},
                                            {"vbIsStronger", list({false, true})}}));
  EXPECT_EQ(each(items, "m_nItemId"), "1 2 3");
  // Each item looks for its own count. The first finds 0 in vnCount, and zero is a valid count.
  // The second is past the end of that list and takes the 9 from vnItemNum. The third is in
  // neither and gets the default 1.
  EXPECT_EQ(each(items, "m_nItemCount"), "0 9 1");
  // Not every member has a default: past the end of its list this one stays nil.
  EXPECT_EQ(each(items, "m_bIsStronger"), "false true nil");
  // Without a list of ids there are no items, whatever the other lists hold.
  EXPECT_TRUE(formatItemList(*table({{"vnCount", counts({1})}}))->empty());
}

TEST(PlayerItems, AttributesAndEffectsBecomeTheItemsBuff) {
  // An effect's star is compared with the item's rank: ranks 3 and 2 against a required 3 give
  // true for the first item and false for the second.
  Ref<Table> items = formatItemList(*table({{"vnItemId", counts({1, 2})},
                                            {"vnItemRank", counts({3, 2})},
                                            {"vnAddAttack", counts({10, 20})},
                                            {"vnEquipmentSkillCool", counts({7, 8})},
                                            {"vsBaseEffectRemark", list({"", "random"})},
                                            {"vsHideEffectRemark", list({"hidden", "hidden"})},
                                            {"vnHideEffectStar", counts({3, 3})}}));
  auto buff = [&](int i) { return Record::create("ItemBuff", &items->get(i)["m_tItemBuff"].table()); };
  EXPECT_EQ(shown(buff(2)->child("AttrbuteBuff"), {"Attack", "SkillCoolDown", "Hp"}),
            "Attack=20 SkillCoolDown=8 Hp=nil");
  auto effect = [&](int i, int place) {
    return shown(Record::from(buff(i)->get("SpecilBuffList")[place]),
                 {"BuffType", "BuffDesc", "NeedCount", "BuffStatus"});
  };
  // The first item's base effect is empty and takes no place, so the hidden effect moves up to
  // place 1. BuffType, not the place, tells the two kinds apart.
  EXPECT_EQ(effect(1, 1), "BuffType=2 BuffDesc=hidden NeedCount=3 BuffStatus=true");
  // A base effect has no condition, so NeedCount and BuffStatus are nil, not zero and false.
  EXPECT_EQ(effect(2, 1), "BuffType=1 BuffDesc=random NeedCount=nil BuffStatus=nil");
  EXPECT_EQ(effect(2, 2), "BuffType=2 BuffDesc=hidden NeedCount=3 BuffStatus=false");
}

TEST(PlayerItems, GemsLieInOneRun) {
  // Each count takes that many ids from where the previous item stopped. The items take 11 and 12,
  // nothing, 13 to 17, nothing, and 18. A negative count must not move the start backwards, and
  // the huge last count has to end with the ids instead of overflowing when added to the start.
  Ref<Table> items = formatItemList(*table({{"vnItemId", counts({1, 2, 3, 4, 5})},
                                            {"vnEmbedCount", counts({2, 0, 5, -1, 2'147'483'647})},
                                            {"vnEmbedItemIds", counts({11, 12, 13, 14, 15, 16, 17, 18})},
                                            {"vnEmbedAddAttack", counts({1, 2, 3})}}));
  auto gems = [&](int i) {
    const Value& list = items->get(i)["m_tGemstoneList"];
    // An item without gems has no list at all, which "none" keeps apart from an empty one.
    return list.isNil() ? "none" : each(&list.table(), "m_nItemId");
  };
  EXPECT_EQ(gems(1), "11 12");
  EXPECT_EQ(gems(2), "none");
  EXPECT_EQ(gems(3), "13 14 15 16 17");
  EXPECT_EQ(gems(4), "none");
  EXPECT_EQ(gems(5), "18");
  EXPECT_EQ(items->get(3)["m_tHoleFour"]["m_nItemId"], Value(16));
  // Attributes use the same running place as the ids: the first gem of item 3 is the third of the
  // run, so its attack is 3.
  EXPECT_EQ(items->get(3)["m_tHoleOne"]["m_tItemBuff"]["m_tAttrbuteBuff"]["m_nAttack"], Value(3));
}

TEST(PlayerItems, BodySlotsWithGemsAreKeyedByTheirCode) {
  // The key is the body type, which may be 0, and not the place in the list. Type 1 has no gems
  // and gets no entry, so two slots remain. Type 6 starts after the two gems of type 0 and
  // therefore gets the third name, c.
  Ref<Table> slots = PlayerProcess::formatBodyList(*serverRecord(
      ProtocolDefine::PLAYER_GetPlayerInfoOk, {{"vnBodyType", counts({0, 1, 6})},
                                               {"vnBodyEmbedCount", counts({2, 0, 1})},
                                               {"vnBodyEmbedItemIds", counts({11, 12, 13})},
                                               {"vsBodyEmbedItemNames", list({"a", "b", "c"})}}));
  EXPECT_EQ(slots->count(), 2);
  EXPECT_EQ(each(&slots->get(0).table(), "m_nItemId"), "11 12");
  EXPECT_EQ(each(&slots->get(6).table(), "m_sItemName"), "c");
}

TEST(PlayerItems, UsedBulletsAreMissingInTheGun) {
  // This has to be loaded before the items are formatted, because ammunitionNum2 is the full count
  // from which the used bullets are subtracted.
  BattleUtil::updateGunFeatures(parseJson(R"([{"id": 5, "ammunitionNum2": 100}])"), "t");
  const char* unknownGun = R"([{"dressedType":7,"gun_index":"6"}])";
  Ref<Table> items =
      formatItemList(*table({{"vnItemId", counts({1, 2, 3, 4, 5})},
                             {"vsAnimationIndexCode", list({gunCode, gunCode, unknownGun, "-1", ""})},
                             {"vnBulletCount", counts({30, 130, 1, 1, 1})}}));
  // 100 less 30 leaves 70, and 130 used bullets stop at 0 instead of going negative. Gun 6 has no
  // row, so its bullets are unknown and stay nil, although its index is still read from the code.
  EXPECT_EQ(each(items, "m_nCurBullet"), "70 0 nil nil nil");
  EXPECT_EQ(each(items, "m_nGun_index"), "5 5 6 nil nil");
  // A code of "-1" names no gun but is kept as text, while an empty code leaves the member nil.
  EXPECT_EQ(items->get(4)["m_sAnimationIndexCode"], "-1");
  EXPECT_TRUE(items->get(5)["m_sAnimationIndexCode"].isNil());
}

TEST(PlayerItems, AMessageWithOneItemHasPlainFields) {
  // The names lose the v of the lists: nItemId instead of vnItemId, with one value instead of a
  // list.
  Ref<Table> item = PlayerProcess::formatItemOne(*serverRecord(
      ProtocolDefine::PLAYER_GetPlayerItemOk, {{"nPlayerItemId", 1}, {"nItemId", 2}, {"nCount", 3}}));
  EXPECT_EQ(shown(Record::create("ItemBase", item).get(), {"ItemIndexId", "ItemId", "ItemCount"}),
            "ItemIndexId=1 ItemId=2 ItemCount=3");
  EXPECT_TRUE(item->get("m_tItemBuff")["m_tSpecilBuffList"].isNil());
  // Here the attack is called nAttack, without the Add of vnAddAttack in the lists, and the
  // missing count becomes 1.
  item = PlayerProcess::formatItemOne(*table({{"nItemId", 2}, {"sBaseEffectRemark", "x"}, {"nAttack", 5}}));
  EXPECT_EQ(item->get("m_nItemCount"), Value(1));
  EXPECT_EQ(item->get("m_tItemBuff")["m_tSpecilBuffList"][1]["m_sBuffDesc"], "x");
  EXPECT_EQ(item->get("m_tItemBuff")["m_tAttrbuteBuff"]["m_nAttack"], Value(5));
}

TEST(PlayerItems, TheBagHasFourTabs) {
  // Five types are sent for six items, so the last one has no type and goes to the other tab.
  // Vehicles share a tab with dresses.
  Ref<Table> pack = PlayerProcess::sortIntoPack(*formatItemList(*table(
      {{"vnItemId", counts({1, 2, 3, 4, 5, 6})},
       {"vnItemType", counts({Type::GUN, Type::EQUIPMENT, Type::GUN, Type::VEHICLE, Type::DRESSED})}})));
  // The items keep the DataIndex of the whole list. It isn't counted anew in each tab, so the arms
  // show 1 and 3.
  auto tab = [&](const char* name) { return each(&pack->get(name).table(), "m_nDataIndex"); };
  EXPECT_EQ(tab("m_tArmPacklist"), "1 3");
  EXPECT_EQ(tab("m_tEquipmentPacklist"), "2");
  EXPECT_EQ(tab("m_tDressedPacklist"), "4 5");
  EXPECT_EQ(tab("m_tOtherPacklist"), "6");
}

TEST(PlayerItems, WaysToGetAnItem) {
  // $ separates the ways, and ^ the name, script and type within one. The closing $ adds a third
  // way with an empty name, which is kept; hence the trailing space in the expected names.
  const Ref<Table> ways = PlayerProcess::getGuildInfo("shop^open:1^2$map$");
  EXPECT_EQ(each(ways, "m_sDirectName"), "shop map ");
  EXPECT_EQ(each(ways, "m_sGuideScript"), "open:1 nil nil");
  EXPECT_EQ(each(ways, "m_nDirectType"), "2 nil nil");
}

TEST(PlayerItems, RareItemsAreCelebrated) {
  using PlayerProcess::RareItem;
  // The type is looked at as well as the quality: a green gun already counts, equipment counts
  // from orange but not at purple, and an orange dress doesn't. Legendary4 gives nothing although
  // Legendary3 does, so the check is not simply "this quality or higher". Empty braces mean no
  // celebration.
  struct {
    int type, quality;
    std::optional<RareItem> expected;
  } cases[] = {{Type::GUN, Quality::GREEN, RareItem::Gun},
               {Type::EQUIPMENT, Quality::PURPLE, {}},
               {Type::EQUIPMENT, Quality::ORANGE, RareItem::Orange},
               {Type::EQUIPMENT, Quality::RED, RareItem::Red},
               {Type::EQUIPMENT, Quality::Legendary3, RareItem::Legendary},
               {Type::EQUIPMENT, Quality::Legendary4, {}},
               {Type::DRESSED, Quality::ORANGE, {}}};
  for (const auto& c : cases)
    EXPECT_EQ(PlayerProcess::chkIsNeedShow(*table({{"m_nItemType", c.type}, {"m_nItemQuality", c.quality}})),
              c.expected);
}

TEST(PlayerItems, ThePopUpGetsHolesOnlyWhereTheFirstIsEnabled) {
  for (const bool isEnabled : {false, true}) {
    // The hole's table is present in both rounds, so only the enable flag can decide whether it is
    // passed on.
    const auto gun =
        table({{"m_nItemType", Type::GUN}, {"m_bHoleOneEnable", isEnabled}, {"m_tHoleOne", table()}});
    EXPECT_EQ(PlayerProcess::unFormatData(gun)->has("tHoleOne"), isEnabled);
  }
}

TEST(PlayerItems, ThePopUpHasAFormOfItsOwn) {
  Ref<Record> item =
      Record::create("PlayerEquipmentPart", table({{"m_nItemId", 5},
                                                   {"m_nItemType", Type::EQUIPMENT},
                                                   {"m_sItemIcon", "i"},
                                                   {"m_tGemstoneList", list({table({{"m_nItemId", 9}})})}}));
  Ref<Table> plain = PlayerProcess::unFormatData(item);
  EXPECT_EQ(plain->get("nItemId"), Value(5));
  // The item has no combat value, and the pop-up's form gives 0 for it instead of nil.
  EXPECT_EQ(plain->get("nItemCombat"), Value(0));
  // Gems are left out by default and come along only for the PACKEQUIPMENT kind of pop-up.
  EXPECT_TRUE(plain->get("tGemstoneList").isNil());
  EXPECT_FALSE(PlayerProcess::unFormatData(item, GlobalDefine::EquipmentPopupType::PACKEQUIPMENT)
                   ->get("tGemstoneList")
                   .isNil());
  // A table already in the pop-up's form is returned itself, not as a copy, so converting twice
  // does no harm, but changing the result also changes the argument.
  EXPECT_EQ(PlayerProcess::unFormatData(plain).get(), plain.get());
  // formatData goes the other way and restores the member names that records read.
  EXPECT_EQ(shown(Record::from(PlayerProcess::formatData(plain).get()), {"ItemId", "ItemIcon"}),
            "ItemId=5 ItemIcon=i");
  // Rewards are plain item records, which know no gem holes.
  EXPECT_EQ(PlayerProcess::unFormatData(Record::create("ItemBase", table({{"m_nItemType", Type::GUN}})))
                ->get("nItemType"),
            Value(Type::GUN));
}
