#include "UI/Item/WndPopupBox.h"

#include <numeric>

#include "Global/State/GlobalData.h"
#include "Global/Text/LangMgr.h"
#include "Global/View/ItemTexts.h"
#include "Global/View/ItemView.h"
#include "Protocol/Player/EquipProcess.h"
#include "Protocol/Player/PlayerProcess.h"
#include "Protocol/ProtocolDefine.h"
#include "Records/Record.h"
#include "UI/Item/CellEquipment.h"
#include "UI/Item/CellGunPreview.h"
#include "core/registry.h"

namespace {
ON_LOAD(NamedFunctions::add("WndPopupBox:openWnd", callback<&WndPopupBox::showOther>());)

std::string run(Color color, const std::string& text) {
  return "<T " + GlobalFunc::getColorText(color) + " S=\"21\">" + text + "</T>";
}
std::string line(Color color, const std::string& text) { return run(color, text) + "<BR>6</BR>"; }

constexpr Color plain{232, 238, 248}, good{130, 214, 120}, faint{158, 173, 200};

/// Effects that wait for more stars are faint.
std::string describeBonus(const Record& buff) {
  std::vector<std::string> lines;
  if (const Record* values = buff.child("AttrbuteBuff"))
    EquipProcess::getAttrListDesc(lines, "130,214,120", *values);
  if (const Table* effects = buff.get("SpecilBuffList").tableOrNull())
    for (const Value& effect : effects->items()) {
      const std::string remark = effect["m_sBuffDesc"].textOr("");
      lines.push_back(effect["m_bBuffStatus"] == false
                          ? line(faint, LangMgr::format("ITEM_NEEDSTARS", effect["m_nNeedCount"], remark))
                          : line(good, remark));
    }
  return std::accumulate(lines.begin(), lines.end(), std::string());
}

const Record* suitOf(const Record& item) {
  const Value suits = GlobalData.m_tEquipSuitList ? GlobalData.m_tEquipSuitList->get("SuitData") : nil;
  for (const Value& suit : suits.itemsOrNone())
    if (suit["m_nSuitId"] == item.get("SuitId")) return Record::from(suit);
  return nullptr;
}

bool isWorn(const Record& item) {
  const Record* holder = item.getParentNode();
  return holder && holder->getRecordName() == "PlayerEquipment";
}

/// What its wearer has on, who may be another player; else what the player himself has on.
const Record* equipmentBeside(const Record& item) {
  return isWorn(item) ? item.getParentNode() : findPlayerRecord("PlayerEquipment");
}

/// Names the suit, its parts, of which those that are worn and have enough stars count, and its effects.
std::string describeSuit(const Record& item) {
  constexpr const char* slots[] = {"Gloves", "Leggings", "Armor", "Helmet", "Boots", "Belt"};  // by part
  const Record *suit = suitOf(item), *equipment = equipmentBeside(item);
  if (!suit) return "";
  int count = 0;
  std::string parts;
  for (const Value& part : suit->get("EquipSuitPartList").itemsOrNone()) {
    const int place = part["m_nSuitPartId"].integer() - 1;
    if (place < 0 || place >= std::ssize(slots)) continue;
    const Record* worn = equipment ? equipment->child(slots[place]) : nullptr;
    const bool counts = worn && worn->get("SuitId") == suit->get("SuitId") &&
                        worn->get("ItemRank").numberOr(0) >= suit->get("StarLevel").numberOr(0);
    count += counts;
    parts += run(counts ? good : faint, LangMgr::get(std::string("GROWTH_SLOT_") + slots[place]) + " ");
  }
  std::string text =
      line(plain, LangMgr::format("ITEM_SUIT", suit->get("SuitName"), suit->get("StarLevel"))) + parts +
      "<BR>6</BR>";
  for (const Value& effect : suit->get("SpecilBuff").itemsOrNone())
    text += line(count >= effect["m_nNeedCount"].numberOr(0) ? good : faint,
                 LangMgr::format("ITEM_SUITEFFECT", effect["m_nNeedCount"], effect["m_sBuffDesc"]));
  return text;
}

/// What it needs, how strong it is, what it gives, what it is.
std::string describe(const Record& item) {
  std::string text;
  auto number = [&](std::string_view key, std::string_view name) {
    if (int value = item.get(name).integerOr(0); value > 0) text += line(plain, LangMgr::format(key, value));
  };
  number("ITEM_NEEDLEVEL", "ItemNeedLevel");
  number("ITEM_COMBAT", "ItemCombat");
  if (const std::string stage = forgedStage(item); !stage.empty()) text += line(plain, stage);

  const Value buff = GlobalFunc::getItemBuff(item, ItemBuffKind::ItemBuff);
  if (const Record* record = Record::from(buff)) text += describeBonus(*record);
  text += describeSuit(item);
  Value remark = GlobalFunc::getItemBuff(item, ItemBuffKind::ItemDesc);
  if (remark.isText()) text += line(faint, remark.toText());
  Value price = GlobalFunc::getItemBuff(item, ItemBuffKind::ItemSalePrice);
  if (price.numberOr(-1) > 0) text += line(faint, LangMgr::format("ITEM_SALEPRICE", price));
  return text;
}
}  // namespace

Ref<Record> itemRecord(const Value& item) {
  Record* record = Record::from(item);
  return record ? Ref<Record>(record) : Record::create("ItemBase", &item.table());
}

std::string forgedStage(const Record& item) {
  using namespace GlobalDefine::ItemType;
  const Value& type = item.get("ItemType");
  const int level = item.get("ItemCurLevel").integerOr(1), stars = item.get("ItemRank").integerOr(1);
  if ((type != GUN && type != EQUIPMENT) || (level <= 1 && stars <= 1)) return "";
  return LangMgr::format("GROWTH_LEVELSTARS", level, stars);
}

SCP_METHODS(WndPopupBox)

void WndPopupBox::openWnd(const Value& item, Pack) {
  removeOld(instance());
  open(itemRecord(item))->askForSuit();
}

void WndPopupBox::onOpen() {
  showItem(*this, m_item, 1, GlobalDefine::ItemWndType::POPUPBOXGOODS);
  drawText();
  addGunPreview(child("conPanel"), *m_item);
}

void WndPopupBox::drawText() { setText("listText", describe(*m_item)); }

/// Asks for what the player wears now, which counts for a suit that he doesn't see on somebody.
void WndPopupBox::askForSuit() {
  if (isWorn(*m_item) || !suitOf(*m_item)) return;
  regOne<&WndPopupBox::drawText>(ProtocolDefine::PLAYER_GetPlayerInfoOk);
  PlayerProcess::sendGetPlayerInfo(this);
}
