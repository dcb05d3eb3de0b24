/*
 * Unpacks and reads the bonus texts that travel with items, and reports gains to the player. A
 * packed byte string in a message is split into a list of texts, while the text of a single item
 * is parsed as JSON on each request and yields one property or a whole "ItemBuff" record. For a
 * gain, the message is unpacked, handed to PlayerProcess for its item list and turned into
 * rich-text lines, and in the same loop the matching counters in the player's record are raised.
 */
#include "Global/View/ItemTexts.h"

#include "Global/State/GlobalData.h"
#include "Global/State/GlobalDefine.h"
#include "Global/Text/LangMgr.h"
#include "Global/Text/Text.h"
#include "Global/Util/Modules.h"
#include "Records/Record.h"
#include "platform/io/json.h"

// ---- bonus texts

void GlobalFunc::dealItemBuffOtherInfo(Table& message, std::string_view packed, std::string_view texts) {
  const Value bytes = message.has(packed) ? message[packed] : nil;
  // A message without bytes under this name stays untouched. As the packed field is removed at the
  // end, a second call changes nothing.
  if (!bytes.isBytes()) return;
  std::string_view all = bytes.byteView();
  // One closing NUL is cut off, as it would otherwise stay in the last text: "a^b" with a NUL
  // behind it gives "a" and "b".
  if (all.ends_with('\0')) all.remove_suffix(1);
  message.set(texts, listOf(Util::Split(all, "^")));
  message.remove(packed);
}

namespace {
/// Text members of the bonus text, beside the fields of the record that takes them.
constexpr std::pair<const char*, const char*> attributes[] = {{"attack", "m_nAttack"},
                                                              {"defense", "m_nDefense"},
                                                              {"hp", "m_nHp"},
                                                              {"crit", "m_nCrit"},
                                                              {"accurate", "m_nAccurate"},
                                                              {"attackAddPercent", "m_nAttackAddPercent"},
                                                              {"defenseAddPercent", "m_nDefenseAddPercent"},
                                                              {"hpAddPercent", "m_nHpAddPercent"},
                                                              {"critAddPercent", "m_nCritAddPercent"},
                                                              {"accurateAddPercent", "m_nAccurateAddPercent"},
                                                              {"skillCool", "m_nSkillCoolDown"}};

bool isFilled(const Value& text) { return text.isText() && !text.text().empty(); }

Ref<Table> specialEffects(const Table& bonus, double rank) {
  auto effects = list();
  const Value& random = bonus["baseEffectRemark"];
  if (isFilled(random)) effects->append(table({{"m_nBuffType", 1}, {"m_sBuffDesc", random}}));

  // The two lists belong together by place, counted from 1. With stars 3 and 5, remarks "A" and
  // "B" and rank 4, "A" gets the status true and "B" false. Without either list there are no star
  // effects, and an empty remark drops only its own entry.
  const Table* stars = bonus["hideEffectStar"].tableOrNull();
  const Table* remarks = bonus["hideEffectRemark"].tableOrNull();
  for (int i = 1; stars && remarks && i <= stars->length(); ++i) {
    const Value& remark = remarks->get(i);
    // A star that is no number counts as 0, so its effect is on for any rank from 0 up.
    double needed = stars->get(i).numberOr(0);
    if (isFilled(remark))
      effects->append(table({{"m_nBuffType", 2},
                             {"m_sBuffDesc", remark},
                             {"m_nNeedCount", needed},
                             {"m_bBuffStatus", rank >= needed}}));
  }
  return effects;
}

Ref<Record> itemBuff(const Table& bonus, double rank) {
  auto values = table();
  for (auto [member, field] : attributes) values->set(field, bonus[member]);
  return Record::create(
      "ItemBuff", table({{"m_tAttrbuteBuff", values}, {"m_tSpecilBuffList", specialEffects(bonus, rank)}}));
}
}  // namespace

Value GlobalFunc::getItemBuff(const Record& item, ItemBuffKind kind) {
  const Value& text = item.get("ItemBuffString");
  // Another player's items carry such texts too, so a damaged one counts as none.
  Value parsed = text.isText() ? tryParseJson(text.text()) : nil;
  // Valid JSON that is not a table, such as a bare number, gives null here too, and the item then
  // counts as one without a bonus text.
  const Table* bonus = parsed.tableOrNull();
  switch (kind) {
    case ItemBuffKind::ItemSalePrice:
      // Once a bonus text is parsed, it alone decides: a member that it lacks is not filled in
      // from the item's own field.
      return bonus ? bonus->get("salePrice") : item.get("ItemSalePrice");
    case ItemBuffKind::ItemDesc:
      return bonus ? bonus->get("desc") : item.get("ItemDesc");
    case ItemBuffKind::MaxHurt:
      // No field of the item stands in for this one, so -1 tells that there is no bonus text.
      return bonus ? bonus->get("maxHurt") : Value(-1);
    case ItemBuffKind::ItemBuff:
      return bonus ? Value(itemBuff(*bonus, item.get("ItemRank").numberOr(0))) : item.get("ItemBuff");
  }
  // Reached only with a value outside the enumerators, as each case returns.
  return nil;
}

std::string GlobalFunc::countedName(const Value& item) {
  // An item without a count is taken as one, and a count of 1 or less adds nothing to the name.
  const int count = item["m_nItemCount"].integerOr(1);
  return item["m_sItemName"].textOr("") + (count > 1 ? "×" + std::to_string(count) : "");
}

// ---- gains

namespace {
std::string whiteLine(const std::string& text) {
  return "<T C=\"255,255,255\" S=\"23\" P=\"1\">" + text + "</T><BR>0</BR>";
}

// Names the field of "PlayerInfoBaseExtend" that counts this item. An empty answer means that the
// item has no such counter, and the caller then only lists it.
std::string_view counterOf(int itemId) {
  namespace Item = GlobalDefine::tPlayerExtendItemId;
  switch (itemId) {
    case Item::RAIDSVOLUME:
      return "RaidsVolume";
    case Item::MEDALFORVALORCOUNT:
      return "MedalForValorCount";
    case Item::WRAITHSTONECOUNT:
      return "WraithstoneCount";
    case Item::HONORCCOUNT:
      return "HonorCount";
    case Item::DONATECCOUNT:
      return "DonateCount";
    case Item::JINGYUAN:
      return "PlayerJingYuan";
    default:
      return {};
  }
}
}  // namespace

Value GlobalFunc::formatItemInExtendReturnDes(Table& message) {
  Record* counters = findPlayerRecord("PlayerInfoBaseExtend");
  // Without the player's record nothing is listed, and the message keeps its packed texts.
  if (!counters) return nil;
  // Unpacking comes first, so that formatItemList gets the message with the list of texts in place
  // of the bytes.
  dealItemBuffOtherInfo(message);
  Value items = Modules::call("PlayerProcess:formatItemList", &message);
  if (!items.isTable() || items.table().length() == 0) return nil;

  std::string text = whiteLine(LangMgr::get("ITEM_RECEIVED"));
  for (const Value& item : items.table().items()) {
    const Value& count = item["m_nItemCount"];
    text += whiteLine(item["m_sItemName"].toText() + " * " + count.toText());
    std::string_view counter = counterOf(item["m_nItemId"].integerOr(0));
    if (counter.empty()) continue;
    // Only a counter that already holds a number is raised: 40 and a gain of 5 give 45. Nothing
    // marks the gain as booked, so pass each message once, or its items are added again.
    if (const Value& had = counters->get(counter); had.isNumber())
      counters->set(counter, had.number() + count.numberOr(0));
  }
  return text;
}

void GlobalFunc::updateWndStuff() {
  // The targets are named by text, so the compiler doesn't notice when one of these functions is
  // renamed. Keep the list in step by hand.
  for (auto refresh : {"WndGene:updateWndStuff", "CellPetSkill:updateWndStuff",
                       "CellPetUpQuality:updateWndStuff", "WndPetInfo:updateWndStuff",
                       "CellEquipmentSubPopupBox:updateWndStuff", "WndPointDetail:updateWndStuff",
                       "WndTDChallengePanel:updateWndStuff", "WndOpenLimitsMode:updateWndStuff",
                       "WndGem:reFreshAuto", "WndElite:updateWndStuff", "WndEquipment:reFreshUI"})
    Modules::tell(refresh);
}
