/*
 * Turns server messages about items into tables with uniform member names. Messages name the same
 * thing differently, so the Source tables list the possible fields; a Column binds one source to
 * one message, and Columns gathers several of them into a row. ItemReader joins members,
 * attributes, effects, gems and look of an item, and formatItemList and formatItemOne drive it.
 * Gems lie in one shared run, so owners must be read once each and in order. Further functions
 * sort items into the pack and convert between names with and without "m_".
 */
#include "Protocol/Player/PlayerItems.h"

#include <algorithm>
#include <array>
#include <span>
#include <vector>

#include "ClientData/Tables/ServerTables.h"
#include "Global/State/GlobalDefine.h"
#include "Global/Text/Text.h"
#include "Protocol/Player/PlayerDress.h"
#include "Records/Record.h"
#include "core/registry.h"

namespace {

/// Names under which messages carry one member of their items, the preferred one first.
struct Source {
  // Key under which the value goes into the result. It is empty for sources whose values are read
  // one by one in the code and not copied by Columns.
  const char* member;
  // Unused places are null, and Column skips them. The order matters: an earlier name wins
  // wherever its array has a value.
  std::array<const char*, 5> lists;         // arrays with an element for each item
  std::array<const char*, 2> singles = {};  // fields of messages with a single item
};

// A member whose fields are all absent from the message does not appear in the item, so different
// messages give items with different members.
constexpr Source itemSources[] = {
    {"m_nItemIndexId",
     {"vnPlayerItemId", "vnEquipmentPlayerItemId", "vnExchangeId", "vnRewardId"},
     {"nPlayerItemId"}},
    {"m_nItemId", {"vnItemId", "vnEquipmentId", "vnGemId", "vnMaterialId"}, {"nItemId"}},
    {"m_sItemName", {"vsItemName", "vsEquipmentName", "vsGemName", "vsMaterialName"}, {"sItemName"}},
    {"m_sItemIcon", {"vsItemIcon", "vsEquipmentIcon", "vsGemIcon", "vsMaterialIcon"}, {"sItemIcon"}},
    {"m_nItemType", {"vnItemType", "vnEquipmentType", "vnGemType", "vnMaterialType"}, {"nItemType"}},
    {"m_nItemSubType", {"vnItemSubType", "vnEquipmentSubType", "vnMaterialSubType"}, {"nItemSubType"}},
    {"m_nItemQuality",
     {"vnItemQuality", "vnItemQualityType", "vnEquipmentQuality", "vnGemQuality", "vnMaterialQuality"},
     {"nItemQuality"}},
    {"m_nItemRank", {"vnItemRank", "vnItemQualityRank", "vnEquipmentRank", "vnMaterialRank"}, {"nItemRank"}},
    {"m_nItemRankMax", {"vnMaxRank", "vnEquipmentMaxRank"}, {"nItemMaxRank", "nMaxRank"}},
    {"m_nItemCurLevel",
     {"vnItemCurrLevel", "vnEquipmentLevel", "vnGemLevel", "vnMaterialCurrLevel"},
     {"nItemCurrLevel"}},
    {"m_nItemMaxLevel", {"vnItemMaxLevel", "vnEquipmentMaxLevel", "vnMaterialMaxLevel"}, {"nItemMaxLevel"}},
    {"m_sItemDesc", {"vsItemDesc", "vsEquipmentDesc", "vsMaterialDesc"}, {"sItemDesc"}},
    {"m_nItemSalePrice",
     {"vnItemSalePrice", "vnEquipmentSalePrice", "vnMaterialSalePrice"},
     {"nItemSalePrice"}},
    {"m_sItemDecomposeTip", {"vsItemDecomposeTip"}, {"sItemDecomposeTip"}},
    {"m_nItemDays", {"vnDays", "vnEquipmentDays"}, {"nDays"}},
    {"m_nItemCount", {"vnCount", "vnItemNum", "vnEquipmentCount", "vnGemCount"}, {"nCount"}},
    {"m_nItemNeedLevel", {"vnUseLevel", "vnEquipmentUseLevel"}, {"nUseLevel"}},
    {"m_nItemCountHope",
     {"vnItemComposeCount", "vnGeneAdvancedNum", "vnJingYuan", "vnNeedGold"},
     {"nItemComposeCount"}},
    {"m_nItemTypeHope", {"vnNeedHonor"}},
    {"m_nGoldRatio", {"vnItemGoldRatio"}},
    {"m_nSpandGold", {}, {"nSpandGold"}},
    {"m_nItemCurExp", {"vnCurExp", "vnEquipmentCurExp"}, {"nCurExp"}},
    {"m_nItemNextExp", {"vnNeedExp", "vnEquipmentNeedExp"}, {"nNeedExp"}},
    {"m_nSwallowExp", {"vnSwallowExp"}, {"nSwallowExp"}},
    {"m_bIsUpQuality", {"vbIsUpQuality", "vbEquipmentIsUpQuality"}, {"bIsUpQuality"}},
    {"m_bIsGoldPlating", {"vbIsGilding", "vbEquipmentIsGilding"}, {"bIsGilding"}},
    {"m_bIsCanAdvanced", {"vbIsCanAdvanced"}, {"bIsCanAdvanced"}},
    {"m_bIsAdvanced", {"vbIsAdvanced", "vbEquipmentIsAdvanced"}, {"bIsAdvanced"}},
    {"m_nItemCombat", {"vnCombat", "vnItemCombat", "vnEquipmentCombat"}, {"nCombat"}},
    {"m_nSuitId", {"vnSuitId", "vnEquipmentSuitId"}, {"nSuitId"}},
    {"m_sItemBuffString", {"vsOtherInfo", "vsEquipmentOtherInfo"}, {"sOtherInfo"}},
    {"m_bIsStronger", {"vbIsStronger"}, {"bIsStronger"}}};

// Refers to m_nItemId by its place in the table. formatItemList counts the items with it, so an
// entry inserted before it would change what is counted.
constexpr const Source& itemId = itemSources[1];

// Kept apart from itemSources because these values go into a table of their own, m_tAttrbuteBuff,
// within the item's m_tItemBuff.
constexpr Source attributeSources[] = {
    {"m_nAttack",
     {"vnAttack", "vnAddAttack", "vnEquipmentAttack", "vnGemAttack", "vnItemAttack"},
     {"nAttack"}},
    {"m_nDefense",
     {"vnDefense", "vnAddDefense", "vnEquipmentDefense", "vnGemDefense", "vnItemDefense"},
     {"nDefense"}},
    {"m_nHp", {"vnHp", "vnAddHp", "vnEquipmentHp", "vnGemHp", "vnItemHp"}, {"nHp"}},
    {"m_nCrit", {"vnCrit", "vnAddCrit", "vnEquipmentCrit", "vnGemCrit", "vnItemCrit"}, {"nCrit"}},
    {"m_nAccurate",
     {"vnAccurate", "vnAddAccurate", "vnEquipmentAccurate", "vnGemAccurate", "vnItemAccurate"},
     {"nAccurate"}},
    {"m_nAttackAddPercent",
     {"vnAttackPercent", "vnAddAttackPercent", "vnEquipmentAttackPercent"},
     {"nAttackPercent"}},
    {"m_nDefenseAddPercent",
     {"vnDefensePercent", "vnAddDefensePercent", "vnEquipmentDefensePercent"},
     {"nDefensePercent"}},
    {"m_nHpAddPercent", {"vnHpPercent", "vnAddHpPercent", "vnEquipmentHpPercent"}, {"nHpPercent"}},
    {"m_nCritAddPercent", {"vnCritPercent", "vnAddCritPercent", "vnEquipmentCritPercent"}, {"nCritPercent"}},
    {"m_nAccurateAddPercent",
     {"vnAccuratePercent", "vnAddAccuratePercent", "vnEquipmentAccuratePercent"},
     {"nAccuratePercent"}},
    {"m_nSkillCoolDown", {"vnSkillCool", "vnEquipmentSkillCool", "vnItemSkillCool"}, {"nSkillCool"}}};

/// The player's information carries his own look codes too, as "vsAnimationIndexCode".
constexpr Source lookCode = {"m_sAnimationIndexCode",
                             {"vsEquipmentAnimationIndexCode", "vsAnimationIndexCode"},
                             {"sEquipmentAnimationIndexCode", "sAnimationIndexCode"}};
// Becomes the entry with buff type 1 in ItemReader::effects.
constexpr Source randomEffect = {"",
                                 {"vsBaseEffectRemark", "vsEquipmentBaseEffectRemark"},
                                 {"sBaseEffectRemark", "sEquipmentBaseEffectRemark"}};
// Becomes the entry with buff type 2, together with the star from hiddenEffectStar at the same
// index.
constexpr Source hiddenEffect = {"",
                                 {"vsHideEffectRemark", "vsEquipmentHideEffectRemark"},
                                 {"sHideEffectRemark", "sEquipmentHideEffectRemark"}};
constexpr Source hiddenEffectStar = {
    "", {"vnHideEffectStar", "vnEquipmentHideEffectStar"}, {"nHideEffectStar", "nEquipmentHideEffectStar"}};
// Bullets already spent; addLook subtracts them from the gun's ammunition to get those that are
// left.
constexpr Source usedBullets = {"", {"vnBulletCount"}, {"nBulletCount"}};
constexpr Source acquireText = {"", {"vsAcquireScript"}, {"sAcquireScript"}};
// Tells how many gems of the run belong to each item. Without this field each item counts as
// having none.
constexpr Source gemCount = {"", {"vnEmbedCount"}};

// The first source also measures the run in GemRun, so it has to be one that each gem has a value
// for.
constexpr Source gemSources[] = {{"m_nItemId", {"vnEmbedItemIds"}},
                                 {"m_sItemIcon", {"vsEmbedItemIcon"}},
                                 {"m_sItemBuffString", {"vsEmbedAddOtherInfo"}}};
constexpr Source gemAttributeSources[] = {{"m_nAttack", {"vnEmbedAddAttack"}},
                                          {"m_nDefense", {"vnEmbedAddDefense"}},
                                          {"m_nHp", {"vnEmbedAddHp"}},
                                          {"m_nCrit", {"vnEmbedAddCrit"}},
                                          {"m_nAccurate", {"vnEmbedAddAccurate"}},
                                          {"m_nAttackAddPercent", {"vnEmbedAddAttackPercent"}},
                                          {"m_nDefenseAddPercent", {"vnEmbedAddDefensePercent"}},
                                          {"m_nHpAddPercent", {"vnEmbedAddHpPercent"}},
                                          {"m_nCritAddPercent", {"vnEmbedAddCritPercent"}},
                                          {"m_nAccurateAddPercent", {"vnEmbedAddAccuratePercent"}},
                                          {"m_nSkillCoolDown", {"vnEmbedSkillCool"}}};

// These names are keys looked up in the message, so their spelling must stay as it is.
constexpr Source bodyType = {"", {"vnBodyType", "vnBoeyType"}};
constexpr Source bodyGemCount = {"", {"vnBodyEmbedCount", "vnEmbedGemCount"}};
// As with gemSources, the length of the run comes from the first entry.
constexpr Source bodyGemSources[] = {{"m_nItemId", {"vnBodyEmbedItemIds", "vnEmbedItemId"}},
                                     {"m_sItemName", {"vsBodyEmbedItemNames", "vsEmbedItemName"}},
                                     {"m_sItemIcon", {"vsBodyEmbedItemIcon", "vsEmbedItemIcon"}},
                                     {"m_nItemQuality", {"vnBodyEmbedItemQuality", "vnEmbedItemQuality"}},
                                     {"m_sItemBuffString", {"vsBodyEmbedAddOtherInfo"}}};
// The second names are the same as some in attributeSources; here their elements belong to gems in
// the run, not to items.
constexpr Source bodyGemAttributeSources[] = {{"m_nAttack", {"vnBodyAddAttack", "vnAttack"}},
                                              {"m_nDefense", {"vnBodyAddDefense", "vnDefense"}},
                                              {"m_nHp", {"vnBodyAddHp", "vnHp"}},
                                              {"m_nCrit", {"vnBodyAddCrit", "vnCrit"}},
                                              {"m_nAccurate", {"vnBodyAddAccurate", "vnAccurate"}},
                                              {"m_nAttackAddPercent", {"vnBodyAddAttackPercent"}},
                                              {"m_nDefenseAddPercent", {"vnBodyAddDefensePercent"}},
                                              {"m_nHpAddPercent", {"vnBodyAddHpPercent"}},
                                              {"m_nCritAddPercent", {"vnBodyAddCritPercent"}},
                                              {"m_nAccurateAddPercent", {"vnBodyAddAccuratePercent"}},
                                              {"m_nSkillCoolDown", {"vnBodyAddSkillCool"}}};

// Lists reads element k of arrays, Single reads plain fields that hold the one item's value
// directly.
enum class Form { Lists, Single };

/// One member of all items of a message. The message must not change meanwhile.
class Column {
 public:
  Column(const Table& message, const Source& source, Form form = Form::Lists) : member_(source.member) {
    // Keeps pointers into the message and copies nothing, which is why the message must outlive
    // the column. Fields are looked up by name here once, not again for each item.
    auto add = [&](const char* field) {
      if (field && message.has(field)) fields_.push_back(&message.get(field));
    };
    // Fields are collected in the order of the source, so the front one is the preferred one.
    std::ranges::for_each(form == Form::Lists ? std::span<const char* const>(source.lists) : source.singles,
                          add);
  }
  bool exists() const { return !fields_.empty(); }
  const Value& member() const { return member_; }
  /// Of item k: the first that there is; nil when no field goes so far.
  const Value& operator[](int k) const {
    // The fallback works per item: if the first array has nil at 3, the next array is asked for
    // its element 3. A field that is no table gives its value for any k.
    for (const Value* field : fields_)
      if (const Value& value = field->isTable() ? (*field)[k] : *field; !value.isNil()) return value;
    return nil;
  }
  /// Of the preferred array that the message has.
  int length() const { return exists() ? fields_.front()->table().length() : 0; }

 private:
  // Made a Value once, as it serves as the key in every row.
  Value member_;
  std::vector<const Value*> fields_;
};

/// Several members; those that the message lacks cost nothing.
class Columns {
 public:
  Columns(const Table& message, std::span<const Source> sources, Form form = Form::Lists) {
    // Absent sources are dropped here, so row() does not go through them for each item.
    for (const Source& source : sources)
      if (Column column(message, source, form); column.exists()) columns_.push_back(std::move(column));
  }
  Ref<Table> row(int k) const {
    auto item = make<Table>();
    for (const Column& column : columns_) item->set(column.member(), column[k]);
    return item;
  }

 private:
  std::vector<Column> columns_;
};

/// The gems of all items or body slots of a message lie in one run, owner after owner.
class GemRun {
 public:
  // Binds the gem columns and measures the run once; take() then moves through it.
  GemRun(const Table& message, std::span<const Source> sources, std::span<const Source> attributes)
      : gems_(message, sources),
        attributes_(message, attributes),
        length_(Column(message, sources[0]).length()) {}
  /// The gems of the next owner.
  Ref<Table> take(int count) {
    // Call it once for each owner, in message order and with a count of 0 too, since the position
    // carries over from call to call. An owner left out or asked twice would shift the gems of all
    // who follow.
    auto gems = make<Table>();
    // The count is cut to what is left: with 5 gems and the next at 4, a count of 3 gives two. A
    // count of 0 or less gives an empty list and leaves the position alone.
    for (count = std::min(count, length_ - next_ + 1); count > 0; --count, ++next_) {
      Ref<Table> gem = gems_.row(next_);
      // Nested like the attributes of an item, so gems and items can be read alike.
      gem->set("m_tItemBuff", table({{"m_tAttrbuteBuff", attributes_.row(next_)}}));
      gems->append(gem);
    }
    return gems;
  }

 private:
  Columns gems_, attributes_;
  int length_;
  // Message arrays count from 1.
  int next_ = 1;
};

bool isFilled(const Value& text) { return text.isText() && !text.text().empty(); }

/// Puts the items of one message together, in order.
class ItemReader {
 public:
  // The gem columns are read as lists in either form, so a message with a single item can still
  // carry several gems.
  ItemReader(const Table& message, Form form)
      : form_(form),
        members_(message, itemSources, form),
        attributes_(message, attributeSources, form),
        lookCodes_(message, lookCode, form),
        randomEffects_(message, randomEffect, form),
        hiddenEffects_(message, hiddenEffect, form),
        hiddenEffectStars_(message, hiddenEffectStar, form),
        usedBullets_(message, usedBullets, form),
        acquireTexts_(message, acquireText, form),
        gemCounts_(message, gemCount),
        gems_(message, gemSources, gemAttributeSources) {}

  // Call it with k running up from 1 without gaps: gems are taken from a shared run, and that
  // makes this method depend on the calls before it.
  Ref<Table> read(int k) {
    Ref<Table> item = members_.row(k);
    // Messages about single pieces may leave the count out.
    if (item->get("m_nItemCount").isNil()) item->set("m_nItemCount", 1);
    // The rank comes from the row just built, so the members must be read before the effects.
    item->set("m_tItemBuff", table({{"m_tAttrbuteBuff", attributes_.row(k)},
                                    {"m_tSpecilBuffList", effects(k, item->get("m_nItemRank"))}}));
    // A missing count is 0, yet the call is still made.
    addGems(*item, gemCounts_[k].integerOr(0));
    addLook(*item, k);
    if (const Value& text = acquireTexts_[k]; text.isText())
      item->set("m_tGetGuild", PlayerProcess::getGuildInfo(text.text()));
    return item;
  }

 private:
  Value effects(int k, const Value& rank) const {
    // For a single item nil says that the message has no effect fields at all. An empty list would
    // say that the item has no effects.
    if (form_ == Form::Single && !randomEffects_.exists() && !hiddenEffects_.exists()) return nil;
    auto effects = make<Table>();
    if (const Value& text = randomEffects_[k]; isFilled(text))
      effects->append(table({{"m_nBuffType", 1}, {"m_sBuffDesc", text}}));
    if (const Value& text = hiddenEffects_[k]; isFilled(text)) {
      const Value& star = hiddenEffectStars_[k];
      // The hidden effect is active once the rank reaches the star: star 3 with rank 2 gives
      // false, with rank 3 true. A missing star counts as 0 and so does a missing rank.
      effects->append(table({{"m_nBuffType", 2},
                             {"m_sBuffDesc", text},
                             {"m_nNeedCount", star},
                             {"m_bBuffStatus", rank.numberOr(0) >= star.numberOr(0)}}));
    }
    return effects;
  }

  void addGems(Table& item, int count) {
    // Taken before the check for emptiness, because the call itself moves the run on.
    Ref<Table> gems = gems_.take(count);
    if (gems->empty()) return;
    constexpr const char* holes[] = {"m_tHoleOne", "m_tHoleTwo", "m_tHoleThree", "m_tHoleFour"};
    // The first four gems go to the named holes as well; any beyond them stand in the list alone,
    // and holes without a gem get nil.
    for (int i = 0; i < 4; ++i) item.set(holes[i], gems->get(i + 1));
    item.set("m_tGemstoneList", gems);
  }

  void addLook(Table& item, int k) const {
    const Value& code = lookCodes_[k];
    if (!isFilled(code)) return;
    // The code is kept for any item that has one. What follows concerns codes with a gun index.
    item.set(lookCodes_.member(), code);
    // Parses the whole code just for the index, as formatDressed already knows where to find it.
    const auto gunIndex = PlayerProcess::formatDressed({&code, 1}).gunIndex;
    if (!gunIndex) return;
    item.set("m_nGun_index", *gunIndex);
    const GunFeature* gun = BattleUtil::gunFeature(*gunIndex);
    // Needs both the gun's row and a number of spent bullets, otherwise the member is left out. 30
    // rounds with 12 spent leave 18; more spent than there are gives 0.
    if (const Value& used = usedBullets_[k]; gun && used.isNumber())
      item.set("m_nCurBullet", std::max(0.0, gun->ammunitionNum2 - used.number()));
  }

  Form form_;
  Columns members_, attributes_;
  Column lookCodes_, randomEffects_, hiddenEffects_, hiddenEffectStars_, usedBullets_, acquireTexts_,
      gemCounts_;
  // Holds the position in the gems, so a reader serves for one pass over its message.
  GemRun gems_;
};

// The names must match the lists that sortIntoPack creates, which looks them up unchecked.
const char* packTabOf(const Value& itemType) {
  namespace Type = GlobalDefine::ItemType;
  switch (itemType.integerOr(0)) {
    case Type::GUN:
      return "m_tArmPacklist";
    case Type::EQUIPMENT:
      return "m_tEquipmentPacklist";
    case Type::DRESSED:
    case Type::VEHICLE:
      return "m_tDressedPacklist";
    // Takes in types without a tab of their own, so no item is lost from the pack.
    default:
      return "m_tOtherPacklist";
  }
}

OFFER(PlayerProcess, formatItemList)

}  // namespace

Ref<Table> PlayerProcess::formatItemList(const Table& message) {
  ItemReader reader(message, Form::Lists);
  // The length of the item id array decides. Without such an array the list is empty, whatever
  // else the message holds.
  const int count = Column(message, itemId).length();
  auto items = make<Table>();
  for (int k = 1; k <= count; ++k) {
    Ref<Table> item = reader.read(k);
    // Position of the item in the message's arrays, kept so that it can be matched with them after
    // sorting.
    item->set("m_nDataIndex", k);
    items->append(item);
  }
  return items;
}

Ref<Table> PlayerProcess::formatItemOne(const Table& message) {
  // Plain fields ignore the index; 1 matters for fields that are arrays, which give their first
  // element.
  return ItemReader(message, Form::Single).read(1);
}

Ref<Table> PlayerProcess::sortIntoPack(const Table& items) {
  // All four lists are made up front, so a tab without items is an empty table and not nil.
  auto pack = table({{"m_tEquipmentPacklist", make<Table>()},
                     {"m_tArmPacklist", make<Table>()},
                     {"m_tDressedPacklist", make<Table>()},
                     {"m_tOtherPacklist", make<Table>()}});
  // Within a tab the items keep the order of the list.
  for (const Value& item : items.items()) pack->get(packTabOf(item["m_nItemType"])).table().append(item);
  return pack;
}

Ref<Table> PlayerProcess::formatBodyList(const Table& message) {
  const Column types(message, bodyType), counts(message, bodyGemCount);
  GemRun gems(message, bodyGemSources, bodyGemAttributeSources);
  auto slots = make<Table>();
  // take() runs for each slot, even one without gems, to keep the run in step; such slots are then
  // left out. With counts 2, 0, 1 the first slot gets gems 1 and 2, the third gets gem 3. The
  // result is keyed by body type, not by position.
  for (int k = 1; k <= types.length(); ++k)
    if (Ref<Table> own = gems.take(counts[k].integerOr(0)); !own->empty()) slots->set(types[k], own);
  return slots;
}

Ref<Table> PlayerProcess::getGuildInfo(std::string_view text) {
  auto ways = make<Table>();
  // "$" separates the ways and "^" the parts of one: "shop^open^3$mine" gives two ways, and the
  // second has a name but neither script nor type.
  for (const std::string& way : Util::Split(text, "$")) {
    const auto parts = Util::Split(way, "^");
    auto part = [&](size_t i) { return i < parts.size() ? Value(parts[i]) : nil; };
    ways->append(table(
        {{"m_sDirectName", part(0)}, {"m_sGuideScript", part(1)}, {"m_nDirectType", part(2).toNumber()}}));
  }
  return ways;
}

// A gun is worth showing whatever its quality, equipment from certain qualities on, and items of
// other types are not shown. The order of the checks matters, as the quality is looked at for
// equipment alone.
std::optional<PlayerProcess::RareItem> PlayerProcess::chkIsNeedShow(const Table& item) {
  namespace Quality = GlobalDefine::QulityType;
  const Value &type = item["m_nItemType"], &quality = item["m_nItemQuality"];
  if (type == GlobalDefine::ItemType::GUN) return RareItem::Gun;
  if (type != GlobalDefine::ItemType::EQUIPMENT) return std::nullopt;
  if (quality == Quality::ORANGE) return RareItem::Orange;
  if (quality == Quality::RED) return RareItem::Red;
  // Three quality values share one answer.
  if (quality == Quality::Legendary1 || quality == Quality::Legendary2 || quality == Quality::Legendary3)
    return RareItem::Legendary;
  return std::nullopt;
}

Ref<Table> PlayerProcess::formatItemBuff(const Table& values) {
  // 2500 becomes 0.25. A missing value stays nil and does not turn into 0.
  const Value& amplify = values["nAmplifyDamage"];  // ten-thousandths
  return table({{"m_nAttack", values["nAttack"]},
                {"m_nDefense", values["nDefense"]},
                {"m_nHp", values["nHp"]},
                {"m_nCrit", values["nCrit"]},
                {"m_nAccurate", values["nAccurate"]},
                {"m_nSkillCoolDown", values["nSkillCool"]},
                {"m_nAmplifyDamage", amplify.isNil() ? nil : Value(amplify.number() / 10000)}});
}

// Strips "m_" from a chosen set of members, the reverse of formatData; which ones are taken
// depends on the item type and the popup.
Ref<Table> PlayerProcess::unFormatData(const Ref<Table>& item, int popupType) {
  // A name without the prefix shows that the item is already plain. The same table is returned
  // then, not a copy, and the popup type has no influence.
  if (item && item->has("sItemIcon")) return item;
  auto plain = make<Table>();
  // Without an item the table stays quite empty; not even nItemCombat is set.
  if (!item) return plain;
  // Copies the members that exist, so "m_nItemId" arrives as "nItemId" and an absent one adds no
  // key.
  auto take = [&](std::initializer_list<std::string_view> keys) {
    for (std::string_view key : keys)
      if (const Value field = "m_" + std::string(key); item->has(field)) plain->set(key, item->get(field));
  };
  take({"nItemIndexId", "nItemCount", "nItemId", "sItemName", "nItemType", "nItemSubType", "nItemQuality",
        "nItemRank", "nItemCurLevel", "nItemMaxLevel", "nItemSalePrice", "sItemIcon", "sItemDesc",
        "nItemCanUse", "tItemBuff", "nItemDays"});
  // Read from the new table, so the first take() must have run.
  const Value& type = plain->get("nItemType");
  if (type == GlobalDefine::ItemType::EQUIPMENT || type == GlobalDefine::ItemType::GUN) {
    take({"nItemCombat", "nItemCurExp", "nItemNextExp", "nItemCountHope"});
    // The flag of the first hole decides for all four: without it neither the flags nor the gems
    // in the holes are copied.
    if (item->has("m_bHoleOneEnable") && item->get("m_bHoleOneEnable").truthy())
      take({"bHoleOneEnable", "bHoleTwoEnable", "bHoleThreeEnable", "bHoleFourEnable", "tHoleOne", "tHoleTwo",
            "tHoleThree", "tHoleFour"});
  }
  namespace Popup = GlobalDefine::EquipmentPopupType;
  if (popupType == Popup::PLAYERINFOEQUIPMENT || popupType == Popup::PACKEQUIPMENT ||
      popupType == Popup::OTHERPLAYEREQUIPMENT)
    take({"tGemstoneList"});
  // Combat is copied for equipment and guns alone, so other items get 0 here.
  if (plain->get("nItemCombat").isNil()) plain->set("nItemCombat", 0);
  return plain;
}

Ref<Table> PlayerProcess::formatData(const Ref<Table>& item) {
  auto data = make<Table>();
  if (item)
    for (const auto& [key, value] : *item) data->set("m_" + key.toText(), value);
  // A null item still gives a record, made from an empty table.
  return Record::create("ItemEquipment", data);
}
