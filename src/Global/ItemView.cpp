/*
 * Prepares items for display: bonus values, the text about gained items, colours and frames by
 * quality, the carried guns and the wings on a figure. Bonuses come as packed bytes in a message
 * or as JSON text on an item record, and the JSON takes precedence over the record's own fields.
 * The gun functions all start from the player's ChgGunInfoList and differ in where they find the
 * details. For wings, initWingEffect compares what is worn with what is wanted, rebuilds both when
 * they differ and then has resetWingPostion place them.
 */
#include "Global/ItemView.h"

#include <cstdlib>

#include "ClientData/Record.h"
#include "Global/GlobalData.h"
#include "Global/GlobalDefine.h"
#include "Global/Modules.h"
#include "Global/Text.h"
#include "platform/armature.h"
#include "platform/json.h"
#include "platform/uisystem.h"

void GlobalFunc::chgNew(std::string_view key, bool isNew) {
  GlobalData.m_tIsNew->get(key);  // a misspelt key is an error
  GlobalData.m_tIsNew->set(key, isNew);
  Modules::tell("CellMainMenu:_updataNewMain");
}

// ---- bonus texts

void GlobalFunc::dealItemBuffOtherInfo(Table& message, std::string_view packed, std::string_view texts) {
  Value bytes = message[packed];
  if (!bytes.isBytes()) return;
  std::string_view all = bytes.byteView();
  // One closing zero byte is cut off so that it doesn't end up in the last text: the bytes "a^b"
  // and a zero give the texts "a" and "b".
  if (all.ends_with('\0')) all.remove_suffix(1);
  message.set(texts, listOf(Util::Split(all, "^")));
  // With the packed member gone, a second call for the same message finds no bytes and leaves the
  // texts alone.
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

// Lists the effects of a bonus. baseEffectRemark gives one of type 1 without a condition. The two
// hideEffect lists belong together by position and give effects of type 2, which are on from a
// certain rank: with stars 2 and 4 and rank 3 the first is on and the second off, but both are
// listed.
Ref<Table> specialEffects(const Table& bonus, double rank) {
  auto effects = list();
  const Value& random = bonus["baseEffectRemark"];
  if (isFilled(random)) effects->append(table({{"m_nBuffType", 1}, {"m_sBuffDesc", random}}));

  const Table* stars = bonus["hideEffectStar"].tableOrNull();
  const Table* remarks = bonus["hideEffectRemark"].tableOrNull();
  for (int i = 1; stars && remarks && i <= stars->length(); ++i) {
    const Value& remark = remarks->get(i);
    // A star that isn't a number counts as 0, so its effect is on at any rank from 0 up.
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

// If the text is a JSON table, it alone answers: a member that it lacks isn't looked up in the
// item's own fields. Without such a table the item's fields are used, except for MaxHurt, which
// then is -1.
Value GlobalFunc::getItemBuff(const Record& item, ItemBuffKind kind) {
  const Value& text = item.get("ItemBuffString");
  // Another player's items carry such texts too, so a damaged one counts as none.
  Value parsed = text.isText() ? tryParseJson(text.text()) : nil;
  const Table* bonus = parsed.tableOrNull();
  switch (kind) {
    case ItemBuffKind::ItemSalePrice:
      return bonus ? bonus->get("salePrice") : item.get("ItemSalePrice");
    case ItemBuffKind::ItemDesc:
      return bonus ? bonus->get("desc") : item.get("ItemDesc");
    case ItemBuffKind::MaxHurt:
      return bonus ? bonus->get("maxHurt") : Value(-1);
    case ItemBuffKind::ItemBuff:
      return bonus ? Value(itemBuff(*bonus, item.get("ItemRank").numberOr(0))) : item.get("ItemBuff");
  }
  return nil;
}

// ---- gains

namespace {
std::string whiteLine(const std::string& text) {
  return "<T C=\"255,255,255\" S=\"23\" P=\"1\">" + text + "</T><BR>0</BR>";
}

// Names the counter in PlayerInfoBaseExtend that belongs to an item id. An empty name means that
// the item has no counter there.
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
  if (!counters) return nil;
  // The packed bonuses are unpacked first, so that formatItemList gets the message with its texts
  // already split.
  dealItemBuffOtherInfo(message);
  Value items = Modules::call("PlayerProcess:formatItemList", &message);
  if (!items.isTable() || items.table().length() == 0) return nil;

  std::string text = whiteLine("您获得的物品如下：");
  for (const Value& item : items.table().items()) {
    const Value& count = item["m_nItemCount"];
    text += whiteLine(item["m_sItemName"].toText() + " * " + count.toText());
    std::string_view counter = counterOf(item["m_nItemId"].integerOr(0));
    if (counter.empty()) continue;
    // The gain is added to what the player has: 5 and a count of 3 make 8. A counter that holds no
    // number yet is left as it is, though the gain is still in the text.
    if (const Value& had = counters->get(counter); had.isNumber())
      counters->set(counter, had.number() + count.numberOr(0));
  }
  return text;
}

// ---- looks

namespace {
// What a quality looks like. A null frame stands for a quality without a frame of its own, which
// is shown in white and gray.
struct QualityLook {
  Color color;
  const char* frame;
};

QualityLook lookOf(int quality) {
  namespace Quality = GlobalDefine::QulityType;
  switch (quality) {
    case Quality::GREEN:
      return {{90, 225, 0}, "green"};
    case Quality::BLUE:
      return {{0, 255, 255}, "blue"};
    case Quality::PURPLE:
      return {{220, 35, 255}, "purple"};
    case Quality::ORANGE:
      return {{255, 255, 0}, "yellow"};
    case Quality::RED:
      return {{255, 0, 0}, "red"};
    case Quality::Legendary1:
      return {{255, 140, 37}, "other01"};
    case Quality::Legendary2:
      return {{255, 140, 37}, "other02"};
    case Quality::Legendary3:
      return {{255, 140, 37}, "other04"};
    case Quality::Legendary4:
      return {{255, 140, 37}, "other03"};
    default:
      return {{255, 255, 255}, nullptr};
  }
}
}  // namespace

Color GlobalFunc::getColorByQuality(int quality) { return lookOf(quality).color; }

std::string GlobalFunc::getColorText(Color color) {
  return "C=\"" + std::to_string(color.r) + "," + std::to_string(color.g) + "," + std::to_string(color.b) +
         "\"";
}

// A blue gun gives "shopitems/btn_item_blue_bg_200.png" first and third, and
// "shopitems/btn_item_blue_bg_sel_200.png" second. Gray has no picture with "_sel", so all three
// are then the same.
QualityFrames GlobalFunc::_getQulityImgPath(int quality, bool isGun) {
  const char* frame = lookOf(quality).frame;
  std::string base = "shopitems/btn_item_" + std::string(frame ? frame : "gray") + "_bg";
  std::string end = isGun ? "_200.png" : ".png";
  return {base + end, base + (frame ? "_sel" : "") + end, base + end};
}

// ---- carried guns

namespace {
/// Slot and item id of each, in the order of the list.
std::vector<std::pair<int, Value>> carriedGuns() {
  std::vector<std::pair<int, Value>> guns;
  // Before the player's data has arrived there is no m_tPlayerInfo, and the list is empty.
  const Value& carried = GlobalData.m_tPlayerInfo ? GlobalData.m_tPlayerInfo->get("ChgGunInfoList") : nil;
  if (!carried.isTable()) return guns;
  for (const auto& [key, entry] : carried.table()) {
    const Record* gun = Record::from(entry);
    guns.emplace_back(gun->get("DataIndex").integerOr(0), gun->get("ItemId"));
  }
  return guns;
}
}  // namespace

std::optional<int> GlobalFunc::chkGunPos(const Record& item) {
  const Value& id = item.get("ItemId");
  if (id.isNil()) return std::nullopt;
  // Ids are compared as texts, so the number 12 and the text "12" are the same gun. The first
  // match gives the slot.
  for (const auto& [slot, gun] : carriedGuns())
    if (gun.toText() == id.toText()) return slot;
  return std::nullopt;
}

// Always gives three entries, with slot 1 at index 0. Guns in slots 1 and 3 leave nil in the
// middle. An entry without a DataIndex has slot 0 and is left out.
std::vector<Value> GlobalFunc::getPosGunItemIdList() {
  std::vector<Value> ids(3);
  for (const auto& [slot, gun] : carriedGuns())
    if (slot >= 1 && slot <= 3) ids[slot - 1] = gun;
  return ids;
}

Ref<Table> GlobalFunc::getPosGunList() {
  auto guns = list();
  Record* pack = findPlayerRecord("PlayerPack");
  if (!pack || pack->getPreListValue("ArmPacklist").isNil()) return guns;

  // The equipped gun is a record of its own; the others are known to the open bag window only.
  Value inBag = Modules::tell("WndBackpack:getGunList");
  auto find = [&](const Value& id) -> Ref<Table> {
    if (!inBag.isTable()) return nullptr;
    for (const auto& [key, gun] : inBag.table())
      if (gun["m_nItemId"] == id) return &gun.table();
    return nullptr;
  };
  for (const auto& [slot, id] : carriedGuns()) {
    const Record* equipped = slot == 1 ? findPlayerRecord("Gun") : nullptr;
    // The equipped gun is copied, so the slot number written below doesn't get into its record.
    // The others are the tables that the bag window gave. A gun found in neither place is skipped,
    // so the list can be shorter than the number of carried guns.
    Ref<Table> gun = slot != 1 ? find(id) : equipped ? equipped->copy() : nullptr;
    if (!gun) continue;
    gun->set("m_nDataIndex", slot);
    guns->append(gun);
  }
  return guns;
}

void GlobalFunc::updateWndStuff() {
  for (auto refresh : {"WndGene:updateWndStuff", "CellPetSkill:updateWndStuff",
                       "CellPetUpQuality:updateWndStuff", "WndPetInfo:updateWndStuff",
                       "CellEquipmentSubPopupBox:updateWndStuff", "WndPointDetail:updateWndStuff",
                       "WndTDChallengePanel:updateWndStuff", "WndOpenLimitsMode:updateWndStuff",
                       "WndGem:reFreshAuto", "WndElite:updateWndStuff", "WndEquipment:reFreshUI"})
    Modules::tell(refresh);
}

// ---- wings

namespace {
void takeOff(WingEffect::Wing& wing) {
  if (wing.element) wing.element->removeFromParentAndCleanup();
  // Clearing dress along with the element makes the wing count as not worn.
  wing = {};
}

void tint(const HXUIElement& wing, std::string_view layout, std::string_view color) {
  auto parts = Util::Split(color, ",");
  // The colour must have three parts, as in "255,0,0"; otherwise the wing keeps its own colours.
  // Parts that aren't numbers count as 0.
  if (parts.size() != 3) return;
  auto channel = [&](int i) { return std::atoi(parts[i].c_str()); };
  // The pictures are numbered from imgWing_0, up to 50 in this one layout and up to 8 in others.
  // Numbers that a layout lacks are passed over.
  int last = layout == "ani_effect_par045_5" ? 50 : 8;
  for (int i = 0; i <= last; ++i)
    if (HXUIElement* feather = wing.getChildElement("imgWing_" + std::to_string(i)))
      feather->setColor(channel(0), channel(1), channel(2));
}

// A dress is a layout's name, optionally with "&" and a colour, such as "name&255,0,0". The dress
// is noted even if the layout can't be made; as element then stays null, the next initWingEffect
// doesn't take the wing for worn and tries again.
void putOn(WingEffect::Wing& wing, const std::string& dress, HXUIElement& figure, int order) {
  wing.dress = dress;
  auto parts = Util::Split(dress, "&");
  Ref<HXUIElement> element = HXUISystem::createElement(parts[0]);
  if (!element) return;
  element->setVisible(true);
  element->setTouchEnable(false);
  if (parts.size() > 1) tint(*element, parts[0], parts[1]);
  figure.addChild(element, order);
  wing.element = element;
}
}  // namespace

void GlobalFunc::initWingEffect(HXUIElement* container, HXArmature& figure, WingEffect& wings,
                                const std::vector<std::string>& dress, std::optional<double> scaleX) {
  std::string back = dress.size() > 0 ? dress[0] : "", front = dress.size() > 1 ? dress[1] : "";
  HXUIElement& home = container ? *container : figure;
  // A wing fits if the dress is the same and its element still hangs on the same parent, so a
  // change of container leads to a rebuild. For no wing at all the empty dress is enough.
  auto wears = [&home](const WingEffect::Wing& wing, const std::string& wanted) {
    return wing.dress == wanted &&
           (wanted.empty() || (wing.element && wing.element->getParentElement() == &home));
  };
  // When both fit, nothing is touched, neither scale nor position. If one differs, both are taken
  // off and made again.
  if (wears(wings.back, back) && wears(wings.front, front)) return;
  takeOff(wings.back);
  takeOff(wings.front);
  if (!back.empty()) putOn(wings.back, back, home, -1);
  if (!front.empty()) putOn(wings.front, front, home, 100);
  for (const auto* wing : {&wings.back, &wings.front})
    if (wing->element && scaleX) wing->element->setScaleX(*scaleX);
  resetWingPostion(container, figure, wings);
}

void GlobalFunc::resetWingPostion(HXUIElement* container, const HXArmature& figure, const WingEffect& wings) {
  auto body = figure.GetBoneRect("the_body");
  // Without that bone the wings stay where they are.
  if (!body) return;
  Point place = body->middle;
  // A position is given in the parent's coordinates. Wings on the figure itself can take the
  // bone's middle as it is; wings in a container need it converted from the figure through the
  // world to the container.
  if (container) place = container->convertToNodeSpaceAuto(figure.convertToWorldSpaceAuto(place));
  for (const auto* wing : {&wings.back, &wings.front})
    if (wing->element) wing->element->setPosition(place);
}
